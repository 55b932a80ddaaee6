using RC;
using rk;

namespace Larkfield.LocalWorld;

static class MailCalls
{
    // `MostAtOnce` is how many mails `TakeAll` reads, because all players wait for it.
    const int PageLength = 100, MostAtOnce = 1000;

    [Handler]
    static post.load_user_post_cnt_res TellCount(Call call)
    {
        MailboxOf(call).TellCount();
        return new() { _0 = true };
    }

    [Handler]
    static post.post_list_res List(Call call, int page)
        => new() { _0 = Records(call, MailboxOf(call).Open.Page(skip: (Math.Max(1, page) - 1L) * PageLength, take: PageLength)) };

    [Handler]
    static post.get_post_res Read(Call call, long seq)
        => new() { _0 = MailboxOf(call).Find(seq) is { } mail && mail.ClosesAt > call.Now ? Record(call, mail) : null };

    [Handler]
    static post.get_post_attach_res TakeOne(Call call, long seq)
    {
        var mail = MailboxOf(call).Find(seq) ?? throw new CallError(ERR_CODE_NO_ITEM_INFO);
        if (mail.ClosesAt <= call.Now)
            throw new CallError(ERR_CODE_POST_CLOSE);
        if (!IsForMainHero(call.Player, mail))
            throw new CallError(ERR_CODE_CANNOT_RECEIVE_THIS_HERO);
        return Take(call, mail) != null ? new() { _0 = true } : throw NoRoomFor(call.Player, mail);
    }

    static CallError NoRoomFor(Player player, Mail mail) => mail.Goods is { Type: not Goods.ItemType }
        ? new(ERR_CODE_COMMON_OVER_RESOURCE_MAX) : player.Get<Bag>().NoRoomFor(mail.Parcel?.Item.ItemIdx ?? mail.Goods?.Idx ?? 0);

    // Takes the attachments of all mails, oldest first. Those for which there is no room stay in the mailbox, and so do
    // mails that are only to be read. A null list in the reply tells the client that there was nothing to take.
    [Handler(KeepsNull = true)]
    static post.receive_all_post_res TakeAll(Call call)
    {
        var heroIdx = call.Player.MainHero?.HeroIdx ?? 0;
        var mails = MailboxOf(call).Waiting.Where(mail => mail.ForHero == 0 || mail.ForHero == heroIdx)
            .Where(mail => mail.Goods != null || mail.Parcel != null).OrderBy(mail => mail.Seq).Page(0, MostAtOnce)
            .FindAll(mail => !HasLostItem(call, mail));
        if (mails.Count == 0)
            return new();
        List<Message> taken = [];
        foreach (var mail in mails)
            if (Take(call, mail) is { } got)
                taken.Insert(0, got);
        return new() { _0 = taken.Count > 0 ? [.. taken] : throw NoRoomFor(call.Player, mails[0]) };
    }

    static Mailbox MailboxOf(Call call) => call.Player.Mailbox();

    // Whether the main hero can take the attachment.
    static bool IsForMainHero(Player player, Mail mail) => mail.ForHero == 0 || mail.ForHero == player.MainHero?.HeroIdx;

    // Whether new content has removed the attached item. The player then only reads the mail and puts it away.
    static bool HasLostItem(Call call, Mail mail)
    {
        var itemIdx = mail.Parcel?.Item.ItemIdx ?? (mail.Goods is { Type: Goods.ItemType } items ? items.Idx : 0);
        return itemIdx != 0 && call.Tables.Find<rk.Item>(itemIdx) == null;
    }

    // Takes as much of a mail's attachment as there is room for, and removes the mail if nothing is left. Returns what
    // the player received, or null if there was no room.
    static Message? Take(Call call, Mail mail)
    {
        var (player, record) = (call.Player, Record(call, mail));
        if (HasLostItem(call, mail))
        {
            call.Remove(mail);
            return record;
        }
        if (mail.Parcel is { } parcel)
        {
            var (bag, heroIdx) = (player.Get<Bag>(), player.MainHero?.HeroIdx ?? 0);
            if (!bag.HasRoomFor(parcel, heroIdx))
                return null;
            bag.Unpack(parcel, heroIdx);
        }
        else if (mail.Goods is { Amount: > 0 } goods)
        {
            var given = player.Grant(goods, new("POST", mail.Seq), WhenFull.Drop);
            if (given.Amount == 0)
                return null;
            mail.Goods = goods with { Amount = goods.Amount - given.Amount };
            if (given.Amount < goods.Amount)
            {
                Attach(record, given);
                return record;
            }
        }
        call.Remove(mail);
        return record;
    }

    static Message[] Records(Call call, IEnumerable<Mail> mails) => [.. mails.Select(mail => Record(call, mail))];

    // Any positive value: the client then shows FROM_USER_NAME as the sender.
    const long NamedSender = 1;

    static Message Record(Call call, Mail mail)
    {
        var hasLostItem = HasLostItem(call, mail);
        var record = new Message
        {
            SEQ = mail.Seq,
            FROM_USER_SEQ = mail.FromNpc == 0 && mail.From != "" ? NamedSender : -mail.FromNpc,
            FROM_USER_NAME = mail.From,
            TO_USER_SEQ = mail.UserSeq,
            MESSAGE = hasLostItem ? "이 편지에 담긴 물건은 이제 세상에 없습니다." : mail.Text,
            BELONG_HERO_IDX = mail.ForHero,
            SEND_AT = DateTimeOffset.FromUnixTimeSeconds(mail.SentAt).UtcDateTime,
            CLOSE_AT = DateTimeOffset.FromUnixTimeSeconds(mail.ClosesAt).UtcDateTime,
        };
        Attach(record, hasLostItem ? null : mail.Goods);
        return record;
    }

    static void Attach(Message record, Goods? goods)
    {
        var attachment = goods?.ToReward();
        record.ATTACH_TYPE = attachment?.REWARD_TYPE ?? "";
        record.ATTACH_VALUE = attachment?.REWARD_VALUE ?? 0;
        record.ATTACH_COUNT = Math.Max(1, attachment?.REWARD_CNT ?? 0);
    }
}
