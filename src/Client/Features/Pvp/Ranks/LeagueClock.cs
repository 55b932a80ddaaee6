namespace Larkfield;

/// <summary>Loads the player's rank in one type of PvP, `rank_type`, each time its object is shown.</summary>
public class RankLoadController : Component
{
    public enum Action_type { PVP_loading, PVP_select }

    public string rank_type = "";
    public Action_type ActionType;
    [State] public DataMapper? dm;

    protected override void OnEnabled()
    {
        if (ActionType is not (Action_type.PVP_loading or Action_type.PVP_select))
            return;
        Load(rank_type);
        if (ActionType != Action_type.PVP_select)
            return;
        dm = Object.GetComponent<DataMapper>();
        if (!dm.Alive())
            Log.Error("DataMapper is Null");
        else if (dm.getData<rk.Pvp>() == null && MainDataProvider.getPvpProvider()?.getInfoByType(rank_type) is { } mode)
            dm.setDataObject(mode);
    }

    internal static void Load(string rank_type)
    {
        if (rank_type is "ARENA" or "FIELD")
            MainDataManager.getPvpDataManager()?.GetUserPvPRankInfo(rank_type, null);
        else if (rank_type == "GUILD_WAR")
            MainDataManager.getGuildDataManager()?.GetGuildWarInfo(null);
    }

    public void onPvpSelectSlotClick()
    {
        if (ActionType != Action_type.PVP_select)
            Log.Error("Can't select pvp");
        else if (Object.GetComponentAbove<VLTabManager>() is not { } tabs)
            Log.Error("No VLTabManager");
        else if (dm.OrNull()?.getData<rk.Pvp>() is { PVP_TYPE: { } tab })
            tabs.setTab2(tab);
    }
}

/// <summary>Shows the time until a league ends or the next one begins. Start it only after the player's rank has
/// loaded, because the server sends the league's times together with the rank.</summary>
public class RankTimeController : Component
{
    [State] public TimerController? tc;
    public string rank_type = "";
    public Label? league_state;

    /// <summary>`league_end_dp` is shown when the league has ended, the other two while it is running.</summary>
    public SceneObject? league_end_dp, league_time, matchingTimeLayer;

    /// <summary>Shows the hours during which guild wars are matched.</summary>
    public Label? matchingTimeLabel;
    public bool isSelectSlot;
    [State] public bool league_end;
    bool waitsForEnd;

    public void StartRankTimer()
    {
        tc = Object.GetComponent<TimerController>();
        if (!tc.Alive())
            return;
        double seconds = 0;
        if (rank_type is "ARENA" or "FIELD" && MainDataManager.getPvpDataManager() is { } pvp)
            (seconds, league_end) = (pvp.getRankTime(rank_type), pvp.checkLeagueEnd(rank_type));
        else if (rank_type == "GUILD_WAR" && MainDataManager.getGuildDataManager() is { } guild)
            (seconds, league_end) = (guild.getRankTime(rank_type), guild.checkLeagueEnd(rank_type));
        tc.startTimer(seconds);
        if (league_state.Alive())
            league_state.text = L.T((league_end, isSelectSlot) switch
            {
                (false, false) => "리그 종료까지 남은 시간",
                (false, true) => "리그 진행 중",
                (true, false) => "다음 리그 시작까지 남은 시간",
                (true, true) => "리그 정산 중",
            });
        if (!waitsForEnd)   // registers the handler only once, even if the timer is restarted
            tc.AddOnTimerEnd(OnEnd, true);
        waitsForEnd = true;
        if (isSelectSlot)
            ShowState();
        if (matchingTimeLabel.Alive() && rank_type == "GUILD_WAR")
        {
            TimerUtil.GetPeriodByKey("GUILD_WAR", out var start, out var end);
            matchingTimeLabel.text = rk.Texts.Fill("{0:HH:mm}~{1:HH:mm}", start, end);
        }
    }

    void ShowState()
    {
        Show(league_end_dp, league_end);
        Show(league_time, !league_end);
        Show(matchingTimeLayer, !league_end);

        static void Show(SceneObject? target, bool isShown)
        {
            if (target.Alive())
                target.SetActive(isShown);
        }
    }

    void OnEnd()
    {
        waitsForEnd = false;
        if (league_end)
            ResetTime();
        else
            LeagueEndTime();
    }

    public void LeagueEndTime() => Tell("리그 종료", "매칭이 불가능합니다.");
    public void ResetTime() => Tell("리그 시작", "랭킹 정보를 초기화 합니다.");

    // Shows a message, unless this object is hidden: hiding it ends the countdown early.
    void Tell(string title, string text)
    {
        if (this.Alive() && Object.ActiveInHierarchy)
            PopupManager.TellThen(L.T(title), L.T(text), loadNewRankData);
    }

    public void loadNewRankData() => RankLoadController.Load(rank_type);
}
