using HalvernS;
using Log = Larkfield.Engine.Log;

namespace Larkfield;

// The members of the voice room, who of them is muted, and the player's microphone.
public partial class VoiceTalkDataManager
{
    const string FirstKey = "VOICETALK_FIRST", MutedKey = "VOICETALK_SPEAK";

    readonly List<rk.HVVoiceTalkProfile> hvVoiceTalkProfile = [];
    List<VoiceTalkProfile> talkProfileList = [];

    // The player's nickname in voice rooms: his USER_SEQ as text.
    static string OwnName => $"{Session.vsession?.userInfo?.USER_SEQ}";

    static bool IsHeadsetOn => SDKManager.instance.OrNull()?.vlNativeMgr.OrNull()?.isHeadsetOn == true;
    static bool IsInParty => currentTalkRoom.talkType is VoiceTalkType.Party or VoiceTalkType.Mode;

    // --- The microphone

    // Whether the player wants to speak. Always false without a headset; with one, true until the player changes it.
    bool userSpeakSaved
    {
        get
        {
            if (KeyValueStore.GetInt(FirstKey) == 0)
                KeyValueStore.Set(FirstKey, 1);
            else if (KeyValueStore.GetInt(MutedKey) != 0)
                return false;
            return IsHeadsetOn;
        }
        set => KeyValueStore.Set(MutedKey, value ? 0 : 1);
    }

    public bool getUserSpeakVoiceTalk() => userSpeakSaved;

    /// <summary>Switches the microphone on or off. In the guild's room, only the guild's two leaders may
    /// speak.</summary>
    public void setVoiceTalkSpeak(bool state)
    {
        if (currentTalkRoom.talkType == VoiceTalkType.Guild && !isUserGuildMaster(OwnName))
        {
            VoiceTalk.SetSpeak(false);
            return;
        }
        if (!SDKManager.instance.Alive() || !SDKManager.instance.vlNativeMgr.Alive())
            return;
        VoiceTalk.SetSpeak(state);
        userSpeakSaved = state;
        onJoinedEvent.Raise();
    }

    // --- Finding and muting players in the voice room

    public VoiceTalkProfile? getVoiceTalkProfile(string userSeq)
    {
        if (currentTalkRoom.talkType == VoiceTalkType.None)
            return null;
        talkProfileList = VoiceTalk.GetJoinedVoiceTalkProfileList() ?? [];
        return talkProfileList.Find(profile => profile.NickName == userSeq);
    }

    /// <summary>Whether a member of the voice chat is muted on this device.</summary>
    public bool isLocalMutedVoiceTalkProfile(string? userSeq)
        => VoiceTalk.GetLocalMutedList()?.Exists(profile => profile.NickName == userSeq) == true;

    public bool isPartyUserJoinedVoicetalk(string userSeq)
        => IsInParty && IsJoinableVoiceTalk(false) && getVoiceTalkProfile(userSeq) != null;

    public bool isUserGuildMaster(string? userSeq) => MainDataManager.getGuildDataManager()?.getUserGuild() is { } guild
        && (userSeq == $"{guild.SUB_MASTER_SEQ}" || userSeq == $"{guild.MASTER_SEQ}");

    /// <summary>Mutes a player on this device, or unmutes a muted one.</summary>
    public void setMuteVoiceTalkUser(VoiceTalkProfile? voiceTalkProfile)
    {
        if (voiceTalkProfile == null)
            return;
        Log.Info($"[HVVoiceTalk] mute {voiceTalkProfile}");
        VoiceTalk.SetLocalMute(voiceTalkProfile, !isLocalMutedVoiceTalkProfile(voiceTalkProfile.NickName));
        talkSpeakEvent?.Invoke(false, "");   // Redraws the party list, which shows who is muted.
    }

    // --- Members listed in the voice panel

    public List<rk.HVVoiceTalkProfile> getPartyVoiceTalkProfileList() => List(IsInParty, _ => true);

    /// <summary>Returns the members of the guild's voice room who may speak.</summary>
    public List<rk.HVVoiceTalkProfile> getGuildVoiceTalkProfileList()
        => List(currentTalkRoom.talkType == VoiceTalkType.Guild, profile => isUserGuildMaster(profile.NickName));

    List<rk.HVVoiceTalkProfile> List(bool isThere, Predicate<VoiceTalkProfile> isShown)
    {
        hvVoiceTalkProfile.Clear();
        if (!isThere || VoiceTalk.GetJoinedVoiceTalkProfileList() is not { } profiles)
            return hvVoiceTalkProfile;
        talkProfileList = profiles;
        hvVoiceTalkProfile.AddRange(profiles.FindAll(isShown).Select(profile => new rk.HVVoiceTalkProfile
        {
            VoiceTalkProfile = profile, IS_OTHER_USER = profile.NickName != OwnName, TALK_TYPE = currentTalkRoom.talkType,
        }));
        onGetCountEvent.Raise();
        return hvVoiceTalkProfile;
    }

    /// <summary>Returns the number of members in the party's voice room when they were last listed.</summary>
    public int getPartyConnectedCount() => IsInParty ? hvVoiceTalkProfile.Count : 0;

    /// <summary>The number of members in the guild's voice room, including those who only listen.</summary>
    public int getGuildConnectedCount()
        => currentTalkRoom.talkType == VoiceTalkType.Guild ? VoiceTalk.GetJoinedVoiceTalkProfileList()?.Count ?? 0 : 0;

    public void refreshVoiceTalkProfile()
    {
        onJoinedEvent.Raise();
        onGetCountEvent.Raise();
    }

    /// <summary>Whether the player's own party and the party for the current game mode have the same members. Also true
    /// if one of them doesn't exist.</summary>
    public bool CheckPartyMode()
    {
        if (Parties is not { CURRENT_PARTY: { } own, MODE_PARTY: { } mode })
            return true;
        return own.PARTY_MEMBER_CNT == mode.PARTY_MEMBER_CNT && (mode.MEMBERS ?? []).All(member => own.Has(member.Seq));
    }
}
