using RC;
using rk;

namespace Larkfield.LocalWorld;

static class MailCalls
{
    const int PageLength = 100;

    [Handler]
    static post.load_user_post_cnt_res TellCount(Call call)
    {
        MailboxOf(call).TellCount();
        return new() { _0 = true };
    }

    [Handler]
    static post.post_list_res List(Call call, int page)
        => new() { _0 = Records(call, MailboxOf(call).Open.Chunk(PageLength).ElementAtOrDefault(Math.Max(1, page) - 1) ?? []) };

    [Handler]
    static post.get_post_res Read(Call call, long seq)
        => new() { _0 = Records(call, MailboxOf(call).Open.Where(mail => mail.Seq == seq)).FirstOrDefault() };

    [Handler]
    static post.get_post_attach_res TakeOne(Call call, long seq)
    {
        var mail = MailboxOf(call).Mails.Find(mail => mail.Seq == seq) ?? throw new CallError(ERR_CODE_NO_ITEM_INFO);
        if (mail.ClosesAt <= call.Now)
            throw new CallError(ERR_CODE_POST_CLOSE);
        if (!IsForMainHero(call.Player, mail))
            throw new CallError(ERR_CODE_CANNOT_RECEIVE_THIS_HERO);
        Take(call, mail);
        return new() { _0 = true };
    }

    // No list at all tells the client that there was nothing. Items without room stay in the mailbox, and the oldest get
    // the room first: a long hunt with a full bag can send more than any bag holds.
    [Handler(KeepsNull = true)]
    static post.receive_all_post_res TakeAll(Call call)
    {
        var mails = MailboxOf(call).Open.Where(mail => IsForMainHero(call.Player, mail)).ToList();
        if (mails.Count == 0)
            return new();
        List<Mail> taken = [];
        foreach (var mail in mails.OrderBy(mail => mail.Seq))
        {
            if (mail.Goods is { Type: Goods.ItemType } items && !call.Player.Get<Bag>().HasRoomFor(items))
                continue;
            Take(call, mail);
            taken.Insert(0, mail);
        }
        return new() { _0 = taken.Count > 0 ? Records(call, taken) : throw new CallError(ERR_CODE_ITEM_NO_INVEN_SPACE) };
    }

    static Mailbox MailboxOf(Call call) => call.Player.Get<Mailbox>();

    static bool IsForMainHero(Player player, Mail mail) => mail.ForHero == 0 || mail.ForHero == player.MainHero?.HeroIdx;

    static void Take(Call call, Mail mail)
    {
        MailboxOf(call).Mails.Remove(mail);
        if (mail.Parcel is { } parcel)
        {
            var (bag, heroIdx) = (call.Player.Get<Bag>(), call.Player.MainHero?.HeroIdx ?? 0);
            if (!bag.HasRoomFor(parcel, heroIdx))
                throw new CallError(ERR_CODE_ITEM_NO_INVEN_SPACE);
            bag.Unpack(parcel, heroIdx);
        }
        else if (mail.Goods is { } goods)
            call.Player.Grant(goods, new("POST", mail.Seq));
    }

    static Message[] Records(Call call, IEnumerable<Mail> mails) => [.. mails.Select(mail =>
    {
        var attachment = mail.Goods?.ToReward();
        return new Message
        {
            SEQ = mail.Seq,
            FROM_USER_SEQ = -mail.FromNpc,
            FROM_USER_NAME = mail.From,
            TO_USER_SEQ = call.UserSeq,
            MESSAGE = mail.Text,
            ATTACH_TYPE = attachment?.REWARD_TYPE ?? "",
            ATTACH_VALUE = attachment?.REWARD_VALUE ?? 0,
            ATTACH_COUNT = Math.Max(1, attachment?.REWARD_CNT ?? 0),
            BELONG_HERO_IDX = mail.ForHero,
            SEND_AT = DateTimeOffset.FromUnixTimeSeconds(mail.SentAt).UtcDateTime,
            CLOSE_AT = DateTimeOffset.FromUnixTimeSeconds(mail.ClosesAt).UtcDateTime,
        };
    })];
}
