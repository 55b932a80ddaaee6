namespace Larkfield.LocalWorld;

/// <summary>A mail with its attachment. It goes when that is taken out, or when its time is over.</summary>
public sealed class Mail
{
    public long Seq { get; set; }

    /// <summary>A text, or a code for which the client has one.</summary>
    public string Text { get; init; } = "";
    public string From { get; init; } = "";

    /// <summary>The person of the world who writes; 0 for others.</summary>
    public int FromNpc { get; init; }
    public Goods? Goods { get; init; }

    /// <summary>The very item that `Goods` names, for one that has been forged.</summary>
    public Parcel? Parcel { get; init; }

    /// <summary>The only hero who may take it; 0 for all.</summary>
    public int ForHero { get; init; }
    public long SentAt { get; set; }
    public long ClosesAt { get; set; }
}

[Saved("mailboxes")]
public sealed class Mailbox : PlayerState
{
    static readonly TimeSpan KeptFor = TimeSpan.FromDays(30);

    public List<Mail> Mails { get; } = [];

    /// <summary>Those whose time isn't over, the newest first.</summary>
    public IEnumerable<Mail> Open => Mails.Where(mail => mail.ClosesAt > Tx.Now).OrderByDescending(mail => mail.Seq);

    public void Send(Mail mail)
    {
        (mail.Seq, mail.SentAt, mail.ClosesAt) = (Tx.NextSeq(), Tx.Now, Tx.Now + (long)KeptFor.TotalSeconds);
        Mails.RemoveAll(old => old.ClosesAt <= Tx.Now);
        Mails.Add(mail);
        TellCount();
    }

    public void TellCount() => Player.Push(new("POST_RECEIVABLE", $"{Open.Count()}"), topic: "POST_RECEIVABLE");

    // Letters from the people of the first town.
    [OnDeed]
    static void Welcome(Player player, PlayerCreated deed)
    {
        Write(3001, "옥이 할머니", $"{player.Name}님, 종달마을에 온 것을 환영해요. 등불은 밤새 켜 둘게요.", new("GLD", 3000));
        Write(3002, "보리", "갓 끓인 수프예요. 식기 전에 드세요!", Goods.Item(10002, 5));
        Write(3003, "두루", "길 위에서는 깃털 하나가 열 걸음을 아껴 주지.", Goods.Item(10011, 3));
        Write(3002, "보리", "빵집 처마에서 태어난 포롱이에요. 당신을 따라가겠대요.", Goods.Item(10601));
        Write(3003, "두루", "몽실이를 빌려주지. 가방의 컬렉션에서 태워 주게.", Goods.Item(10701));
        Write(3001, "옥이 할머니", "하늘에서 떨어진 조각을 주웠어요. 당신에게 더 어울리네요.", new("GEM", 50));

        void Write(int npc, string name, string text, Goods gift)
        {
            if (player.Tx.Tables.Find<rk.Npc>(npc) != null)
                player.Get<Mailbox>().Send(new() { FromNpc = npc, From = name, Text = text, Goods = gift });
        }
    }
}
