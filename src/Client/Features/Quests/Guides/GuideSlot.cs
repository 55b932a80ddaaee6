namespace Larkfield;

/// <summary>A line below the quest list in the field that suggests something to do. Its object always stays active;
/// only `SlotLayer` is shown or hidden, and the list closes the gap.</summary>
public abstract class GuideSlot : Component
{
    /// <summary>Contains everything that this line below the quest list shows. It is hidden while the line has nothing
    /// to suggest to the player.</summary>
    public SceneObject? SlotLayer;

    /// <summary>The quest list to which this line belongs.</summary>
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
