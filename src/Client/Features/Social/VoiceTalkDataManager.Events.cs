using HalvernS;
using Log = Larkfield.Engine.Log;

namespace Larkfield;

// Handles the events of the voice chat, and reacts when headphones are plugged in or out.
public partial class VoiceTalkDataManager
{
    /// <summary>`state` tells whether the player with the USER_SEQ `nickname` is talking in the voice chat. An empty
    /// `nickname` means that nobody is talking.</summary>
    public delegate void setSpeakingDelegate(bool state, string nickname);
    public delegate void setVoiceTalkStateDelegate(VoiceTalkType type);

    public setSpeakingDelegate? talkSpeakEvent;
    public setVoiceTalkStateDelegate? talkTypeEvent;

    public void InitHVVoiceTalkDelegate()
    {
        if (!SDKManager.instance.Alive())
            return;
        var events = VoiceTalk.VoiceTalkEvent.GetInstance();
        events.JoinedEvent = Joined;
        events.LeavedEvent = Left;
        events.ReceivedJoinedEvent = profile => TellOfMember(profile, onJoinedEvent);
        events.ReceivedLeavedEvent = profile => TellOfMember(profile, onLeavedEvent);
        events.ChangedStateEvent = SetAudioCategory;
        events.ChangedMyProfileEvent = profile => Log.Info($"[HVVoiceTalk] own {profile}");
        setHeadsetPlugedDelegate();
        events.ChangedProfileEvent = TellWhoTalks;
    }

    public void setHeadsetPlugedDelegate()
    {
        if (SDKManager.instance.OrNull()?.vlNativeMgr.OrNull() is { } device)
            device.HeadsetPlugedEvent = HeadsetPluged;
    }

    // Called when the voice room was joined. Leaves it at once if the player has left or changed the party since the
    // request.
    void Joined(Result? result)
    {
        voiceTalkTryToJoin = false;
        KeepPinging(false);
        var (joined, wanted) = (joining, requestTalkRoom);
        joining.Clear();
        if (result == null)
            return;
        if (!result.IsSuccess())
        {
            requestTalkRoom.Clear();
            ShowError("보이스톡방 입장 중 오류가 발생했습니다. \n잠시 후 다시 시도해주세요.", result);
            VoiceTalk.Leave();
            return;
        }
        currentTalkRoom.Set(joined);
        if (!wanted.IsSameAs(joined))
        {
            VoiceTalk.Leave();
            return;
        }
        requestTalkRoom.Clear();
        if (joined.isShowPopup)
            Calm.OverScreens(() =>
            {
                if (currentTalkRoom.IsSameAs(joined))
                    PopupManager.showAlertPopup3(L.T("보이스톡 입장"), L.T(joined.talkType == VoiceTalkType.Guild
                        ? "길드원과의 보이스톡을 시작합니다.\n 보이스톡 사용 시, 데이터가 추가로 소비됩니다."
                        : "파티원과의 보이스톡을 시작합니다.\n 보이스톡 사용 시, 데이터가 추가로 소비됩니다."), L.T("평균 데이터 소모량 : 시간당 7.2MB"));
            });
        talkTypeEvent?.Invoke(currentTalkRoom.talkType);
        onJoinedEvent.Raise();
        talkSpeakEvent?.Invoke(false, "");
        setVoiceTalkSpeak(userSpeakSaved);
    }

    // Called when the voice room was left. Joins the room that was requested meanwhile, if any.
    void Left(Result? result)
    {
        if (result == null)
            return;
        if (!result.IsSuccess())
        {
            if (MainDataManager.instance.OrNull() is { } hub && !hub.IsPrevScene())
                ShowError("보이스톡방 퇴장 중 오류가 발생했습니다. \n잠시 후 다시 시도해주세요.", result);
            else
                Log.Error($"[VoiceTalk.setLeavedDelegate] {result.Code}");
            return;
        }
        currentTalkRoom.Clear();
        onLeavedEvent.Raise();
        onGetCountEvent.Raise();
        Parties?.updateParty();
        var next = requestTalkRoom;
        if (next.talkType == VoiceTalkType.None)
            return;
        Log.Info($"[HVVoiceTalk] on to {next}");
        JoinVoiceTalkRoom(next.talkType, next.roomTag, false, false);
    }

    static void ShowError(string text, Result result)
        => PopupManager.showAlertPopup3(L.T(Error), L.T(text), string.Format(ErrorCode, L.T("에러 코드"), result.Code));

    void TellOfMember(VoiceTalkProfile profile, EventManager.VoidDelegate? what)
    {
        Log.Info($"[HVVoiceTalk] {profile}");
        what.Raise();
        talkSpeakEvent?.Invoke(false, "");
    }

    void TellWhoTalks(VoiceTalkProfile profile)
    {
        Log.Info($"[HVVoiceTalk] {profile}");
        if (profile.TalkState is VoiceTalkProfile.VoiceTalkState.PASSIVE or VoiceTalkProfile.VoiceTalkState.TALKING)
            talkSpeakEvent?.Invoke(profile.TalkState == VoiceTalkProfile.VoiceTalkState.TALKING, profile.NickName ?? "");
    }

    static void SetAudioCategory(int state)
    {
        switch (state)
        {
            case VoiceTalk.TalkSessionState.SOCKET_CONNECTED when IsHeadsetOn:
                AudioSession.setAudioSessionPlayAndRecordCategory();
                break;
            case VoiceTalk.TalkSessionState.NONE or VoiceTalk.TalkSessionState.SOCKET_DISCONNECTED
                or VoiceTalk.TalkSessionState.SOCKET_CONNECTED:
                AudioSession.setAudioSessionAmbientCategory();
                break;
        }
    }

    void HeadsetPluged(bool plugged)
    {
        if (currentTalkRoom.talkType == VoiceTalkType.None)
            return;
        if (plugged)
        {
            AudioSession.setAudioSessionPlayAndRecordCategory();
            return;
        }
        AudioSession.setAudioSessionAmbientCategory();
        PopupManager.ToastAlert(L.T("헤드폰 연결이 해제되었습니다."), "ToastAlertPopup", 2);
        setVoiceTalkSpeak(false);
    }
}
