namespace Larkfield;

/// <summary>Shows announcements over the field one after the other: a new level, opened contents, a goal that is reached,
/// the end of a quest. Each waits hidden while another is shown or a screen is open, and its time begins when it is
/// shown. A screen that opens over it ends it, or has it wait again if nobody can have read it yet. It must be the first
/// component of its toast, so that the others don't start earlier.</summary>
public class AnnouncementTurn : Component
{
    const float LookEvery = 0.25f, TimeToRead = 1;

    static readonly List<AnnouncementTurn> line = [];

    /// <summary>Whether it waits while a screen is open. Otherwise it is shown there at once, whatever else waits.</summary>
    public bool waitsForField = true;

    double shownAt;

    internal static bool IsFieldInView => MainSceneItem.IsHome() && !PopupManager.IsFieldCovered
        && !NewQuestSceneManager.InCutScene() && !PopupManager.IsActiveLoadingPopup()
        && MainDataManager.userInfoMgr is not { IS_TUTORIAL_PLAYING: true };

    protected override void OnStarted()
    {
        if (!waitsForField && !IsFieldInView)
            return;
        line.RemoveAll(other => !other.Alive());
        line.Add(this);
        shownAt = Clock.GameTime;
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
        if (Clock.GameTime - shownAt >= TimeToRead)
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

    bool IsItsTurn => line[0] == this && IsFieldInView;

    void LookLater() => VLUtil.Invoke2(MainDataManager.instance!, Look, LookEvery, "");

    void Look()
    {
        if (!this.Alive())
            return;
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
