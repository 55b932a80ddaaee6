using System.Globalization;

namespace Larkfield;

/// <summary>Handles taps on links in a chat message: to a player, an item, or a party that seeks members.</summary>
public class ChatClickController : Component
{
    const string InviteEnding = "_INVITE";

    [State] public Label? lbl;
    [State] public ChatListController? ChatParent;

    static PartyDataManager? Parties => MainDataManager.partyMgr;
    static long OwnSeq => Session.vsession?.userInfo?.USER_SEQ ?? 0;

    protected override void OnStarted() => ChatParent = Object.GetComponentAbove<ChatListController>();

    public void ClickName()
    {
        lbl = Object.GetComponent<Label>();
        if (!lbl.Alive())
        {
            Log.Info("ERROR : lbl is null");
            return;
        }
        var url = lbl.GetLinkAt(Pointers.WorldPosition);
        if (url.Split('_') is not [var kind, var key, ..])
            return;
        if (kind == "USER")
            ShowPlayer(key);
        else if (kind == "ITEM")
            ShowItem(key);
        else if (key == "INVITE")
            InviteParty(url);
        else if (int.TryParse(key, NumberStyles.Integer, CultureInfo.InvariantCulture, out var stage))
            JoinParty(url, kind, stage);
    }

    /// <summary>Chooses the other player of a whisper as the target of the next one. Does nothing for other
    /// messages.</summary>
    public void AnswerWhisper()
    {
        if (Object.GetComponentAbove<DataMapper>().OrNull()?.getData<rk.ChatMsg>()?.Partner is var (seq, name))
            MainDataManager.getFriendDataManager()?.setWhisperUser(seq, name);
    }

    static void ShowPlayer(string key)
    {
        if (Read(key) is { } seq && seq != 0 && seq != OwnSeq)
            MainDataManager.userInfoMgr?.loadUserInfoBySeq(seq, 0, () => PopupManager.showPopup("UserDetailPopup", isFirst: true), null);
    }

    void ShowItem(string key)
    {
        if (int.TryParse(key, NumberStyles.Integer, CultureInfo.InvariantCulture, out var idx) && idx != 0
            && MainDataProvider.getItemProvider()?.getInfo(idx) is { ITEM_IDX: not 0 } item)
            ChatParent.OrNull()?.ShowPopup(item);
    }

    /// <summary>Invites a player to the party after a tap on his link in the chat. `s` is the link's target, such as
    /// "1234_INVITE" for the player with USER_SEQ 1234.</summary>
    public void InviteParty(string s)
    {
        if (Parties?.CURRENT_PARTY is { } party && string.IsNullOrEmpty(party.PARTY_ID) && party.MANAGER != OwnSeq)
            Alert("파티 초대", RkErrors.ErrString[RkErrors.ERR_CODE_PARTY_NO_MANAGER]);
        else if (Read(s.Replace(InviteEnding, "")) is not { } seq)
            Log.Error($"PARSE FAILED : {s}  0");
        else if (seq != OwnSeq)
            Parties?.inviteUser(seq);
    }

    public void JoinParty(string s, string partyId, int stageIdx)
    {
        if (WhyNotJoin(stageIdx) is var (title, text))
        {
            Alert(title, text);
            return;
        }
        switch (Parties?.checkPartyStatus(partyId))
        {
            case "REQUEST": Parties.joinPartyByAds(s, partyId); break;
            case "REQUESTING": Toast("요청중인 파티입니다."); break;
            case "INPARTY": Toast("현재 파티입니다."); break;
            default:
                Toast(rk.Texts.Fill("동일 파티 가입 신청은 {0}초 후에 신청할 수 있습니다.", SettingProvider.GlobalSetting.PARTY_REJECTED_COOLTIME));
                break;
        }
    }

    static (string Title, string Text)? WhyNotJoin(int stageIdx)
    {
        const string asking = "파티 신청";
        if (MainDataProvider.getStageProvider()?.getInfo(stageIdx) is { } stage
            && MainDataManager.unitMgr?.MAIN_UNIT?.LEVEL < stage.RECOMMENDED_LEVEL)
            return ("안내", RkErrors.ErrString[9018]);
        if (!string.IsNullOrEmpty(Parties?.CURRENT_PARTY?.PARTY_ID))
            return (asking, RkErrors.ErrString[2029]);
        if (MainDataManager.areaNpcMgr?.CURRENT_STAGE?.REQ_PARTY == "N")
            return (asking, "현재 지역에서는 파티를 요청할 수 없습니다.");
        return MainDataManager.matchMgr?.getWaitings() is { Count: > 0 } ? (asking, "매칭 중일 때는 할 수 없습니다.") : null;
    }

    static long? Read(string key) => long.TryParse(key, NumberStyles.Integer, CultureInfo.InvariantCulture, out var seq) ? seq : null;
    static void Alert(string title, string text) => PopupManager.showAlertPopup2(L.T(title), L.T(text));
    static void Toast(string text) => PopupManager.ToastAlert(L.T(text), "ToastAlertPopup", 2);
}

/// <summary>Shows the newest announcement outside the chat.</summary>
public class ChatDpController : Component
{
    public string SlotKey = "";
    [State] public SceneObject? lastObj;

    /// <summary>Shows the latest chat message if it is an announcement.</summary>
    public void displayChat()
    {
        if (MainDataManager.getChatDataManager()?.LastMsg is not { CHANNEL: "ST" or "ADS" } line
            || line.USER_SEQ == Session.vsession?.userInfo?.USER_SEQ)
            return;
        lastObj.OrNull()?.Destroy();
        lastObj = PrefabMananger.SlotInstantiateToParentLocalZero(SlotKey, Transform);
        lastObj.OrNull()?.Bind(line);
    }

    // Otherwise, an old announcement would appear as a new one when the HUD comes back from a screen.
    protected override void OnDisabled() => lastObj.OrNull()?.Destroy();
}
