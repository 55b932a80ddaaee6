using System.Globalization;
using RC;

namespace Larkfield;

// The mailbox: lists mails and collects their attachments.
public partial class UserInfoDataManager
{
    const int ResultsAPage = 4;
    const int WrongHero = 7007, InvalidItem = 6059, TooLate = 7016;

    // The titles of automatic mails, by the code that the server sends.
    static readonly Dictionary<string, string> mailTexts = new()
    {
        ["TRADE_REGISTER_TIME_OUT"] = "거래중개소 등록 기간 만료",
        ["TRADE_SELL_GOLD"] = "상품 판매 금액 수령",
        ["WEEKLY_ARENA_REWARD"] = "지하 결투장 주간 랭킹 보상",
        ["WEEKLY_FIELD_REWARD"] = "카이아의 전장 주간 랭킹 보상",
        ["WEEKLY_GUILD_WAR_REWARD"] = "길드대전 주간 랭킹 보상",
        ["INVEN_OVERFLOW"] = "인벤토리 초과",
        ["FRIENDSHIP_POINT"] = "우정 포인트 선물",
    };

    int msg_cnt;
    string msg_seq = "";
    List<rk.Message>? msg_list, receivedMsgList;
    bool isOverFlowMsgList;

    // --- The number of mails

    /// <summary>Requests the number of mails. The server replies with a push message.</summary>
    public void LoadPostCount() => post.load_user_post_cnt(Server, (_, _) => { });

    public void CheckPostCntMark(string? cnt) => SetPostCount(cnt == null ? 0 : int.Parse(cnt, CultureInfo.InvariantCulture));

    void SetPostCount(int count)
    {
        msg_cnt = count;
        CountChecker.setCount("POST_CNT", count);
        onPostCntUpdate.Raise();
    }

    // --- Mails from heroes, which are part of quests

    public void ReceiveHeroPost(string? seq)
    {
        msg_seq = seq ?? "";
        onHeroPost.Raise();
    }

    /// <summary>The id of the last quest mail from a hero that the server has announced; 0 if there is none.</summary>
    public long GetHeroMsgSeq()
        => long.TryParse(msg_seq, NumberStyles.Integer, CultureInfo.InvariantCulture, out var seq) ? seq : 0;

    /// <summary>Loads the latest mail that a hero has sent to the player as part of a quest. `cb` receives null if
    /// there is none.</summary>
    public void GetPostMsg(Action<rk.Message?> cb)
    {
        if (GetHeroMsgSeq() <= 0)
            cb(null);
        else
            post.get_post(Server, GetHeroMsgSeq(), (reply, _) => cb(reply.msg));
    }

    // --- The mailbox

    /// <summary>The mails in the mailbox; null until they have been loaded.</summary>
    public List<rk.Message>? getPostList() => msg_list;

    public void LoadPostList(Action? cb) => post.post_list(Server, 1, OnReply<post.post_list_res>(reply =>
    {
        msg_list = [.. reply.list ?? []];
        foreach (var mail in msg_list)
            if (mail.MESSAGE is { } code && mailTexts.TryGetValue(code, out var text))
                mail.MESSAGE = L.T(text);
        cb?.Invoke();
        SetPostCount(msg_list.Count);
    }));

    /// <summary>Collects a mail's attachment.</summary>
    public void ReceiveResourcePost(rk.Message msg, Action? cb)
    {
        MainDataManager.StartLoading(true, false);
        post.get_post_attach(Server, msg.SEQ, (reply, error) =>
        {
            MainDataManager.StartLoading(false, false);
            var isBound = msg.BELONG_HERO_IDX > 0;
            if (error == null && (reply.ret || !isBound))
                TellReceived(cb);
            else if (error == null || error.ErrorCode == WrongHero && isBound)
                PopupManager.showAlertPopup2(L.T("알림"), OnlyFor(msg.BELONG_HERO_IDX));
            else if (error.ErrorCode == InvalidItem)
                Refresh("유효하지 않은 아이템 입니다. 우편함을 갱신합니다.", "Posted Item error", cb);
            else if (error.ErrorCode == TooLate)
                Refresh("보관 날짜가 지났습니다. 우편함을 갱신합니다.", "Post Close error", cb);
            else
                MainDataManager.instance.OrNull()?.IsError(error);
        });
    }

    void TellReceived(Action? cb)
    {
        cb?.Invoke();
        onPostReceived.Raise();
    }

    // Shows `text`, which tells the player why he can't collect the mail, and logs `complaint`. Then refreshes the
    // mailbox.
    void Refresh(string text, string complaint, Action? cb)
    {
        PopupManager.showAlertPopup2(L.T("알림"), L.T(text));
        Log.Error(complaint);
        TellReceived(cb);
    }

    /// <summary>Returns the message that only the hero `heroIdx` can collect the attachment of a mail.</summary>
    internal static string OnlyFor(int heroIdx)
        => MainDataProvider.getHeroProvider()?.getInfo(heroIdx)?.HERO_NAME_S is { } name
            ? rk.Texts.Fill("[{0}]으로 수령할 수 있습니다.", name)
            : L.T("다른 영웅의 우편입니다.")!;

    // --- Collecting all attachments

    public void receiveAllPost(Action? cb) => post.receive_all_post(Server, OnCoveredReply<post.receive_all_post_res>(reply =>
    {
        if (reply.postList == null)
        {
            MainDataManager.Toast(L.T("수령할 수 있는 우편이 없습니다."));
            return;
        }
        receivedMsgList = SumUp(reply.postList);
        isOverFlowMsgList = receivedMsgList.Count > ResultsAPage;
        TellReceived(cb);
    }));

    // Returns the attachments as one list: each item separately, then the sum of each resource.
    static List<rk.Message> SumUp(rk.Message[] mails)
    {
        var sums = new OrderedDictionary<string, int>();
        var results = new List<rk.Message>();
        foreach (var mail in mails)
            if (mail.ATTACH_TYPE == "ITEM")
                results.Add(mail);
            else
                sums[mail.ATTACH_TYPE ?? ""] = sums.GetValueOrDefault(mail.ATTACH_TYPE ?? "") + mail.ATTACH_VALUE;
        results.AddRange(sums.Select(sum => new rk.Message { ATTACH_TYPE = sum.Key, ATTACH_VALUE = sum.Value }));
        return results;
    }

    /// <summary>Returns what the player has just collected from all mails, one page per call. After the last page,
    /// further calls return that page again.</summary>
    public List<rk.Message> getReceivedMsgList()
    {
        var results = receivedMsgList ?? [];
        isOverFlowMsgList = results.Count > ResultsAPage;
        if (!isOverFlowMsgList)
            return results;
        receivedMsgList = results[ResultsAPage..];
        return results[..ResultsAPage];
    }

    /// <summary>Whether there is another page of the attachments that the player has just collected from his
    /// mails.</summary>
    public bool getOverFlowMsg() => isOverFlowMsgList;
}
