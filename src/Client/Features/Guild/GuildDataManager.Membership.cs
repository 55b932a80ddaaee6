using RC;

namespace Larkfield;

// Founding, joining, leaving and managing guilds. The screens check the player's rights first, and the server checks
// them again.
public partial class GuildDataManager
{
    const string AtOnce = "IMMEDIATE";
    const float FarewellTime = 5;

    // Join requests and invitations that are still waiting for the server's reply, by guild and player.
    readonly HashSet<(long Guild, long Player)> openJoins = [];

    public event EventManager.VoidDelegate? onSelectedEmblemChanged;

    // --- Founding and joining

    public bool makeGuild(string? guildName, string? jointype)
    {
        guild.create_guild(Server, guildName, jointype, OnCoveredReply<guild.create_guild_res>(reply =>
        {
            if (!reply.result)
                return;
            LoadGuildInfo(null, loadMember: true, isCovered: true);   // Until then, the page offers to found one.
            SoundGroups.Play(Sounds + "Generate");
        }));
        return true;
    }

    /// <summary>Asks whether a guild name is free. `cb` runs when it is.</summary>
    public void checkDuplicatedName(string? name, Action? cb)
        => guild.check_guild_name(Server, name, OnCoveredReply<guild.check_guild_name_res>(reply =>
    {
        if (reply.result)
            PopupManager.showAlertPopup(L.T("생성 오류"), L.T(RkErrors.ErrString[RkErrors.ERR_CODE_GUILD_NAME_EXIST]));
        else
            cb?.Invoke();
    }));

    /// <summary>Joins a guild at once or sends a join request, depending on the guild's settings.</summary>
    public void JoinGuild(rk.Guild guild_info, string? msg, Action? cb)
    {
        var closeOld = PopupManager.CloserOfAll();
        RequestJoin(guild_info.GUILD_SEQ, OwnSeq, "U", msg, reply =>
        {
            TellTrackers("join_guild");
            if (!reply.result)
                return;
            if (reply.joinType == AtOnce)
            {
                SoundGroups.Play(Sounds + "Join");
                closeOld();
                PopupManager.TellThen(L.T("길드 가입 완료"), rk.Texts.Fill("<{0}> 길드에 가입되었습니다.", guild_info.NAME), () =>
                {
                    clearUserReqGuildList();
                    loadGuildInfo(cb, true);
                });
                return;
            }
            loadRequestGuildList(cb);
            PopupManager.showAlertPopup2(L.T("길드 가입 신청"), rk.Texts.Fill("<{0}> 길드에 가입 신청을 완료했습니다.", guild_info.NAME));
        });
    }

    // Sends a join request (`from` "U") or a guild's invitation (`from` "G"). Does nothing while the same one is still
    // waiting for a reply.
    void RequestJoin(long guild_seq, long user_seq, string from, string? msg, Action<guild.request_join_res> use)
    {
        if (!openJoins.Add((guild_seq, user_seq)))
            return;
        var take = OnReply(use);
        guild.request_join(Server, guild_seq, user_seq, from, msg, (reply, error) =>
        {
            openJoins.Remove((guild_seq, user_seq));
            take(reply, error);
        });
    }

    static void TellTrackers(string news)
    {
        if (SDKManager.instance.OrNull() is not { } sdk)
            return;
        sdk.tuneMgr.OrNull()?.SendEvent(news);
        sdk.kochavaMgr.OrNull()?.KochavaFireEvent(news);
    }

    public void cancelRequest(rk.Guild guild, Action? cb)
        => RC.guild.cancel_request(Server, guild.GUILD_SEQ, OnCoveredReply<guild.cancel_request_res>(reply =>
    {
        if (!reply.result)
            return;
        loadRequestGuildList(cb);
        PopupManager.ToastAlert(rk.Texts.Fill("<{0}> 길드 가입 신청을 취소했습니다.", guild.NAME), Toast, 2);
    }));

    public void AcceptInvite(long guild_seq)
        => guild.accept_invite(Server, guild_seq, OnCoveredReply<guild.accept_invite_res>(reply =>
    {
        if (reply.result)
            PopupManager.TellThen(L.T("길드 가입 완료"), rk.Texts.Fill("<{0}> 길드에 가입되었습니다.", reply.guildInfo?.NAME), () =>
            {
                clearUserReqGuildList();
                loadGuildInfo(null, true);
            });
    }));

    public void RejectInvite(rk.Guild guild, Action? cb)
        => RC.guild.reject_invite(Server, guild.GUILD_SEQ, OnCoveredReply<guild.reject_invite_res>(reply =>
    {
        if (!reply.result)
            return;
        loadInvitedGuildList(null);
        cb?.Invoke();
    }));

    // --- Answering join requests and invitations. `cb_notExist` runs if somebody else has already answered.

    public void AcceptRequest(long mem_seq, Action? cb, Action? cb_notExist)
        => guild.accept_request(Server, mem_seq, OnAnswer<guild.accept_request_res>(reply => reply.result, cb, cb_notExist));

    public void RejectRequest(long mem_seq, Action? cb, Action? cb_notExist)
        => guild.reject_request(Server, mem_seq, OnAnswer<guild.reject_request_res>(reply => reply.result, cb, cb_notExist));

    Action<T, APIError?> OnAnswer<T>(Func<T, bool> isDone, Action? cb, Action? cb_notExist)
    {
        var take = OnCoveredReply<T>(reply =>
        {
            if (!isDone(reply))
                return;
            loadRequestedUserList(null);
            cb?.Invoke();
        });
        return (answer, error) =>
        {
            take(answer, error);
            if (error?.ErrorCode is RkErrors.ERR_CODE_GUILD_ALREADY_IN_GUILD or RkErrors.ERR_CODE_GUILD_IS_OPERATED)
                cb_notExist?.Invoke();
        };
    }

    public void inviteUser(rk.UserInfo targetUserInfo)
    {
        var tell = PopupManager.AlertInPlace();
        RequestJoin(userGuild.GUILD_SEQ, targetUserInfo.USER_SEQ, "G", "", reply =>
        {
            var (title, text) = reply.result
                ? ("초대 요청 전송", "<{0}>님을 길드에 초대했습니다.")
                : ("초대 요청 실패", "<{0}>님을 길드에 초대하지 못했습니다.");
            tell(L.T(title), rk.Texts.Fill(text, targetUserInfo.USER_NAME));
        });
    }

    public void cancelInviteUser(long to_user_seq, Action? cb)
    {
        var take = OnCoveredReply<guild.cancel_invite_res>(reply =>
        {
            if (!reply.result)
                return;
            loadInvitedUserList(null);
            cb?.Invoke();
        });
        guild.cancel_invite(Server, userGuild.GUILD_SEQ, to_user_seq, (answer, error) =>
        {
            take(answer, error);
            if (error?.ErrorCode == RkErrors.ERR_CODE_GUILD_IS_OPERATED)
                loadInvitedUserList(null);
        });
    }

    // --- Managing the guild

    public void editNotice(string? notice, Action? ok_cb, Action? cancel_cb)
        => guild.set_notice(Server, notice, OnReply<guild.set_notice_res>(reply =>
    {
        if (reply.result)
            loadGuildInfo(ok_cb, false);
    }, cancel_cb));

    public void editJoinType(string? jointype, Action? cb)
        => guild.set_join_type(Server, jointype, OnReply<guild.set_join_type_res>(reply =>
    {
        if (reply.result)
            loadGuildInfo(cb, false);
    }));

    public void editEmblem(int emblem_idx, Action? cb)
        => guild.set_emblem(Server, userGuild.GUILD_SEQ, emblem_idx, OnReply<guild.set_emblem_res>(reply =>
    {
        if (!reply.result)
            return;
        loadGuildInfo(cb, false);
        onSelectedEmblemChanged.Raise();
    }));

    /// <summary>Appoints a member: 1 makes them sub-master, 2 guild master.</summary>
    public void appointPosition(long target_seq, int position, Action? cb) => guild.appoint_position(Server, userGuild.GUILD_SEQ,
        target_seq, position, OnReply<guild.appoint_position_res>(reply =>
    {
        if (!reply.result)
            return;
        loadGuildInfo(() =>
        {
            cb?.Invoke();
            onStaffChanged.Raise();
        }, true);
        loadMemberList(null);
    }));

    public void kickMember(long target_seq, Action? cb)
        => guild.kick_member(Server, userGuild.GUILD_SEQ, target_seq, OnReply<guild.kick_member_res>(reply =>
    {
        if (!reply.result)
            return;
        loadMemberList(null);
        cb?.Invoke();
    }));

    // --- Leaving

    /// <summary>Leaves the guild. If the hero is in a stage that only guild members may enter, he is then taken to the
    /// lobby.</summary>
    public void leaveGuild()
    {
        if (userGuild.GUILD_SEQ == 0)
            return;
        guild.leave_guild(Server, OnReply<guild.leave_guild_res>(reply =>
        {
            if (!reply.result)
                return;
            void Reload() => loadGuildInfo(null, true);
            // close the popup that contains the pressed button, or the following alert would wait for it
            PopupManager.close("GuildMemberInfoPopup");
            if (Stage is { STAGE_TYPE: "GUILD_TOWN" or "GUILD_SIEGE" or "GUILD_RVR" or "CLASH_ROYAL" } stage)
                SeeOff("길드 탈퇴 완료", "해당 길드 소속이 아니므로 _STAGE_NAME_에서 퇴장합니다.", stage, Reload);
            else
                PopupManager.TellThen(L.T("길드 탈퇴 완료"), L.T("길드를 탈퇴했습니다."), Reload);
            SoundGroups.Play(Sounds + "DropOut");
        }));
    }

    public void closeGuild(Action? cb)
    {
        if (userGuild.GUILD_SEQ == 0)
            return;
        guild.delete_guild(Server, userGuild.GUILD_SEQ, OnReply<guild.delete_guild_res>(reply =>
        {
            if (!reply.result)
                return;
            loadGuildInfo(cb, true);
            SoundGroups.Play(Sounds + "BreakUp");
        }));
    }

    /// <summary>Shows a countdown popup. The player is taken to the lobby when it ends or when its button is
    /// pressed.</summary>
    internal static void SeeOff(string title, string text, rk.Stage stage, Action? inLobby)
    {
        var hasLeft = false;
        void Leave()
        {
            if (hasLeft)
                return;
            hasLeft = true;
            Players?.EnterLobby(inLobby);
        }
        string Named(string words) => (L.T(words) ?? "").Replace("_STAGE_NAME_", stage.STAGE_NAME);
        PopupManager.showTimerAlertPopup(Named(title), Named(text), Leave, Leave, FarewellTime);
    }
}
