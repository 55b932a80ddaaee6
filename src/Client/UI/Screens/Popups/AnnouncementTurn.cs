namespace Larkfield;

/// <summary>Shows announcements over the field one after the other: a new level, opened contents, a goal that is reached,
/// the end of a quest. Each waits hidden while another is shown, a screen is open or the hero fights, and its time begins
/// when it is shown. A screen that opens over it or a fight that begins ends it, or has it wait again if nobody can have
/// read it yet. It must be the first component of its toast, so that the others don't start earlier.</summary>
public class AnnouncementTurn : Component
{
    const float LookEvery = 0.25f;

    static readonly List<AnnouncementTurn> line = [];

    // The game time until which urgent news may still be on their way into the line.
    static double newsComeUntil;

    /// <summary>Whether it waits while a screen is open. Otherwise it is shown there at once, whatever else waits.</summary>
    public bool waitsForField = true;

    /// <summary>Whether it comes before all others that wait, as a new level and what has opened.</summary>
    public bool isUrgent;

    /// <summary>Seconds on the screen after which it doesn't come again when something covers it.</summary>
    public float timeToRead = 1;

    /// <summary>Seconds after which it is no news any more, and goes unseen.</summary>
    public float freshFor = float.PositiveInfinity;

    /// <summary>Asked before it is shown after a wait: false once what it tells is no longer so.</summary>
    public Func<bool>? isStillSo;

    double madeAt, shownAt;

    internal static bool IsFieldInView => MainSceneItem.IsHome() && !PopupManager.IsFieldCovered
        && !NewQuestSceneManager.InCutScene() && !PopupManager.IsActiveLoadingPopup() && !LoadingController.GetActiveLoadingController()
        && !UnitDataManager.IsRebirthDelayShown && MainDataManager.userInfoMgr is not { IS_TUTORIAL_PLAYING: true };

    /// <summary>Whether the player is being told of something urgent. Lessons and screens that open by themselves wait for
    /// the end of that, or the news would come long after the event. In a fight the news itself waits, so nothing waits
    /// for it.</summary>
    internal static bool IsTellingUrgentNews => Clock.GameTime < newsComeUntil
        || !IsHeroFighting && line.Exists(turn => turn.Alive() && turn.isUrgent);

    /// <summary>Whether one is shown over the field now.</summary>
    internal static bool IsTelling => line.Exists(turn => turn.Alive() && turn.Object.ActiveInHierarchy);

    internal static void ExpectUrgentNews(float inSeconds)
        => newsComeUntil = Math.Max(newsComeUntil, Clock.GameTime + inSeconds + LookEvery);

    [ResetAt(Moment.Title)]
    static void Forget() => newsComeUntil = 0;

    protected override void OnStarted()
    {
        if (!waitsForField && !IsFieldInView)
            return;
        line.RemoveAll(other => !other.Alive());
        var next = isUrgent ? line.FindIndex(other => !other.Object.ActiveSelf) : -1;
        line.Insert(next < 0 ? line.Count : next, this);
        madeAt = shownAt = Clock.GameTime;
        WaitUnlessItsTurn();
    }

    protected override void OnUpdate()
    {
        if (line.Contains(this))
            WaitUnlessItsTurn();
    }

    void WaitUnlessItsTurn()
    {
        if (IsItsTurn || !MainDataManager.instance.Alive())
            return;
        if (Clock.GameTime - shownAt >= timeToRead)
        {
            Object.Destroy();
            return;
        }
        Object.SetActive(false);
        GetComponent<ToastAlertMsg>().OrNull()?.cancelDestroy();
        GetComponent<VLDelayDestory>().OrNull()?.CancelCalls();
        LookLater();
    }

    protected override void OnDestroyed() => line.Remove(this);

    bool IsItsTurn => line[0] == this && IsFieldInView && !IsInMatch && !IsHeroFighting;

    // Also when he fights by himself, until he has put his weapon away, and while he lies there and others fight on.
    static bool IsHeroFighting => KBattleScript.IsInFight
        || KBattleScript.getSelectedUnitObject() is { isDead: true } or { isBattleMode: true };

    // Whether a match between players runs. It has an introduction of its own in the same place, and leaves no second
    // to read.
    static bool IsInMatch => KBattleScript.CurrentStageType is "PVP" or "PVP2" or "GUILD_WAR";

    void LookLater() => VLUtil.Invoke2(MainDataManager.instance!, Look, LookEvery, "");

    void Look()
    {
        if (!this.Alive())
            return;
        if (Clock.GameTime - madeAt > freshFor || isStillSo?.Invoke() == false)
        {
            Object.Destroy();
            return;
        }
        if (!IsItsTurn)
        {
            LookLater();
            return;
        }
        Object.SetActive(true);
        shownAt = Clock.GameTime;
        GetComponent<ToastAlertMsg>().OrNull()?.BeginTime();
        GetComponent<VLDelayDestory>().OrNull()?.BeginTime();
    }
}
