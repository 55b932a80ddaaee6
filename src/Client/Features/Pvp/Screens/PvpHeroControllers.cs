namespace Larkfield;

/// <summary>Shows the stats that a hero gains at a PvP level, with buttons for the previous and next level.</summary>
public class PvpLevelStatController : Component
{
    const string LevelType = "PVP_LEVEL";

    public GridMapper? _gridMapper;
    public Label? OtherStatsLabel;
    public SceneObject? LeftArrowBtn, RightArrowBtn;

    List<rk.LevelSt> list = [];
    int focusPvPMaxLv, pvpMaxLv;

    protected override void OnEnabled()
    {
        list = [];
        var hero = MainDataManager.getUnitDataManager()?.MAIN_UNIT;
        focusPvPMaxLv = Math.Max(2, hero?.PVP_LV ?? 0);   // show at least level 2, because level 1 adds no stats
        pvpMaxLv = hero?.PVP_MAX_LEVEL ?? 0;
        Draw();
    }

    void Draw()
    {
        list = LinesOf(focusPvPMaxLv);
        if (list.Count == 0)
            list = LinesOf(focusPvPMaxLv = 1);
        _gridMapper.OrNull()?.setData(list, false);
        if (OtherStatsLabel.Alive())
            OtherStatsLabel.text = "PvP Lv. " + focusPvPMaxLv;
        LeftArrowBtn.OrNull()?.SetActive(focusPvPMaxLv > 1);
        RightArrowBtn.OrNull()?.SetActive(focusPvPMaxLv < pvpMaxLv);
    }

    static List<rk.LevelSt> LinesOf(int level)
        => MainDataProvider.getLevelStatProvider()?.getLevelStatList(LevelType, "", level) ?? [];

    public void ShowBeforeStat()
    {
        if (focusPvPMaxLv <= 1)
            return;
        focusPvPMaxLv--;
        Draw();
    }

    public void ShowNextStat()
    {
        if (focusPvPMaxLv >= pvpMaxLv)
            return;
        focusPvPMaxLv++;
        Draw();
    }
}

/// <summary>Lets the player switch between the main hero's talent pages. The `TabKey` of each tab is the number of its
/// page.</summary>
public class PvpTalentChangeController : Component
{
    VLTabManager? tabManager;
    rk.UnitInfo? unitInfo;
    int page;

    protected override void OnCreated() => tabManager = Object.GetComponent<VLTabManager>();

    protected override void OnEnabled()
    {
        unitInfo = MainDataManager.getUnitDataManager()?.MAIN_UNIT;
        if (unitInfo == null)
            return;
        page = unitInfo.TALENT_PAGE;
        tabManager.OrNull()?.setTab2($"{page}");
    }

    public void SetPage(string p)
    {
        if (unitInfo != null && int.TryParse(p, out page) && page != unitInfo.TALENT_PAGE)
            MainDataManager.getUnitDataManager()?.setUnitTalentPage(unitInfo.UNIT_SEQ, page, null);
    }
}
