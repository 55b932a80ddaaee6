using RC;

namespace Larkfield;

// Attendance, donations, and the guild's resources, emblems and level.
public partial class GuildDataManager
{
    const string DonationMarket = "DONATION", LevelKey = "GUILD";
    const int GoldUnit = 1000, GemUnit = 10;

    rk.GuildAttendance attinfo = new();
    List<rk.GuildMemberDonate>? donation_list;
    List<rk.GuildEmblem>? emblem_list;
    int GoldDonation, GemDonation;

    public event EventManager.VoidDelegate? onAttendanceUpdated, onDonationValueChanged, onDonationListLoaded, onEmblemListLoaded,
        onGuildResourceUpdated;

    // --- The daily check-in of the guild's members, and its reward

    public rk.GuildAttendance getCurAttInfo() => attinfo;
    public bool isAttendancable() => userGuild.GUILD_SEQ != 0 && !attinfo.ATTEND;
    public bool isAttReceivable() => userGuild.GUILD_SEQ != 0 && attinfo.IS_REWARD_CHECK;

    /// <summary>Loads the guild's attendance list. Does nothing if the player has no guild.</summary>
    public void loadAttendanceInfo(Action? cb) => LoadAttendance(cb);

    void LoadAttendance(Action? cb, bool isCovered = false)
    {
        if (userGuild.GUILD_SEQ == 0)
            return;
        guild.get_guild_attendance_info(Server, userGuild.GUILD_SEQ, OnCoveredReply<guild.get_guild_attendance_info_res>(reply =>
        {
            (userGuild.CUR_ATT_CNT, userGuild.PAST_ATT_CNT) = (reply.cur_att_cnt, reply.past_att_cnt);
            attinfo = reply.attInfo ?? new();
            cb?.Invoke();
            onAttendanceUpdated.Raise();
        }, isCovered: isCovered));
    }

    public void AttendanceComplete(Action? cb) => guild.check_attendance(Server, userGuild.GUILD_SEQ,
        OnAttendance<guild.check_attendance_res>(reply => reply.result, cb, RkErrors.ERR_CODE_GUILD_ALREADY_ATTENDED));

    public void getAttendanceReward(Action? ok) => guild.receive_attendance_reward(Server, userGuild.GUILD_SEQ,
        OnAttendance<guild.receive_attendance_reward_res>(reply => reply.result, ok, RkErrors.ERR_CODE_GUILD_ALREADY_RECEIVED));

    // Handles the reply to an attendance request. After the error code `outdated`, loads the attendance list again.
    Action<T, APIError?> OnAttendance<T>(Func<T, bool> isDone, Action? cb, int outdated)
    {
        var take = OnCoveredReply<T>(reply =>
        {
            if (isDone(reply))
                LoadAttendance(cb, isCovered: true);   // Until then, the page offers the same again.
            CheckDots();
        });
        return (answer, error) =>
        {
            take(answer, error);
            if (error?.ErrorCode == outdated)
                loadAttendanceInfo(CheckDots);
        };
    }

    static void CheckDots() => Players?.Fire("onRedIconUpdate");

    /// <summary>Whether the player joined the guild today, in the server's time zone. New members can't donate, bid or
    /// use the guild tree on that day.</summary>
    public bool IsJoinGuildToday()
    {
        if (myGuildMember.GUILD_SEQ != 0)
            return VLUtil.ToServerZone(myGuildMember.JOIN_AT.ToUniversalTime()).Date == TimerUtil.getServerZoneTime().Date;
        Log.Error("No Guild Memeber Info");
        return false;
    }

    // --- Donations

    /// <summary>The amount of gold to donate, rounded down to a multiple of `GoldUnit`.</summary>
    public int GOLD_DONATION { get => GoldDonation; set => SetDonation(ref GoldDonation, value / GoldUnit * GoldUnit); }
    public int GEM_DONATION { get => GemDonation; set => SetDonation(ref GemDonation, value / GemUnit * GemUnit); }

    void SetDonation(ref int amount, int value)
    {
        amount = value;
        onDonationValueChanged.Raise();
    }

    static (rk.TryCnt? Row, rk.UserTryCnt? Used) DonationCounter()
    {
        var counter = MainDataManager.providerMgr?.getResourceProductList(DonationMarket).FirstOrDefault()?.TRY_CNT_IDX ?? 0;
        return (MainDataProvider.getTryCountProvider()?.getInfo(counter), MainDataManager.tryCntMgr?.GetInfo(counter));
    }

    public bool isDonatable()
    {
        if (userGuild.GUILD_SEQ == 0 || IsJoinGuildToday()
            || !(MainDataManager.unitMgr?.getUnitMaxLv() >= SettingProvider.GlobalSetting.GUILD_DONATION_UNIT_LV))
            return false;
        var (row, used) = DonationCounter();
        return row != null && (used?.CNT ?? 0) < row.CNT;
    }

    public string getDonationTryCntDP()
    {
        var (row, used) = DonationCounter();
        return rk.Texts.Fill("금일 기부 횟수 {0}/{1}\n길드 자금 기부는 Lv. {2} 이상 영웅을 보유한 계정만 가능합니다.", used?.CNT ?? 0,
            row?.CNT ?? 0, SettingProvider.GlobalSetting.GUILD_DONATION_UNIT_LV);
    }

    public List<rk.GuildMemberDonate> getDonationList() => donation_list ?? [];

    public void loadDonationList(Action? cb)
    {
        donation_list = [];
        guild.get_donation_list(Server, userGuild.GUILD_SEQ, OnReply<guild.get_donation_list_res>(reply =>
        {
            if (!reply.result)
                return;
            donation_list = [.. reply.list ?? []];
            cb?.Invoke();
            onDonationListLoaded.Raise();
        }));
    }

    public List<rk.GuildEmblem> getEmblemList() => emblem_list ?? [];

    public void loadEmblemList(Action? cb)
    {
        emblem_list = [];
        guild.get_emblem_list(Server, userGuild.GUILD_SEQ, OnReply<guild.get_emblem_list_res>(reply =>
        {
            if (!reply.result)
                return;
            emblem_list = [.. reply.list ?? []];
            cb?.Invoke();
            onEmblemListLoaded.Raise();
        }));
    }

    // --- Resources and level

    /// <summary>Loads the guild's resources. Does nothing without a guild.</summary>
    public void loadGuildResource(Action? cb) => LoadResource(cb);

    void LoadResource(Action? cb, bool isCovered = false)
    {
        if (userGuild.GUILD_SEQ == 0)
            return;
        guild.get_guild_resource(Server, userGuild.GUILD_SEQ, OnCoveredReply<guild.get_guild_resource_res>(reply =>
        {
            if (!reply.result)
                return;
            (userGuild.GUILD_GLD, userGuild.GUILD_EXP) = (reply.GUILD_GLD, reply.GUILD_EXP);
            cb?.Invoke();
            onGuildResourceUpdated.Raise();
        }, isCovered: isCovered));
    }

    public void changeUserGuildResInfo(string? nm, long value)
    {
        if (nm == "GUILD_EXP")
            userGuild.GUILD_EXP = value;
        onMyGuildUpdated.Raise();
    }

    public bool isLevelUpAvail() => userGuild.GUILD_SEQ != 0 && userGuild.USER_STAFF_LEVEL != 0
        && userGuild.GUILD_LEVELUP_COST is { } cost && userGuild.GUILD_GLD >= cost.COST_VALUE && userGuild.GUILD_EXP >= cost.EXP;

    /// <summary>Raises the guild's level. Covers the screen until the next level is loaded, because the server isn't told which
    /// price the player has seen.</summary>
    public void GuildLevelUp(Action? cb)
        => guild.guild_level_up(Server, userGuild.GUILD_SEQ, OnCoveredReply<guild.guild_level_up_res>(reply =>
    {
        if (reply.result)
            LoadGuildInfo(cb, loadMember: false, isCovered: true);
    }));
}
