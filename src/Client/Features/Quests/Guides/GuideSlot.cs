namespace Larkfield;

/// <summary>A line below the quests in the field that points at something to do. Its object stays active; it shows and
/// hides what it consists of, and lets the list close the gap.</summary>
public abstract class GuideSlot : Component
{
    /// <summary>Holds everything visible of the line.</summary>
    public SceneObject? SlotLayer;

    /// <summary>The list that contains this line.</summary>
    protected NewQuestManager? List => Object.Parent.OrNull()?.GetComponent<NewQuestManager>();

    protected static rk.UnitInfo? MainHero
    {
        get
        {
            if (MainDataManager.getUnitDataManager()?.getMainUnit() is { UNIT_SEQ: not 0 } hero)
                return hero;
            Log.Error("CRASHED : main_unit is null");
            return null;
        }
    }

    protected static bool IsTutorialStage => MainDataManager.getAreaNpcDataManager()?.IsTutoStage() == true;

    internal static bool IsOpen(string system)
        => MainDataProvider.getDisplayConditionProvider()?.getInfo(system, 0) is not { IS_OPEN: false };

    public bool IsShown => SlotLayer.Alive() && SlotLayer.ActiveSelf;

    protected void Show(bool isShown) => SlotLayer.OrNull()?.SetActive(isShown);

    protected void CloseGap() => List.OrNull()?.TableReposition();

    protected void ShowAndCloseGap(bool isShown)
    {
        var wasShown = IsShown;
        Show(isShown);
        if (IsShown != wasShown)
            CloseGap();
    }

    protected static void OpenScreen(string scene, string tabGroup = "", string tab = "")
    {
        if (tabGroup != "")
            VLTabManager.setTabMenu(tabGroup, tab);
        MainSceneItem.LoadScenes(scene, true, null, true);
    }
}
