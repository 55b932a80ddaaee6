using rk;

namespace Larkfield.LocalWorld;

static class MailCalls
{
    const int PageLength = 100;

    public static readonly Dictionary<string, CallHandler> Table = new()
    {
        ["post.load_user_post_cnt"] = TellCount,
        ["post.post_list"] = call => [Open(call).Skip((Math.Max(1, call.Int(0)) - 1) * PageLength).Take(PageLength).Select(mail => Record(call.Player, mail)).ToArray()],
        ["post.get_post"] = call => [Open(call).FirstOrDefault(mail => mail.Seq == call.Long(0)) is { } mail ? Record(call.Player, mail) : null],
        ["post.get_post_attach"] = TakeOne,
        ["post.receive_all_post"] = TakeAll,
    };

    static long Now => DateTimeOffset.UtcNow.ToUnixTimeSeconds();

    /// The newest first. Those whose time is over are gone.
    static IEnumerable<Mail> Open(Call call)
    {
        call.Player.Mails.RemoveAll(mail => mail.ClosesAt <= Now);
        return call.Player.Mails.OrderByDescending(mail => mail.Seq);
    }

    static object?[] TellCount(Call call)
    {
        call.World.Push(new("POST_RECEIVABLE", $"{Open(call).Count()}"), call.Player.UserSeq);
        return [true];
    }

    static object?[] TakeOne(Call call)
    {
        var mail = call.Player.Mails.Find(mail => mail.Seq == call.Long(0)) ?? throw new CallError(Errors.NoSuchAttachment);
        if (mail.ClosesAt <= Now)
            throw new CallError(Errors.MailTooOld);
        if (!IsForMainHero(call.Player, mail))
            throw new CallError(Errors.MailForOtherHero);
        Take(call, [mail]);
        return [true];
    }

    /// No list at all tells the client that there was nothing.
    static object?[] TakeAll(Call call)
    {
        var mails = Open(call).Where(mail => IsForMainHero(call.Player, mail)).ToArray();
        if (mails.Length == 0)
            return [Call.Nothing];
        Take(call, mails);
        return [mails.Select(mail => Record(call.Player, mail)).ToArray()];
    }

    static bool IsForMainHero(Player player, Mail mail) => mail.ForHero == 0 || mail.ForHero == player.MainHero?.HeroIdx;

    static void Take(Call call, Mail[] mails)
    {
        foreach (var mail in mails)
            call.Player.Mails.Remove(mail);
        foreach (var resource in mails.Where(mail => mail.Attachment is not ("ITEM" or "")).GroupBy(mail => mail.Attachment))
            AccountCalls.Give(call, resource.Key, resource.Sum(mail => (long)mail.Value));
        var items = mails.Where(mail => mail.Attachment == "ITEM").ToArray();
        foreach (var mail in items)
            Stow(call, mail.Value, mail.Count);
        if (items.Length > 0)
            call.World.Push(new("INVEN_UPDATE"), call.Player.UserSeq);
    }

    static void Stow(Call call, int itemIdx, int count)
    {
        var isStacked = call.World.Tables.Of<rk.Item>("ITEM").Any(row => row.ITEM_IDX == itemIdx && row.STACK_TYPE == "STACK_NORMAL");
        if (isStacked && call.Player.Items.Find(item => item.ItemIdx == itemIdx && item.HeroSeq == 0) is { } stack)
            (stack.Count, stack.ChangedAt) = (stack.Count + count, Now);
        else
            call.Player.Items.Add(new() { Seq = call.Progress.NextSeq(), ItemIdx = itemIdx, Count = count, ChangedAt = Now });
    }

    static Message Record(Player player, Mail mail) => new()
    {
        SEQ = mail.Seq,
        FROM_USER_SEQ = -mail.FromNpc,
        FROM_USER_NAME = mail.From,
        TO_USER_SEQ = player.UserSeq,
        MESSAGE = mail.Text,
        ATTACH_TYPE = mail.Attachment,
        ATTACH_VALUE = mail.Value,
        ATTACH_COUNT = mail.Count,
        BELONG_HERO_IDX = mail.ForHero,
        SEND_AT = DateTimeOffset.FromUnixTimeSeconds(mail.SentAt).UtcDateTime,
        CLOSE_AT = DateTimeOffset.FromUnixTimeSeconds(mail.ClosesAt).UtcDateTime,
    };
}
