namespace Larkfield;

// Handles the server's guild notifications. Those that arrive during a tutorial or cut scene are shown afterwards.
public partial class GuildDataManager
{
    List<rk.DisplayCondition>? guild_dc;

    // How often the player's rank has changed in this session. If it changes again before he has read of it, only the last
    // change is told.
    int appointments;

    /// <summary>Whether the player has unlocked guilds.</summary>
    public bool ContentsOpened()
    {
        guild_dc ??= MainDataProvider.getDisplayConditionProvider()?.getInfoBySystemType("MAIN_GUILD");
        return guild_dc?.Exists(condition => condition.IS_OPEN) == true;
    }

    void Deliver(Action notice, bool afterTutorial)
    {
        if (afterTutorial)
            setVoidDelegate("onAfterTutorial", notice);
        else
            LoadingController.AddLoadingDoneEvent(notice);
    }

    public void InvitedFromGuild(string? guildname, int memberCnt, long guilld_seq)
    {
        if (ContentsOpened())
            loadInvitedGuildList(null);
    }

    public void GuildAccepted(string? guild_name, bool IsDelegate) => Deliver(() => Calm.Tell(
        L.T("길드 신청 수락"), rk.Texts.Fill("<{0}> 길드에 가입되었습니다.", guild_name), then: () =>
        {
            loadGuildInfo(null, true);
            clearUserReqGuildList();
        }), IsDelegate);

    public void GuildRefused(string? guild_name, bool IsDelegate)
    {
        if (!ContentsOpened())
            return;
        loadRequestGuildList(null);
        Deliver(() => Calm.Tell(L.T("길드 신청 거절"), rk.Texts.Fill("<{0}> 길드로부터 거절당했습니다.", guild_name)), IsDelegate);
    }

    public void GuildKicked(string? guild_name, bool IsDelegatee)
    {
        if (!ContentsOpened())
            return;
        loadGuildInfo(null, true);
        Deliver(() => LeaveGuildStage(guild_name), IsDelegatee);
    }

    static void LeaveGuildStage(string? guild)
    {
        switch (Stage)
        {
            case { STAGE_TYPE: "GUILD_TOWN" or "GUILD_SIEGE" or "CLASH_ROYAL" } stage:
                SeeOff("_STAGE_NAME_ 퇴장", "해당 길드 소속이 아니므로 _STAGE_NAME_에서 퇴장합니다.", stage, null);
                break;
            case { STAGE_TYPE: "GUILD_RVR" or "GUILD_WAR" } stage:
                LoadingController.SetAfterLoadingScene("UI_PVP2");
                Players?.EnterLobby(() => LoadingController.AddLoadingDoneEvent(() =>
                {
                    if (stage.STAGE_TYPE == "GUILD_RVR" && MainDataManager.areaNpcMgr is { } area)
                        (area.GUILD_RVR_BOSS, area.GUILD_RVR_BOSS_STAGE) = (null, null);
                    PopupManager.showAlertPopup(rk.Texts.Fill("{0} 퇴장", stage.STAGE_NAME),
                        rk.Texts.Fill("<{0}>길드로부터 추방당하여 {1} 에서 퇴장되었습니다.", guild, stage.STAGE_NAME));
                }));
                break;
            default:
                // All windows close, for the guild's may be among them. So it waits also for the end of a talk, for the answer to a
                // found match and for a message that the player is writing.
                VLUtil.InvokeWhen(() => Calm.IsNow && !KBattleScript.IsHoldLoading() && !AnnouncementTurn.IsInMatch
                    && InputField.Active is not { HasText: true }, () =>
                {
                    PopupManager.close(isAll: true);
                    Calm.Tell(L.T("길드 추방"), rk.Texts.Fill("<{0}>길드로부터 추방당하였습니다.", guild));
                });
                break;
        }
    }

    /// <summary>Called when the player's rank in the guild has changed.</summary>
    public void GuildAppointed(int level)
    {
        if (!ContentsOpened())
            return;
        var number = ++appointments;
        LoadingController.AddLoadingDoneEvent(() => loadGuildInfo(() =>
        {
            var (title, text) = level == rk.Guild.Number("GUILD_STAFF_LEVEL_MANAGER", 2) ? ("길드 길드장 임명", "길드장으로 임명되었습니다.")
                : level == rk.Guild.Number("GUILD_STAFF_LEVEL_SUB_MANAGER", 1) ? ("길드 부길드장 임명", "부길드장으로 임명되었습니다.")
                : ("길드원 강등", "길드원으로 강등되었습니다.");
            Calm.Tell(L.T(title), L.T(text), isStillSo: () => number == appointments);
            onStaffChanged.Raise();
        }, true));
    }

    /// <summary>Called when the battle between the castle owners is over. Takes the player back to the guild's
    /// town.</summary>
    public void ShowClashRoyalResult()
    {
        MainDataManager.voiceTalkMgr?.LeaveTalkRoom(VoiceTalkType.Guild);
        goLobby();
    }

    public void goLobby()
    {
        if (MainDataManager.areaNpcMgr is { } area)
            area.CURRENT_STAGE = null;
        Players?.EnterGuild(false, null);
    }
}
