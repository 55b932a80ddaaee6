namespace Larkfield;

/// <summary>The header of the messenger: an icon for new friend requests, and the number of friends.</summary>
public class TalkController : Component
{
    public SceneObject? FrdNewIconLayer;
    public Label? FriendCntLabel;

    protected override void OnStarted() => SoftKeyboard.HidesInput = true;
    protected override void OnEnabled() => setFrdNewIconLayer();

    public void setFrdNewIconLayer()
    {
        var info = MainDataManager.getTalkDataManager()?.getTalkInfo() ?? new();
        FrdNewIconLayer.OrNull()?.SetActive(info.FR_REQUESTED_CNT > 0);
        if (FriendCntLabel.Alive())
            FriendCntLabel.text = (L.T("친구 _CNT_") ?? "").Replace("_CNT_",
                $"{MainDataManager.getFriendDataManager()?.getFriendListByStatus("BOTH").Count ?? 0}", StringComparison.Ordinal);
    }
}

/// <summary>A button that opens the friends popup.</summary>
public class TalkNotiController : Component
{
    protected override void OnStarted()
        => Object.GetOrAddComponent<UIButtonHandler>().handler = () => PopupManager.showPopup("FriendsInfo");

    public void NewTalk() { }
    public void CheckNewTalk() { }
}

/// <summary>Base class of screens on which the player selects friends for a group chat. Closing the screen clears the
/// selection.</summary>
[UnusedHere]
public abstract class GroupTalkPicker : Component
{
    protected static FriendDataManager? Friends => MainDataManager.getFriendDataManager();
    protected static bool IsAnyPicked => Friends?.getGroupTalkList().Count > 0;

    /// <summary>Shows a message if no friends are selected. Otherwise does nothing, because group chats aren't
    /// supported.</summary>
    public virtual void makeGroupChat()
    {
        if (!IsAnyPicked)
            PopupManager.showAlertPopup(L.T("대화 참여 친구 부족"), L.T("대화에 참여할 친구를 선택하세요"));
    }

    protected override void OnDisabled() => Friends?.clearGroupTalkCheck();
}

[UnusedHere]
public class TalkNewGroupController : GroupTalkPicker
{
    public Label? label;
    public string Title = "";
    public ToggleLayerUtil? btnClose;
    public string joinRoomId = "";
    public int OMIITTED_MAX_COUNT, omitted;

    protected override void OnEnabled()
    {
        if (label.Alive())
            label.text = L.T("왼쪽 목록에서\n대화를 시작할\n친구들을\n선택하세요.") ?? "";
        Title = joinRoomId = "";
        CheckLabel();
    }

    public void CheckLabel()
    {
        if (label.Alive())
            label.Object.SetActive(!IsAnyPicked);
    }

    public override void makeGroupChat()
    {
        Log.Info("[HVTalk] Start Talk");
        base.makeGroupChat();
    }

    public void InviteUsersDone() { }
}

[UnusedHere]
public class TalkAddFriendController : GroupTalkPicker
{
    public InputField? TitleInput;
    public string room_id = "", room_title = "";
    public bool toGroupChat;

    public void setRoomId(string room_id, string room_title)
    {
        (this.room_id, this.room_title, toGroupChat) = (room_id, room_title, true);
        if (!TitleInput.Alive())
            return;
        TalkRoomController.Clear(TitleInput);
        TitleInput.Object.SetActive(true);
    }
}

/// <summary>A chat room of the messenger. It is only a shell: messages are neither sent nor received.</summary>
[UnusedHere]
public class TalkRoomController : Component
{
    public Label? RoomInfoLabel;
    public Table? MsgTable;
    public string MsgKey = "", MyMsgKey = "", InfoMsgKey = "";
    public long latestIndex;
    public string room_id = "", room_title = "";

    public void Reposition()
    {
        if (!MsgTable.Alive())
            return;
        MsgTable.Reposition();
        VLUtil.ResetPosition(MsgTable);
    }

    public void sendMsg(InputField input) => Clear(input);

    internal static void Clear(InputField input)
    {
        input.value = "";
        if (input.label.Alive())
            input.label.text = "";
    }

    public void getRoomMsgList() { }

    public void getRoomMsgList(bool isStart)
    {
        if (isStart)
            latestIndex = 0;
    }

    public void DrawNewMessage() => Log.Info($"DrawNewMessage latestIndex:{latestIndex}");
    public void drawMsgList(List<rk.HVTalkMessage> list) => Reposition();
    public void setStartInfo(string room_id) { }
    public void addMsg(rk.HVTalkMessage msg) { }
    public void setUnReadCount() { }
    public void addFriend() { }

    protected override void OnDestroyed()
    {
        if (MsgTable.Alive())
            VLUtil.DestroyAllChildren(MsgTable);
    }
}

[UnusedHere]
public class TalkUnreadCntController : Component
{
    public Label? UnreadCntLabel;
}
