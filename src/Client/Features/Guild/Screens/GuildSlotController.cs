namespace Larkfield;

/// <summary>A list slot for a guild: a search result, a recommendation, one the player applied to, or one that invites
/// him.</summary>
public class GuildSlotController : GuildController
{
    public string OtherGuildInfoPopupName = "OtherGuildInfoPopup";

    public rk.Guild? getSlotGuildInfo()
    {
        if (!Object.GetComponent<DataMapper>().Alive())
            return null;
        var guild = this.Bound<rk.Guild>();
        if (guild == null)
            Log.Error($"NO GUILD INFO {Object.Name}");
        return guild;
    }

    public void resetData()
    {
        if (this.Alive())
            Object.GetComponent<DataMapper>().OrNull()?.reloadData();
    }

    public void BeingApplied()
    {
        if (getSlotGuildInfo() is not { } guild)
            return;
        Log.Info($"{guild.GUILD_SEQ}");
        JoinRequest(guild, resetData);
    }

    public void CancelApplied()
    {
        if (getSlotGuildInfo() is { } guild)
            Withdraw(guild, resetData);
    }

    internal static void Withdraw(rk.Guild guild, Action cb)
        => Ask("확인", "<_NAME_> 길드에 가입신청을 취소하시겠습니까?", guild, () => Guilds?.cancelRequest(guild, cb));

    public void AcceptInvitation()
    {
        if (getSlotGuildInfo() is { } guild)
            AcceptInvite(guild);
    }

    public void RejectInvitation()
    {
        if (getSlotGuildInfo() is { } guild)
            RejectInvite(guild);
    }

    public void ShowOtherGuildInfo()
    {
        if (getSlotGuildInfo() is { } guild)
            Guilds?.loadOtherGuildInfo(guild.GUILD_SEQ, () => PopupManager.showPopup("OtherGuildInfoPopup"));
    }
}

/// <summary>Shows the guild whose details the player opened last.</summary>
public class OtherGuildInfoPopupController : Component
{
    [State] public DataMapper? dm;

    protected override void OnEnabled()
    {
        dm = Object.GetComponent<DataMapper>();
        if (dm.Alive())
            dm.setData(MainDataManager.getGuildDataManager()?.getOtherGuild());
        else
            Log.Error("No Data Mapper");
    }

    rk.Guild? Guild => dm.OrNull()?.getData<rk.Guild>();

    public void BeingApplied()
    {
        if (Guild is { } guild)
            JoinRequest(guild, Reload);
    }

    public void JoinRequest(rk.Guild guild, Action? cb) => GuildController.Join(guild, cb);

    public void CancelApplied()
    {
        if (Guild is { } guild)
            GuildSlotController.Withdraw(guild, Reload);
    }

    void Reload() => dm.OrNull()?.reloadData();
}

/// <summary>Tells the toggles of a screen whether the player is in a guild.</summary>
[UnusedHere]
public class GuildStatusController : Component, IToggleChecker
{
    public event EventManager.VoidDelegate? onToggleValueChanged;

    public bool getToggleValue(string type) => Session.vsession?.userInfo?.IN_GUILD == true;
    public void checkToggleValue() => onToggleValueChanged.Raise();

    public rk.UserInfo? getUserInfo()
        => Object.GetComponent<DataMapper>() is { class_name: "UserInfo" } mapper ? mapper.getData<rk.UserInfo>() : null;
}

/// <summary>Counts down to the hour at which guild attendance is reset.</summary>
public class GuildTimeController : Component
{
    [State] public TimerController? tc;

    protected override void OnEnabled()
    {
        tc = Object.GetComponent<TimerController>();
        var hour = MainDataProvider.getSettingProvider()?.getStringValue("GUILD_ATTENDANCE_REWARD_TIME", "") ?? "";
        if (!tc.Alive() || !int.TryParse(hour, System.Globalization.CultureInfo.InvariantCulture, out _))
            return;
        var now = TimerUtil.getServerDateTime();
        TimerUtil.GetDateRange(now, hour, hour, out var from, out var to);
        tc.startTimer((to - from).TotalSeconds, (now - from).TotalSeconds);
        tc.AddOnTimerEnd(ResetTime, isInstant: true);
    }

    public void ResetTime() => MainDataManager.getGuildDataManager()?.loadAttendanceInfo(() =>
    {
        if (tc.Alive() && tc is { Enabled: true, Object.ActiveInHierarchy: true })
            tc.startTimer();
    });
}
