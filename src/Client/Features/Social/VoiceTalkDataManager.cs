using HalvernS;
using Log = Larkfield.Engine.Log;

namespace Larkfield;

/// <summary>Manages voice rooms for the party, the party of a game mode, and the guild. The player is in one room at a
/// time. `requestTalkRoom` is the room to join; it becomes `currentTalkRoom` once the voice library has connected. To
/// change rooms, the player first leaves the old one.</summary>
public partial class VoiceTalkDataManager : DataManager
{
    const string Error = "보이스톡 오류", ErrorCode = " {0} : [{1}] ";

    /// <summary>The voice room to join and the one that the player is in. They are static, so that `Init` can leave the
    /// old room after a new login.</summary>
    public static HVVoiceTalkRoom requestTalkRoom = new(true), currentTalkRoom = new(false);

    // The room that the player is joining now. `requestTalkRoom` may already be the next one.
    static HVVoiceTalkRoom joining = new(true);

    [State] public bool voiceTalkRequestPermission, voiceTalkTryToJoin;
    [State] public bool isChangedRoom;

    public event EventManager.VoidDelegate? onJoinedEvent, onLeavedEvent, onGetCountEvent;

    static bool IsReady => SDKManager.instance.OrNull()?.halvernMgr.Alive() == true;
    static PartyDataManager? Parties => MainDataManager.partyMgr;

    internal static string? PartyTag => TagOf(Parties?.CURRENT_PARTY?.PARTY_ID);
    internal static string? ModeTag => TagOf(Parties?.MODE_PARTY?.PARTY_ID);
    internal static string? GuildTag => TagOf(MainDataManager.getGuildDataManager()?.getUserGuild()?.UUID);

    static string? TagOf(string? id) => id?.Replace("-", "", StringComparison.Ordinal);

    [ResetAt(Moment.Exit)]
    static void Forget() => (requestTalkRoom, currentTalkRoom, joining) = (new(true), new(false), new(true));

    public override Type getDataType() => typeof(rk.HVVoiceTalkProfile);

    public override void Init()
    {
        if (IsReady)
        {
            InitHVVoiceTalkDelegate();
            if (currentTalkRoom.talkType != VoiceTalkType.None)
                VoiceTalk.Leave();
            requestTalkRoom.Clear();
        }
        base.Init();
    }

    /// <summary>Sends the player's name and id to the other members of the voice room.</summary>
    public void SetProfile()
    {
        if (!IsJoinableVoiceTalk(false))
            return;
        var profile = new VoiceTalkProfile(OwnName, SDKManager.instance.OrNull()?.halvernMgr.OrNull()?.nPlayerId);
        Log.Info($"{profile}");
        VoiceTalk.SetVoiceTalkProfile(profile);
    }

    // --- Joining

    /// <summary>Whether the player can join the requested voice room. `isAutoJoin` means that the player hasn't asked
    /// for it.</summary>
    public bool IsJoinableVoiceTalk(bool isAutoJoin)
    {
        if (!IsReady)
            return false;
        if (!OptionController.VoiceTalkEnabled || !isAutoJoin)
            return OptionController.VoiceTalkEnabled;
        if (currentTalkRoom.talkType != VoiceTalkType.None || voiceTalkTryToJoin)
            return true;
        return Parties?.CURRENT_PARTY == null && OptionController.VoiceTalkAutoJoin;
    }

    public void JoinVoiceTalkRoom(VoiceTalkType type, string? roomTag, bool isAutoJoin, bool isShowPopup)
    {
        if (!SDKManager.instance.Alive())
            return;
        if (string.IsNullOrEmpty(roomTag))
        {
            Log.Info("[HVVoiceTalk] The room has no tag");
            return;
        }
        requestTalkRoom.Set(type, roomTag, isShowPopup && currentTalkRoom.talkType == VoiceTalkType.None);
        if (!IsJoinableVoiceTalk(isAutoJoin))
        {
            requestTalkRoom.Clear();
            return;
        }
        KeepPinging(true);
        CheckPermission(granted =>
        {
            if (granted)
            {
                Log.Info($"[HVVoiceTalk] {requestTalkRoom}");
                _JoinVoiceTalkRoom();
                return;
            }
            KeepPinging(false);
            requestTalkRoom.Clear();
        });
    }

    /// <summary>Joins the voice chat of the player's guild, party or game mode. Does nothing if the player is in a
    /// party but not in any voice chat.</summary>
    public void JoinVoiceTalkRoom_WithRoomtag(VoiceTalkType type)
    {
        Log.Info($"[HVVoiceTalk] JoinVoiceTalkRoom_WithRoomtag {type}");
        var (party, mode) = (Parties?.CURRENT_PARTY, Parties?.MODE_PARTY);
        if (party != null && currentTalkRoom.talkType == VoiceTalkType.None)
            return;
        switch (type)
        {
            case VoiceTalkType.Guild:
                JoinVoiceTalkRoom(VoiceTalkType.Guild, GuildTag, true, party == null);
                break;
            case VoiceTalkType.Party when HasMachine(party) || HasMachine(mode):
                Log.Info("[HVVoiceTalk] The computer plays one of them");
                break;
            case VoiceTalkType.Party when mode != null:
                JoinVoiceTalkRoom(VoiceTalkType.Mode, ModeTag, true, party == null);
                break;
            case VoiceTalkType.Party:
                JoinVoiceTalkRoom(VoiceTalkType.Party, PartyTag, true, party == null);
                break;
        }

        static bool HasMachine(rk.PartyInfo? party) => party?.MEMBERS?.Any(member => member.USER_INFO?.USER_SEQ == 0) == true;
    }

    /// <summary>Joins the voice chat when the stage has been loaded. Call it after the request to enter the stage. Does
    /// nothing if the server refuses the entry.</summary>
    internal void JoinOnArrival(rk.Stage stage, VoiceTalkType type) => MainDataManager.userInfoMgr?.AddAfterEnterField(() =>
    {
        if (stage.IS_CURRENT_STAGE)
            LoadingController.AddLoadingDoneEvent(() => JoinVoiceTalkRoom_WithRoomtag(type));
    });

    void CheckPermission(Action<bool> cb)
    {
        var device = SDKManager.instance!.vlNativeMgr!;
        if (device.CheckSelfPermission(VLPermission.RECORD_AUDIO))
        {
            cb(true);
            return;
        }
        voiceTalkRequestPermission = true;
        device.RequestPermission(VLPermission.RECORD_AUDIO, L.T("이 권한은 보이스톡을 사용하기 위해서만 사용합니다."), () => cb(true), () =>
        {
            PopupManager.showAlertPopup2(L.T("권한 사용"), L.T("음성 녹화 권한을 허용하지 않았습니다. 보이스톡의 음성대화 기능을 사용하시려면 단말기의 [설정>개인정보보호>앱 권한> 저장공간>] 에서 앱의 설정 상태를 확인해주세요."));
            cb(false);
        });
    }

    void _JoinVoiceTalkRoom()
    {
        var (now, next) = (currentTalkRoom.talkType, requestTalkRoom.talkType);
        Log.Info($"JoinTalkRoom CurRoomType {now}, ReqRoomType {next}");
        if (voiceTalkTryToJoin)   // A join is already in progress, and its reply decides what happens next.
            return;
        // The request to join was cancelled while the player was asked for access to the microphone.
        if (next == VoiceTalkType.None)
        {
            KeepPinging(false);
            return;
        }
        if (now != VoiceTalkType.None)
        {
            KeepPinging(false);
            if (now == next)
                requestTalkRoom.Clear();
            else
                VoiceTalk.Leave();
            return;
        }
        voiceTalkTryToJoin = true;
        joining = requestTalkRoom;
        VoiceTalk.Join(new(Configuration.GetGameCode(), joining.roomTag));
    }

    // --- Leaving

    /// <summary>Leaves the current voice room if it is of this kind.</summary>
    public void LeaveTalkRoom(VoiceTalkType type)
    {
        if (IsReady && type != VoiceTalkType.None && currentTalkRoom.talkType == type)
            VoiceTalk.Leave();
    }

    /// <summary>Leaves the current voice room when the game disconnects from the server.</summary>
    public void LeaveTalkRoom()
    {
        if (!IsReady)
            return;
        requestTalkRoom.Clear();
        if (currentTalkRoom.talkType != VoiceTalkType.None)
            VoiceTalk.Leave();
        else
            currentTalkRoom.Clear();
    }

    /// <summary>Leaves the current voice room if it is of this kind. After the room of a game mode, the player returns
    /// to the party's room.</summary>
    public void LeaveTalkRoomInstant(VoiceTalkType type)
    {
        if (!IsReady || currentTalkRoom.talkType == VoiceTalkType.None || currentTalkRoom.talkType != type)
            return;
        if (type == VoiceTalkType.Mode && PartyTag is { } tag)
            requestTalkRoom.Set(VoiceTalkType.Party, tag, false);
        VoiceTalk.Leave();
    }

    // --- While the program is paused

    /// <summary>Called when the program is paused. Stores the current voice chat room, so that the player can return to
    /// it afterwards.</summary>
    public void LeaveAfterSoftClosing()
    {
        Log.Info("[HVVoiceTalk] LeaveAfterSoftClosing");
        if (!IsJoinableVoiceTalk(false))
            return;
        if (voiceTalkRequestPermission)
        {
            voiceTalkRequestPermission = false;
            return;
        }
        isChangedRoom = currentTalkRoom.talkType != VoiceTalkType.None;
        if (!isChangedRoom)
            return;
        requestTalkRoom.Set(currentTalkRoom);
        currentTalkRoom.Clear();
    }

    /// <summary>Called when the app resumes after a pause. Checks whether the player is still in the voice room. If
    /// not, the room is joined again as soon as the voice library reports the lost connection.</summary>
    public void CheckLeavedVoiceTalkRoom()
    {
        Log.Info("[HVVoiceTalk] CheckLeavedVoiceTalkRoom");
        if (!isChangedRoom)
            return;
        Guard.Run(() =>
        {
            var joined = VoiceTalk.GetJoinedVoiceTalkRoom()?.RoomTag;
            Log.Info("[HVVoiceTalk] joined room: " + joined);
            if (string.IsNullOrEmpty(joined))
                return;
            currentTalkRoom.Set(requestTalkRoom);
            requestTalkRoom.Clear();
        });
    }

    static void KeepPinging(bool on) => MainDataManager.instance.OrNull()?.SetIsBackroundSendPing(on);
}
