namespace Larkfield;

// Announces kills in PvP battles. Team battles also have a voice announcer.
public partial class PvpDataManager
{
    const string Voice = "Sound_Voice_FieldOfHonor_AOS_V1_", AnyOf = ".Voice_Random";
    const string OneKill = Voice + "1Kill" + AnyOf, TwoKills = Voice + "2Kill" + AnyOf, ThreeKills = Voice + "3Kill" + AnyOf;

    // Seconds that an announcement is shown, normally and when others are waiting, and the pause between two.
    const float ToastTime = 3, ShortToastTime = 0.7f, BetweenToasts = 1;

    readonly List<rk.KillInfo> killHistory = [];
    int kill, death;
    SceneObject? killToast;

    // Queued announcements. If there are too many, the oldest are dropped.
    readonly Queue<(rk.KillInfo Kill, string Text, string? Cue)> waitingKills = [];
    const int MostWaiting = 3;

    // How many heroes of each camp have been killed. The announcer's voice line depends on it.
    Dictionary<uint, int> soundConditionInfo = [];

    // The number of remaining towers by camp.
    readonly Dictionary<uint, int> towers = [];

    public event EventManager.VoidDelegate? onKillUpdate;

    public int MY_KILL => kill;
    public int MY_DEATH => death;

    static string? StageType => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE?.STAGE_TYPE;
    static bool HasVoice => StageType is "PVP2" or "GUILD_WAR";
    static uint OwnCamp => KBattleScript.s_instance.OrNull()?.campIndex ?? 0;

    void ForgetKills()
    {
        killHistory.Clear();
        waitingKills.Clear();
        kill = death = 0;
        soundConditionInfo = [];
        towers.Clear();
        isDecided = false;
    }

    /// <summary>Continues to count after the program was restarted during a match. `points` contains the player's kills and
    /// deaths, such as "3,1".</summary>
    internal void RecallKills(string? points)
    {
        ForgetKills();
        if (points?.Split(',') is [var first, var second] && int.TryParse(first, out var kills)
            && int.TryParse(second, out var deaths))
            (kill, death) = (kills, deaths);
        onKillUpdate.Raise();
    }

    public void AddKill(rk.KillInfo killInfo)
    {
        killHistory.Add(killInfo);
        if (killInfo.KillerSeq == Server.userInfo?.USER_SEQ)
            kill++;
        onKillUpdate.Raise();
        ShowKillToast(killInfo);
    }

    /// <summary>Counts a death of the player's hero, and updates the display of kills and deaths.</summary>
    public void UpdateDeath()
    {
        death++;
        onKillUpdate.Raise();
    }

    /// <summary>Returns a list with only the latest kill of a player in this battle, or null before the first
    /// one.</summary>
    public List<rk.KillInfo>? GetKillHistory() => killHistory is [.., var last] ? [last] : null;

    /// <summary>Resets the kill statistics when the player enters the open battlefield of the two realms.</summary>
    public void BeginRvr()
    {
        killHistory.Clear();
        kill = death = 0;
        MainDataManager.getAreaNpcDataManager()?.Fire("onCurrentStageChanged");
    }

    // --- Announcing kills

    public void ShowKillToast(rk.KillInfo killInfo)
    {
        var isOwnLoss = killInfo.VictimCamp == OwnCamp;
        var deaths = HasVoice ? CountDeath((uint)killInfo.VictimCamp) : 0;
        var (text, cue) = Announce(killInfo, isOwnLoss, killInfo.VictimSeq == Server.userInfo?.USER_SEQ);
        if (deaths == 2 && killInfo.KillerCamp == OwnCamp)
            cue = TwoKills;
        text = L.T(text)!;
        if (!killToast.Alive() && waitingKills.Count == 0 || MainDataManager.instance.OrNull() is not { } hub)
        {
            _showKillToast(killInfo, text, cue);
            return;
        }
        if (killToast.Alive() && killToast.GetComponent<ToastAlertMsg>() is { } before)
            before.InvokeImmediately();
        killToast = null;
        waitingKills.Enqueue((killInfo, text, cue));
        if (waitingKills.Count == 1)
            VLUtil.Invoke2(hub, ShowNextKill, BetweenToasts, "");
        else if (waitingKills.Count > MostWaiting)
            waitingKills.Dequeue();
    }

    /// <summary>Removes all kill announcements, so that they don't cover the end of the match.</summary>
    internal void EndKillNews()
    {
        waitingKills.Clear();
        if (killToast.Alive())
            killToast.Destroy();
        killToast = null;
    }

    void ShowNextKill()
    {
        if (!waitingKills.TryDequeue(out var next))
            return;
        _showKillToast(next.Kill, next.Text, next.Cue);
        if (waitingKills.Count > 0 && MainDataManager.instance.OrNull() is { } hub)
            VLUtil.Invoke2(hub, ShowNextKill, BetweenToasts, "");
    }

    int CountDeath(uint camp) => soundConditionInfo[camp] = soundConditionInfo.GetValueOrDefault(camp) + 1;

    // Returns the text of a kill announcement and the voice line, which is null if there is none.
    static (string Text, string? Cue) Announce(rk.KillInfo kill, bool isOwnLoss, bool isMe)
    {
        var (text, cue) = kill.Shutdown ? ("제압되었습니다.", null)
            : isOwnLoss ? (isMe ? "적에게 당했습니다." : "아군이 당했습니다.", null)
            : ("적을 처치했습니다.", OneKill);
        return kill switch
        {
            { MultiKill: 2 } => isOwnLoss ? ("적, 더블 킬!", cue) : ("더블 킬!", TwoKills),
            { MultiKill: 3 } => isOwnLoss ? ("적, 트리플 킬!", cue) : ("트리플 킬!", ThreeKills),
            { MultiKill: 4 } => (isOwnLoss ? "적, 쿼드라 킬!" : "쿼드라 킬!", cue),
            { MultiKill: 5 } => (isOwnLoss ? "적, 펜타 킬!" : "펜타 킬!", cue),
            { MultiKill: > 5 } => (text, cue),
            { ChainKill: 3 } => (isOwnLoss ? "적이 학살 중입니다!" : "학살 중입니다!", cue),
            { ChainKill: 4 } => (isOwnLoss ? "적이 미쳐 날뛰고 있습니다!" : "미쳐 날뛰고 있습니다!", cue),
            { ChainKill: 5 } => (isOwnLoss ? "적을 도저히 막을 수 없습니다!" : "도저히 막을 수 없습니다!", cue),
            { ChainKill: 6 } => (isOwnLoss ? "적이 전장을 지배하고 있습니다!" : "전장의 지배자!", cue),
            { ChainKill: 7 } => (isOwnLoss ? "적은 전장의 화신입니다!" : "전장의 화신!", cue),
            { ChainKill: > 7 } => (isOwnLoss ? "적은 전설적입니다!" : "전설의 출현!", cue),
            _ => (text, cue),
        };
    }

    public void _showKillToast(rk.KillInfo killInfo, string? msg, string? soundName)
    {
        killToast = PopupManager.ToastAlert(msg, "KillBroadcastToast", waitingKills.Count > 0 ? ShortToastTime : ToastTime);
        if (killToast.OrNull()?.GetComponent<PopupDataMapperDelegate>().OrNull()?.dataMapper.OrNull() is { } mapper)
            mapper.setData(killInfo);
        if (soundName != null && HasVoice)
            SoundGroups.Play(soundName);
    }

    /// <summary>Counts a tower when it becomes visible. Plays a voice line when it is destroyed, with a special one for
    /// the last tower of a camp.</summary>
    public void PVP2TowerSetting(ZUnitObject z)
    {
        if (!z.MOB_INFO.IS_NAMED)
            return;
        var (camp, stands) = (z.x.CampIndex, true);
        towers[camp] = towers.GetValueOrDefault(camp) + 1;
        z.OnDeadEvent += OnDead;
        z.onEnd(() =>
        {
            z.OnDeadEvent -= OnDead;
            if (stands && towers.ContainsKey(camp))
                // The tower still stands and has only left the view. It is counted again when it reappears.
                towers[camp]--;
        });

        void OnDead(bool isAlive)
        {
            if (isAlive || !towers.TryGetValue(camp, out var standing))
                return;
            stands = false;
            towers[camp] = --standing;
            SoundGroups.Play(Voice + (camp == OwnCamp, standing > 0) switch
            {
                (true, true) => "OurTowerDestroy" + AnyOf,
                (true, false) => "OurTowerDestroy_Last" + AnyOf,
                (false, true) => "EnemyTowerDestroy" + AnyOf,
                (false, false) => "EnemyTowerDestroy_Last.Voice_01",
            });
        }
    }
}
