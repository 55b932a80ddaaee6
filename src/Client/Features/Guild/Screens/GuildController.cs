namespace Larkfield;

/// <summary>The button actions of the guild screens. Each checks whether the action is possible, asks the player to
/// confirm if necessary, and calls `GuildDataManager`.</summary>
public class GuildController : Component
{
    protected const string Confirm = "NormalConfirmPopup";
    const string Final = "GuildEndPopup";
    const string Wrong = "생성 오류";

    /// <summary>The maximum and minimum length of a guild name. A Korean syllable counts as 2.</summary>
    public const int MAX_GUILD_NAME_BYTE = 16, MIN_GUILD_NAME_LENGTH = 2;

    public enum JoinType { IMMEDIATE, APPROVE, INVITE }

    /// <summary>Seconds for which the message about a new guild level is shown.</summary>
    public float TOAST_POPUP_DURATION = 2;

    /// <summary>Whether to load the guild when this component is created. Must be false in the slots of a list: loading
    /// the guild creates the slots anew, and these would load it again, without end.</summary>
    public bool IS_LOAD_GUILD_INFO = true;

    protected static GuildDataManager? Guilds => MainDataManager.getGuildDataManager();
    static rk.Guild Own => Guilds?.getUserGuild() ?? new();
    static rk.GuildMember Self => Guilds?.getUserGuildMember() ?? new();
    static bool IsInGuild => MainDataManager.userInfoMgr?.getUserInfo()?.IN_GUILD == true;

    protected static string? Error(int code) => L.T(RkErrors.ErrString[code]);
    static void CheckDots() => MainDataManager.userInfoMgr?.Fire("onRedIconUpdate");

    protected override void OnCreated()
    {
        if (IS_LOAD_GUILD_INFO)
            Guilds?.loadGuildInfo(null, true);
    }

    // --- Founding

    public void makeGuild(InputField input)
    {
        var name = input.value.Replace(" ", "", StringComparison.Ordinal);
        if (name == "")
            PopupManager.showAlertPopup(L.T(Wrong), L.T("길드 이름을 입력하지 않았습니다"));
        else if (IsInGuild)
            PopupManager.showAlertPopup(L.T(Wrong), Error(RkErrors.ERR_CODE_GUILD_ALREADY_IN_GUILD));
        else if (!CheckCostRequirement())
            PopupManager.showAlertPopup2(L.T(Wrong), Error(RkErrors.ERR_CODE_COMMON_NOT_ENOUGH_COST));
        else if (name.Length < MIN_GUILD_NAME_LENGTH)
            PopupManager.showAlertPopup2(L.T("길드 생성 이름 오류"), Error(RkErrors.ERR_CODE_GUILD_INVALID_GUILD_NAME));
        else if (Weight(name) > MAX_GUILD_NAME_BYTE || !IsValidStr(name))
            PopupManager.showAlertPopup(L.T("생성 오류 2"), Error(RkErrors.ERR_CODE_GUILD_INVALID_GUILD_NAME), () =>
            {
                if (!input.Alive())
                    return;
                input.value = "";
                input.isSelected = true;
            });
        else
            PopupManager.showConfirmPopup(L.T("길드 생성"), rk.Texts.Fill("<{0}> 길드를 생성하시겠습니까?", name),
                () => Guilds?.checkDuplicatedName(name, () => Guilds?.makeGuild(name, $"{JoinType.IMMEDIATE}")), null, Confirm);
    }

    protected bool CheckCostRequirement() => CostUtil.checkCostAndGo(MainDataProvider.getSettingProvider()?
        .getStringValue("COST_TYPE_GUILD_MAKE", "GLD"), rk.Guild.Number("COST_GUILD_MAKE", 50000));

    static int Weight(string name)
        => name.Sum(letter => char.GetUnicodeCategory(letter) == System.Globalization.UnicodeCategory.OtherLetter ? 2 : 1);

    /// <summary>Whether the text has only Latin letters, digits and whole Hangul syllables.</summary>
    public bool IsValidStr(string s) => s.All(letter => char.IsAsciiLetterOrDigit(letter) || letter is >= '가' and <= '힣');

    // --- Finding a guild, applying to it, and answering invitations

    public void JoinRequest(rk.Guild guild, Action? cb) => Join(guild, cb);

    internal static void Join(rk.Guild guild, Action? cb)
    {
        if (IsInGuild)
            PopupManager.showAlertPopup(L.T("신청 오류"), Error(RkErrors.ERR_CODE_GUILD_ALREADY_IN_GUILD));
        else if (Guilds?.getInvitedGuildList().Exists(inviting => inviting.GUILD_SEQ == guild.GUILD_SEQ) == true)
            PopupManager.showAlertPopup2(L.T("신청 오류"), Error(RkErrors.ERR_CODE_GUILD_ALREADY_INVITED), () => AskToAccept(guild));
        else
            Guilds?.JoinGuild(guild, "", cb);
    }

    public void AcceptInvite(rk.Guild guild)
    {
        if (IsInGuild)
            PopupManager.showConfirmPopup(L.T("수락 오류"), Error(RkErrors.ERR_CODE_GUILD_ALREADY_IN_GUILD));
        else
            AskToAccept(guild);
    }

    static void AskToAccept(rk.Guild guild) => Ask("길드 초대 수락", "<_NAME_> 길드의 초대를 수락 하시겠습니까?", guild, () =>
    {
        PopupManager.close("OtherGuildInfoPopup");   // The news that he has joined would wait for it.
        Guilds?.AcceptInvite(guild.GUILD_SEQ);
    });

    public void RejectInvite(rk.Guild guild)
        => Ask("길드 초대 거절", "<_NAME_> 길드의 초대를 거절 하시겠습니까?", guild, () => Guilds?.RejectInvite(guild, null));

    internal static void Ask(string title, string text, rk.Guild guild, Action ok)
        => PopupManager.showConfirmPopup(L.T(title), L.T(text)!.Replace("_NAME_", guild.NAME), ok, null, Confirm);

    /// <summary>Searches for guilds by name. With an empty text, shows the recommended guilds instead.</summary>
    public void FindGuildByName(InputField input, SceneObject RecList, SceneObject ResList)
    {
        var isSearch = !string.IsNullOrWhiteSpace(input.value);
        Show(isSearch);
        if (!isSearch)
            Guilds?.loadRecommendGuildList(() => Redraw(RecList));
        else
            Guilds?.SearchGuildList(input.value, () =>
            {
                if (!input.Alive())
                    return;
                input.value = "";
                Show(false);
            });

        void Show(bool isResult)
        {
            RecList.SetActive(!isResult);
            ResList.SetActive(isResult);
        }
    }

    // Redraws a list of guilds. Needed because loading the recommended guilds doesn't redraw their list.
    static void Redraw(SceneObject list)
    {
        if (list.Alive())
            foreach (var drawn in list.GetComponentsBelow<ListController>())
                drawn.drawList();
    }

    // --- Leaving

    // Marks the tutorial about joining a guild as seen, because a player who has been in a guild doesn't need it.
    static void setGuildTutorial()
        => KeyValueStore.Set($"TUTORIAL_GUILD_NOT_JOIN_{MainDataManager.userInfoMgr?.getUserInfo()?.USER_SEQ}", "Y");

    public void leaveGuild()
    {
        if (Self.GUILD_SEQ == 0)
            PopupManager.showAlertPopup2(L.T("탈퇴 오류"), Error(RkErrors.ERR_CODE_GUILD_NOT_IN_GUILD));
        else if (Self.IS_GUILD_MASTER)
        {
            PopupManager.showAlertPopup2(L.T("탈퇴 오류"), Error(RkErrors.ERR_CODE_GUILD_MASTER_LEAVE_DENIED));
            Guilds?.loadGuildInfo(null, true);
        }
        else
            PopupManager.showConfirmPopup(L.T("길드 탈퇴"), L.T("새 길드에서는 첫날에 기부와 길드대전을 할 수 없습니다.\n정말 길드를 탈퇴하시겠습니까?"), () =>
            {
                setGuildTutorial();
                Guilds?.leaveGuild();
            }, null, Final);
    }

    public void closeGuild()
    {
        if (Own.GUILD_SEQ == 0)
            PopupManager.showAlertPopup(L.T("폐쇄 오류"), Error(RkErrors.ERR_CODE_GUILD_NOT_IN_GUILD));
        else if (Own.MEMBER_CNT >= 2)
            PopupManager.showAlertPopup(L.T("폐쇄 오류"), Error(RkErrors.ERR_CODE_GUILD_CANNOT_DELETE));
        else
            PopupManager.showConfirmPopup(L.T("길드 폐쇄"), L.T("길드의 레벨과 자금, 스킬이 모두 사라집니다.\n정말 길드를 폐쇄하시겠습니까?"), () =>
            {
                setGuildTutorial();
                Guilds?.closeGuild(TellClosed);
            }, null, Final);
    }

    static void TellClosed()
    {
        if (MainDataManager.areaNpcMgr?.CURRENT_STAGE is { STAGE_TYPE: "GUILD_TOWN" or "GUILD_SIEGE" or "CLASH_ROYAL" } stage)
            GuildDataManager.SeeOff("길드 폐쇄 완료", "길드가 폐쇄되어 _STAGE_NAME_에서 퇴장합니다.", stage, null);
        else
            PopupManager.showAlertPopup(L.T("길드 폐쇄 완료"), L.T("길드를 폐쇄했습니다."));
    }

    // --- Managing the guild

    /// <summary>Changes how players can join the guild. Each call switches to the next way: immediately, after
    /// approval, or only by invitation.</summary>
    public void EditJoinType()
    {
        if (!Self.IS_STAFF)
        {
            Refuse();
            return;
        }
        var next = Own.JOIN_TYPE switch
        {
            nameof(JoinType.IMMEDIATE) => nameof(JoinType.APPROVE),
            nameof(JoinType.APPROVE) => nameof(JoinType.INVITE),
            nameof(JoinType.INVITE) => nameof(JoinType.IMMEDIATE),
            _ => "",
        };
        var name = new rk.Guild { JOIN_TYPE = next }.JOIN_TYPE_NAME;
        Guilds?.editJoinType(next,
            () => TellChange("가입 형태 변경 완료", rk.Texts.Fill("가입 형태가 [{0}]으로 변경되었습니다.", name)));
    }

    // The guild is loaded again first. If the player has left the page by then, a dialog would take his clicks in a fight.
    void TellChange(string title, string? text)
    {
        if (this.Alive() && IsActiveAndEnabled)
            PopupManager.showAlertPopup(L.T(title), text);
        else
            MainDataManager.Toast(text);
    }

    public void EditNotice(InputField notice)
    {
        if (!Self.IS_STAFF)
            Refuse();
        else
            Guilds?.editNotice(notice.value,
                () => TellChange("공지사항 수정 완료", L.T("공지사항이 수정되었습니다.")), () =>
                {
                    if (notice.Alive())
                        NoticeInputSetting(notice);
                });
    }

    public void NoticeInputSetting(InputField notice) => notice.value = Own.NOTICE ?? "";

    protected static void Refuse() => PopupManager.showAlertPopup(L.T("권한 오류"), Error(RkErrors.ERR_CODE_GUILD_NOT_STAFF));

    public void OpenEmblemListPopup()
    {
        if (Self.IS_GUILD_MASTER)
            PopupManager.showPopup("GuildEmblemListPopup");
    }

    public void GuildLevelUp()
    {
        var (guild, levels) = (Own, MainDataProvider.getLevelExpProvider());
        var title = L.T("길드 레벨업");
        if (guild.GUILD_EXP < levels?.getLevelExp("GUILD", guild.LEVEL))
            PopupManager.showAlertPopup2(title, L.T("경험치가 부족하여 길드 레벨업을 할 수 없습니다."));
        else if (guild.LEVEL >= levels?.getMaxLevel("GUILD"))
            PopupManager.showAlertPopup2(title, Error(RkErrors.ERR_CODE_GUILD_IS_MAX_LVEL));
        else if (guild.GUILD_LEVELUP_COST is { } cost)
            PopupManager.showConfirmPopup2(title, rk.Texts.Fill("길드 경험치 {0:#,0}과\n{1} {2:#,0}을 소비하여\n길드 레벨 업을 하시겠습니까?",
                cost.EXP, L.T(cost.COST_TYPE == "GUILD_GLD" ? "길드 자금" : "재화"), cost.COST_VALUE),
                L.T("길드 레벨업을 통해 티아란의 나무 성장과\n길드 스킬의 레벨을 올릴 수 있습니다."), () => PayForLevel(cost));
    }

    void PayForLevel(rk.LevelExp cost)
    {
        if (Own.LEVEL != cost.LEVEL)
        {
            GuildLevelUp();   // The guild has risen since the question, so ask again with the new price.
            return;
        }
        if (!CostUtil.checkGuildCost(cost.COST_TYPE, cost.COST_VALUE))
        {
            PopupManager.showAlertPopup(L.T("비용 부족"), L.T("길드 자금이 부족하여 길드 레벨업을 할 수 없습니다."));
            return;
        }
        Guilds?.GuildLevelUp(() =>
        {
            PopupManager.ToastPopup("GuildLevelUpResultPopup", TOAST_POPUP_DURATION).Bind(Own);
            CheckDots();
        });
    }

    // --- Inviting, expelling and promoting members

    /// <summary>Invites the player whose record is bound to this component.</summary>
    public void inviteUser()
    {
        if (this.Bound<rk.UserInfo>() is not { } player)
            PopupManager.showAlertPopup2(L.T("대상 없음"), Error(RkErrors.ERR_CODE_GUILD_USER_NOT_FOUND));
        else if (Guilds?.getRequestedUserList().Exists(asking => asking.USER_SEQ == player.USER_SEQ) == true)
            PopupManager.showAlertPopup2(L.T("초대 오류"), Error(RkErrors.ERR_CODE_GUILD_ALREADY_REQUESTED));
        else
            Guilds?.inviteUser(player);
    }

    /// <summary>Expels the member whose record is bound to this component.</summary>
    public void KickMember()
    {
        if (!Self.IS_GUILD_MASTER)
        {
            Refuse();
            return;
        }
        if (this.Bound<rk.GuildMember>() is not { } member)
        {
            PopupManager.showConfirmPopup(L.T("길드원 오류"), Error(RkErrors.ERR_CODE_GUILD_NO_SUCH_MEMBER));
            return;
        }
        var name = member.USER_INFO?.USER_NAME;
        PopupManager.showConfirmPopup(L.T("길드원 추방"), rk.Texts.Fill("<{0}>님을 추방하시겠습니까?", name),
            () =>
            {
                var tell = PopupManager.AlertInPlace();
                Guilds?.kickMember(member.USER_SEQ,
                    () => tell(L.T("길드원 추방 완료"), rk.Texts.Fill("<{0}>님을 추방하였습니다.", name)));
            }, null, Confirm);
    }

    public void OpenAppointSubLeaderPopup()
    {
        if (Own.MEMBER_CNT == 1)
            PopupManager.showAlertPopup2(L.T("길드원 부족"), L.T("임명할 길드원이 없습니다."));
        else
            PopupManager.showPopup("AppointSubGuildLeaderPopup");
    }

    public void AppointSubLeader()
    {
        if (Chosen() is not { } member)
            return;
        var name = member.USER_INFO?.USER_NAME;
        Appoint(member, 1, "부길드장 임명", "<{0}>님을 부길드장으로 임명하시겠습니까?", tell =>
        {
            tell(L.T("부길드장 임명 완료"), rk.Texts.Fill("<{0}>님이 부길드장으로 임명되었습니다.", name));
            Guilds!.SELECTED_GUILD_MEMBER = null;
            CheckDots();
        });
    }

    public void AppointLeader()
    {
        if (Chosen() is not { } member)
            return;
        var name = member.USER_INFO?.USER_NAME;
        var (title, text) = member.IS_STAFF
            ? ("권한 확인", "<{0}>님은 부길드장입니다. 길드장으로 임명하시겠습니까?") : ("길드장 임명", "<{0}>님을 길드장으로 임명하시겠습니까?");
        Appoint(member, 2, title, text, tell =>
        {
            tell(L.T("길드장 임명 완료"), rk.Texts.Fill("<{0}>님이 길드장으로 임명되었습니다.", name));
            Guilds!.SELECTED_GUILD_MEMBER = null;
        });
    }

    static rk.GuildMember? Chosen()
    {
        if (Guilds?.SELECTED_GUILD_MEMBER is { } member)
            return member;
        PopupManager.showAlertPopup(L.T("대상 없음"), L.T("대상이 없습니다."), isForce: true);
        return null;
    }

    // Gives the member a rank after the player has confirmed it. `done` then gets a function that replaces the question
    // with a message.
    static void Appoint(rk.GuildMember member, int rank, string title, string text, Action<Action<string?, string?>> done)
        => PopupManager.showConfirmPopup(L.T(title), rk.Texts.Fill(text, member.USER_INFO?.USER_NAME), () =>
        {
            var tell = PopupManager.AlertInPlace();
            Guilds?.appointPosition(member.USER_SEQ, rank, () => done(tell));
        }, null, Confirm);

    // --- Attendance and donations

    public void GetAttendanceReward()
    {
        if (Guilds?.getCurAttInfo().IS_REWARD_CHECK != true)
        {
            PopupManager.showAlertPopup(L.T("수령 오류"), Error(RkErrors.ERR_CODE_GUILD_ALREADY_RECEIVED));
            Guilds?.loadAttendanceInfo(CheckDots);
            return;
        }
        Guilds.getAttendanceReward(() =>
        {
            if (Own.RECEIVE_GUILD_ATT_REWARD is { } reward)
                PopupManager.showPopup("GuildAttRecieveRewardPopup").Bind(reward);
            else
                PopupManager.showAlertPopup2(L.T("수령 오류"), L.T("받을 수 있는 길드 보상이 존재하지 않습니다."));
        });
    }

    public void ShowGuildAttRewardInfo()
    {
        if (Own.GUILD_SEQ != 0)
            PopupManager.showPopup("GuildAttRewardListPopup").Bind(Own);
    }

    /// <summary>Opens the donation popup. Members who joined today can't donate yet and get a message
    /// instead.</summary>
    public void OpenDonationPopup()
    {
        if (Guilds?.IsJoinGuildToday() == true)
            MainDataManager.Toast(Error(RkErrors.ERR_CODE_GUILD_JOIN_TODAY));
        else
            PopupManager.showPopup("GuildDonationPopup", isFirst: true);
    }
}
