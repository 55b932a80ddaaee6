using System.Collections;

namespace Larkfield;

/// <summary>A page of the mode selector: lists the modes of one tab and shows the selected one. The selection is shared
/// by all pages. Other screens can set it before they open the selector.</summary>
public partial class ModeSlotController : SecondsComponent, IToggleChecker
{
    public event EventManager.VoidDelegate? onToggleValueChanged;

    /// <summary>The details panel, which can be expanded and collapsed.</summary>
    public SceneObject? InfoLayer;

    /// <summary>Shows how long the player has been waiting for this mode.</summary>
    public Label? matching_lb;

    /// <summary>Whether this panel always shows the same dungeon or raid, instead of a list to choose from.</summary>
    public bool IsRaidMain;

    /// <summary>The X position to which the list scrolls the selected slot, and the seconds between two steps of this
    /// movement.</summary>
    public float padding_x = 150, update_gap = 0.01f;
    public int speed = 20;

    /// <summary>The type of the dungeons or raids on this page, for example "DUNGEON_NORMAL".</summary>
    public string RaidType = "";

    [State] public DataMapper? dm;
    [State] public UIGrid? ModeListGrid;
    bool matched;
    rk.Mode? mode, default_mode;

    static rk.Mode? SELECT_MODE;

    public static void setSelectMode(rk.Mode? mode) => SELECT_MODE = mode;
    public static rk.Mode? getSelectMode() => SELECT_MODE;
    public static bool getExistSelectMode() => SELECT_MODE != null;

    [ResetAt(Moment.Title)]
    static void Forget() => SELECT_MODE = null;

    static MatchDataManager? Matches => MainDataManager.getMatchDataManager();

    protected override void OnCreated()
    {
        if (!IsRaidMain)
            ModeListGrid = Object.GetComponentBelow<UIGrid>(includeInactive: true);
        default_mode = MainDataManager.getRaidDataManager()?.getModeSelectList().FindLast(one => one.KEY == RaidType);
    }

    protected override void OnEnabled()
    {
        dm = Object.GetComponent<DataMapper>();
        if (!dm.Alive() || RaidType == "")
            return;
        InfoLayer.OrNull()?.SetActive(false);
        if (ModeListGrid.Alive() && SELECT_MODE?.KEY != RaidType)
            SELECT_MODE = null;   // The mode was selected in another tab, so forget it.
        if ((IsRaidMain ? null : SELECT_MODE) is { } chosen)
        {
            Show(chosen);
        }
        else if (default_mode != null)
        {
            Show(default_mode);
            MarkInList(default_mode);
            if (ModeListGrid.Alive())
                SELECT_MODE = default_mode;
        }
    }

    void Show(rk.Mode shown)
    {
        dm!.setData(shown);
        matched = shown.IS_MATCHING;
        checkToggleValue();
        checkFullPartyAchiv(shown);
    }

    protected override void OnSecond() => setWaitingLabel();

    public void setWaitingLabel()
    {
        if (Current is not { MODE_TYPE.Length: > 0 } shown)
            return;
        if (shown.IS_MATCHING != matched)
            Show(shown);
        else if (matched && matching_lb.Alive())
            matching_lb.text = shown.MATCHING_TIME_DP;
    }

    // The game mode that this page of the mode selector shows.
    rk.Mode? Current => mode = dm.OrNull()?.getData<rk.Mode>() ?? mode;

    // --- Toggle state: whether the player is waiting for this mode

    public bool getToggleValue(string type) => Current?.IS_MATCHING == true;
    public void checkToggleValue() => onToggleValueChanged.Raise();

    // --- Selecting the dungeon or raid that this page shows

    public void changeSelectedMode(rk.Mode chosen)
    {
        SELECT_MODE = chosen;
        if (dm.Alive())
            Show(chosen);
        MarkInList(chosen);
    }

    void MarkInList(rk.Mode chosen)
    {
        if (!ModeListGrid.Alive())
            return;
        foreach (var child in ModeListGrid.Object.Children)
            if (child.GetComponent<ModeListSlotController>() is { } slot && slot.Mode is { } listed)
                slot.SetSelectFrame(listed.MODE_IDX > 0 && listed.MODE_IDX == chosen.MODE_IDX);
    }

    /// <summary>Handles a click on a slot that serves as a tab button: opens the tab of the slot's mode.</summary>
    public void onModeSelectSlotClick()
    {
        if (SELECT_MODE != null && SELECT_MODE.KEY != RaidType)
            SELECT_MODE = null;
        if (GetComponentAbove<VLTabManager>() is { } tabs && Current is { } shown)
            tabs.setTab2(shown.KEY);
        else
            Log.Error("No tab manager or mode");
    }

    // --- Opening and closing the slot's details, and scrolling to it

    public void SelectMode()
    {
        if (!InfoLayer.Alive() || !Object.Parent.Alive())
            return;
        var isOpen = InfoLayer.ActiveSelf;
        foreach (var sibling in Object.Parent.Children)
            sibling.GetComponent<ModeSlotController>().OrNull()?.InfoLayer.OrNull()?.SetActive(false);
        InfoLayer.SetActive(!isOpen);
        Object.Parent.Send("Reposition2");
        if (View is { } view)
        {
            var to = padding_x - Object.Transform.LocalPosition.X;
            scroll_to(to, view.Transform.LocalPosition.X < to);
        }
    }

    ScrollView? View => Object.Parent.OrNull()?.Parent.OrNull()?.GetComponent<ScrollView>().OrNull();

    public void scroll_to(float to_x, bool direction_right)
    {
        if (View is { } view)
            StartRoutine(Scroll(view, to_x, direction_right ? speed : -speed));
    }

    IEnumerator Scroll(ScrollView view, float to, int step)
    {
        while (step > 0 ? (int)X() < (int)to : (int)to < (int)X())
        {
            view.MoveRelative(new(step, 0, 0));
            yield return new WaitSeconds(update_gap);
        }
        view.MoveRelative(new(to - X(), 0, 0));

        float X() => view.Transform.LocalPosition.X;
    }
}
