namespace Larkfield.LocalWorld;

/// <summary>A mail with its attachment. It is deleted when the attachment has been taken, or some time after it has
/// expired.</summary>
[Saved("mails")]
[Index(nameof(UserSeq), nameof(ClosesAt))]
[Index(nameof(UserSeq), nameof(Surplus))]
public sealed class Mail : Entity
{
    /// <summary>The `Seq` of the player who receives the mail.</summary>
    public long UserSeq { get; set; }

    /// <summary>The text, or the key of one of the client's texts.</summary>
    public string Text { get; init; } = "";
    public string From { get; init; } = "";

    /// <summary>The NPC_IDX of the NPC who sent the mail, or 0 if the sender isn't an NPC.</summary>
    public int FromNpc { get; init; }
    public Goods? Goods { get; set; }

    /// <summary>The item attached to the mail, if it must keep its level, tier and options. The player then receives
    /// only this item, not `Goods`.</summary>
    public Parcel? Parcel { get; init; }

    /// <summary>The HERO_IDX of the only hero who can take the attachment, or 0 for all heroes.</summary>
    public int ForHero { get; init; }
    public long SentAt { get; set; }

    /// <summary>The time at which the mail expires, in Unix seconds.</summary>
    public long ClosesAt { get; set; }

    /// <summary>The kind of goods, if the bag had no room for them. More goods of this kind are then added to the same
    /// mail. Empty for other mails.</summary>
    public string Surplus { get; init; } = "";
}

/// <summary>Accesses a player's mails. Use it as `player.Mailbox()`.</summary>
public readonly struct Mailbox(Player player)
{
    // The maximum number of items of one kind of loot to store in a mail. Players may fight for days with a full bag.
    const int MostLoot = 999;

    // A year, so that nobody loses goods by a holiday or by many nights at the inn.
    static readonly TimeSpan KeptFor = TimeSpan.FromDays(365);

    Transaction Tx => player.Tx;

    /// <summary>All mails to the player, including expired ones, oldest first.</summary>
    public List<Mail> Mails
    {
        get
        {
            var userSeq = player.UserSeq;
            return Tx.All<Mail>().Where(mail => mail.UserSeq == userSeq).OrderBy(mail => mail.Seq).ToList();
        }
    }

    /// <summary>The mails that haven't expired.</summary>
    public Query<Mail> Waiting
    {
        get
        {
            var (userSeq, now) = (player.UserSeq, Tx.Now);
            return Tx.All<Mail>().Where(mail => mail.UserSeq == userSeq && mail.ClosesAt > now);
        }
    }

    /// <summary>The mails that haven't expired, newest first.</summary>
    public Query<Mail> Open => Waiting.OrderByDescending(mail => mail.Seq);

    public Mail? Find(long seq) => Tx.Find<Mail>(seq) is { } mail && mail.UserSeq == player.UserSeq ? mail : null;

    public void Send(Mail mail)
    {
        var (userSeq, now) = (player.UserSeq, Tx.Now);
        Tx.All<Mail>().Where(old => old.UserSeq == userSeq && old.ClosesAt <= now).ToList().ForEach(Tx.Remove);
        (mail.UserSeq, mail.SentAt, mail.ClosesAt) = (userSeq, now, now + (long)KeptFor.TotalSeconds);
        Tx.Add(mail);
        TellCount();
    }

    /// <summary>Mails the player goods that didn't fit into the bag or exceeded the cap of a resource. Adds them to an
    /// existing mail with the same goods, if there is one.</summary>
    public void Keep(Goods rest, int forHero, bool isLoot)
    {
        var (userSeq, now, surplus) = (player.UserSeq, Tx.Now, $"{rest.Type} {rest.Idx} {forHero}");
        if (Tx.All<Mail>().Where(mail => mail.UserSeq == userSeq && mail.Surplus == surplus).FirstOrDefault() is not { } waiting
            || waiting.ClosesAt <= now)
        {
            Send(new() { From = "집배 종달새", Text = "다 담지 못한 것을 맡아 두었어요.", Goods = rest, ForHero = forHero, Surplus = surplus });
            return;
        }
        var kept = waiting.Goods!.Value.Amount;
        var more = isLoot ? Math.Clamp(MostLoot - kept, 0, rest.Amount) : Math.Min(rest.Amount, long.MaxValue - kept);
        waiting.Goods = rest with { Amount = kept + more };
        waiting.ClosesAt = now + (long)KeptFor.TotalSeconds;
    }

    /// <summary>Keeps letters from older versions, which ended after 30 days, as long as all others.</summary>
    internal void KeepLonger()
    {
        var soon = Tx.Now + 30 * 24 * 3600;
        foreach (var mail in Waiting.Where(mail => mail.ClosesAt <= soon).ToList())
            mail.ClosesAt = Math.Max(mail.ClosesAt, mail.SentAt + (long)KeptFor.TotalSeconds);
    }

    /// <summary>Sends the number of available mails to the client.</summary>
    public void TellCount() => player.Push(new("POST_RECEIVABLE", $"{Waiting.Count()}"), topic: "POST_RECEIVABLE");
}

static class Mailboxes
{
    public static Mailbox Mailbox(this Player player) => new(player);

    // Moves each mail to its own row. Old databases store all mails of a player in one row.
    [Upgrade(2)]
    static void TakeMailsApart(Transaction tx)
    {
        var database = tx.World.Store.Database;
        database.Execute("""
            INSERT INTO mails (seq, data) SELECT mail.value ->> '$.Seq', json_set(json_remove(mail.value, '$.Seq'), '$.UserSeq', box.seq)
            FROM mailboxes box, json_each(box.data, '$.Mails') mail
            """);
        database.Execute("DROP TABLE mailboxes");
    }

    [OnDeed]
    static void KeepLonger(Player player, SignedIn deed) => player.Mailbox().KeepLonger();

    // Sends a new player mails with gifts from people of the first town.
    [OnDeed]
    static void Welcome(Player player, PlayerCreated deed)
    {
        Write(3001, "옥이 할머니", $"{player.Name}, 종달마을에 잘 왔다. 등불은 밤새 켜 두마.", new("GLD", 3000));
        Write(3002, "보리", "갓 끓인 수프예요. 식기 전에 드세요!", Goods.Item(10002, 5));
        Write(3003, "두루", "길 위에서는 깃털 하나가 열 걸음을 아껴 준다오.", Goods.Item(10011, 3));
        Write(3001, "옥이 할머니", "하늘에서 떨어진 조각을 주웠단다. 너한테 더 어울리는구나.", new("GEM", 50));

        void Write(int npc, string name, string text, Goods gift)
        {
            if (player.Tx.Tables.Find<rk.Npc>(npc) != null)
                player.Mailbox().Send(new() { FromNpc = npc, From = name, Text = text, Goods = gift });
        }
    }
}
