namespace Larkfield;

/// <summary>Shows announcements over the field one at a time, for example about an achievement. Each waits until no
/// screen is open and the hero isn't fighting. Those with `longestWaitInFight` don't wait for the end of a long fight. This
/// must be the first component on its object, so that it can hide the object before the others start.</summary>
public class AnnouncementTurn : Component
{
    const float LookEvery = 0.25f;

    static readonly List<AnnouncementTurn> line = [];

    // Until this game time, an urgent announcement may still appear, so tutorials wait.
    static double newsComeUntil;

    /// <summary>Whether the announcement waits until no screen covers the field. If not, and the player returns to the field
    /// while it is visible, the news there waits for it.</summary>
    public bool waitsForField = true;

    /// <summary>Whether the announcement goes ahead of all that are still waiting, for example because the hero has
    /// reached a new level.</summary>
    public bool isUrgent;

    /// <summary>Whether the announcement is a quest's result. It also goes ahead, because the quest's reward waits until it is
    /// read.</summary>
    public bool isResult;

    /// <summary>The seconds after which the announcement no longer waits for the end of a fight, because one hunt may
    /// follow the other for hours. It then appears `higherInFight` UI units higher, so that it doesn't cover the
    /// fight.</summary>
    public float longestWaitInFight = float.PositiveInfinity;
    public float higherInFight = 66;

    /// <summary>By how many UI units the announcement moves down while the menu is unfolded, because it would cover the
    /// menu's captions.</summary>
    public float lowerBelowMenu;

    /// <summary>How many seconds the player needs to read the announcement. If it is interrupted earlier, it appears
    /// again.</summary>
    public float timeToRead = 1;

    /// <summary>Seconds after which the announcement is outdated and is dropped if it hasn't been shown yet.</summary>
    public float freshFor = float.PositiveInfinity;

    /// <summary>Asked regularly while the announcement waits. If it returns false, the announcement is outdated and is
    /// dropped.</summary>
    public Func<bool>? isStillSo;

    /// <summary>Called when the announcement disappears after the player had enough time to read it.</summary>
    public Action? onRead;

    /// <summary>Whether the player hasn't had time to read the announcement yet, and it doesn't grow old. Then it needn't end with
    /// a talk or a change of the field. Dungeons and matches begin without old news, which would cover their
    /// introduction.</summary>
    internal bool WaitsOn => !(Object.ActiveSelf && IsRead) && float.IsPositiveInfinity(freshFor)
        && MainDataManager.getQuestDataManager()?.IsInFreeStage == true;

    double madeAt, shownAt;
    bool isHigher, isBelowMenu;

    internal static bool IsFieldInView => IsFieldUncovered && !IsInTutorial;

    // A step's tutorial that has given way to a fight covers nothing. It returns after the news, so the news mustn't wait for it.
    static bool IsFieldUncovered => MainSceneItem.IsHome() && !PopupManager.IsFieldCovered && !NewQuestSceneManager.IsSceneShown
        && (!NewQuestSceneManager.InCutScene() || FieldCover.IsTutorialAside) && !PopupManager.IsActiveLoadingPopup()
        && !LoadingController.GetActiveLoadingController() && !UnitDataManager.IsRebirthDelayShown;

    static bool IsInTutorial => MainDataManager.userInfoMgr is { IS_TUTORIAL_PLAYING: true };

    /// <summary>Whether an urgent announcement is visible or about to appear. Quest steps and tutorials wait for it
    /// before they start.</summary>
    internal static bool IsTellingUrgentNews => Clock.GameTime < newsComeUntil
        || !IsHeroFighting && !IsHeroDead && line.Exists(turn => turn.Alive() && turn.isUrgent);

    /// <summary>Whether an announcement is currently visible over the field.</summary>
    internal static bool IsTelling => line.Exists(turn => turn.Alive() && turn.Object.ActiveInHierarchy);

    /// <summary>Whether a quest's result is still to be read. Not for longer than it is fresh.</summary>
    internal static bool IsResultUnread => line.Exists(turn => turn.Alive() && turn.isResult && !(turn.Object.ActiveSelf && turn.IsRead));

    /// <summary>Whether the visible announcement leaves the usual place of short messages free.</summary>
    internal static bool IsAboveMessages => line.Exists(turn => turn.Alive() && turn.Object.ActiveInHierarchy && turn.isHigher);

    /// <summary>Drops a delayed announcement as soon as `isStillSo` returns false, because it is then outdated. Does nothing
    /// to toasts that never wait.</summary>
    internal static void DropUnless(SceneObject? toast, Func<bool> isStillSo)
    {
        if (toast.OrNull()?.GetComponent<AnnouncementTurn>() is { } turn)
            turn.isStillSo = isStillSo;
    }

    internal static void ExpectUrgentNews(float inSeconds)
        => newsComeUntil = Math.Max(newsComeUntil, Clock.GameTime + inSeconds + LookEvery);

    [ResetAt(Moment.Title)]
    static void Forget() => newsComeUntil = 0;

    protected override void OnStarted()
    {
        madeAt = shownAt = Clock.GameTime;
        if (!waitsForField && !IsFieldInView)
            return;
        line.RemoveAll(other => !other.Alive());
        var next = isUrgent || isResult ? line.FindIndex(other => !other.Object.ActiveSelf) : -1;
        line.Insert(next < 0 ? line.Count : next, this);
        WaitUnlessItsTurn();
    }

    protected override void OnUpdate()
    {
        if (!line.Contains(this) && IsFieldInView)
            line.Insert(0, this);
        if (line.Contains(this))
            WaitUnlessItsTurn();
    }

    // A talk hides the layer of the announcements, and with it this component, which would then run no more updates. The time
    // would run out unseen.
    protected override void OnDisabled()
    {
        if (Object.ActiveSelf && MainDataManager.instance.Alive())
            VLUtil.Invoke2(MainDataManager.instance, () =>
            {
                if (this.Alive())
                    OnUpdate();
            }, 0, "");
    }

    void WaitUnlessItsTurn()
    {
        if (IsItsTurn || !MainDataManager.instance.Alive())
        {
            LeaveFightInView();
            LeaveMenuInView();
            return;
        }
        if (IsRead)
        {
            Object.Destroy();
            return;
        }
        Object.SetActive(false);
        GetComponent<ToastAlertMsg>().OrNull()?.cancelDestroy();
        GetComponent<VLDelayDestory>().OrNull()?.CancelCalls();
        LookLater();
    }

    protected override void OnDestroyed()
    {
        line.Remove(this);
        if (Object.ActiveSelf && IsRead)
            onRead?.Invoke();
    }

    // Scores take the place above the fight in some stages. The announcement then stays where it is.
    void LeaveFightInView()
    {
        if (isHigher || higherInFight == 0 || !IsHeroFighting || NewsLane.IsTaken)
            return;
        isHigher = true;
        Transform.LocalPosition += new System.Numerics.Vector3(0, higherInFight, 0);
    }

    void LeaveMenuInView()
    {
        if (isBelowMenu == UnfoldedMenu.IsInView)
            return;
        isBelowMenu = !isBelowMenu;
        Transform.LocalPosition -= new System.Numerics.Vector3(0, isBelowMenu ? lowerBelowMenu : -lowerBelowMenu, 0);
    }

    bool IsRead => Clock.GameTime - shownAt >= timeToRead;

    bool IsItsTurn
    {
        get
        {
            var next = line.FindIndex(static turn => turn.Alive() && turn.Object.ActiveSelf);
            if (next < 0)
                next = line.FindIndex(static turn => turn.Alive() && turn.CanBeTold);
            return next >= 0 && line[next] == this && CanBeTold;
        }
    }

    // A tutorial that has given way to a fight doesn't hold back the news, and returns after it.
    bool CanBeTold => IsFieldUncovered && (!IsInTutorial || FieldCover.IsTutorialAside) && !IsInMatch
        && !IsHeroDead && (!IsHeroFighting || Clock.GameTime - madeAt >= longestWaitInFight);

    // Whether the hero is fighting. Also true in automatic fights, until he has put his weapon away, because the next
    // one may begin. But while his quest waits until the player has read its story text, he attacks nobody.
    internal static bool IsHeroFighting => KBattleScript.IsInFight || KBattleScript.getSelectedUnitObject() is { isBattleMode: true }
        && MainDataManager.getQuestDataManager()?.GetNewQuestManager().OrNull()?.IsWaitingForReader != true;
    static bool IsHeroDead => KBattleScript.getSelectedUnitObject() is { isDead: true };

    // Whether the hero is in a match. Announcements must wait then, because they would cover the match's introduction.
    internal static bool IsInMatch => KBattleScript.CurrentStageType is "PVP" or "PVP2" or "GUILD_WAR";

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
