namespace Larkfield;

// The NPC that the player has selected. The parts of the NPC screens read it when they appear.

static class SelectedNpc
{
    public static rk.Npc? Row => MainDataProvider.getNpcProvider()?.SELECTED_NPC;

    /// <summary>The main hero's affinity with the selected NPC, or null until it is loaded.</summary>
    public static rk.UserNpc? Affinity => Row == null ? null : MainDataManager.userInfoMgr?.GetSelectedUserNpc();
}

/// <summary>Shows the selected NPC and fills the screen's search filters.</summary>
public class NpcController : Component
{
    public InputField? searchInput;
    public PopupList? searchGradeList, searchHeroList, searchNPCRank;

    /// <summary>Maps each position in the drop-down list `searchHeroList` to a HERO_IDX. 0 means all heroes.</summary>
    [State] public Dictionary<int, int>? heroSearchKeyDic;

    protected override void OnEnabled()
    {
        Refresh();
        if (searchHeroList.Alive() && heroSearchKeyDic == null)
            ListHeroes(searchHeroList);
    }

    /// <summary>Shows the data of the selected NPC. The layout calls this again when the quest list changes.</summary>
    public void Refresh()
    {
        if (SelectedNpc.Row is { } npc)
            Object.Bind(npc);
    }

    void ListHeroes(PopupList filter)
    {
        filter.items = [.. filter.items.Take(1)];
        heroSearchKeyDic = new() { [0] = 0 };
        foreach (var hero in MainDataProvider.getHeroProvider()?.list ?? [])
        {
            filter.AddItem(hero.HERO_NAME_S ?? "");
            heroSearchKeyDic[heroSearchKeyDic.Count] = hero.HERO_IDX;
        }
    }

    protected override void OnDisabled()
    {
        if (!searchNPCRank.Alive())
            return;
        searchNPCRank.Choose(0, notify: false);
        MainDataManager.areaNpcMgr?.setNPCRankKey(0);
    }
}

/// <summary>A list whose query takes the selected NPC as a parameter.</summary>
[UnusedHere]
public class NpcListController : ListController
{
    public override List<object?> getListParam() => SelectedNpc.Row is { } npc ? [npc.NPC_IDX, true] : [];

    public void setSearchNPCRankKey(PopupList list)
    {
        MainDataManager.areaNpcMgr?.setNPCRankKey(list.selection);
        doRedraw();
    }

    // Layouts may call these three methods, but this list can't be filtered by text, grade or hero.
    public void setSearchKey(string text) { }
    public void setSearchGradeKey(PopupList list) { }
    public void setSearchHeroKey(PopupList list) { }
}

/// <summary>Tells the screen's `VLTabManager` which tab to open first for the selected NPC, for example the one for the
/// guild tree.</summary>
public class NpcMenuController : Component
{
    public string GetNpcSkill() => SelectedNpc.Row?.SKILL_CLASS is { } skill
        && (skill is "GUILD_TREE_GROWTH" or "GUILD_TREE_CARE2" || skill.ToUpperInvariant() == "CLASH_ROYAL") ? skill : "";
}

/// <summary>Loads and shows the main hero's affinity with the selected NPC.</summary>
public class UserNpcInfoController : Component
{
    public Slider? UpdateSlider;

    /// <summary>Raised when the screen shows the hero's affinity with the selected NPC.</summary>
    public EventList onShown = new();

    protected override void OnEnabled()
    {
        if (SelectedNpc.Row is { } npc)
            MainDataManager.userInfoMgr?.LoadUserNPC(npc.NPC_IDX, setUserNpc);
    }

    public void setUserNpc()
    {
        if (!this.Alive() || SelectedNpc.Affinity is not { } affinity)
            return;
        Object.Bind(affinity);
        UpdateSlider.OrNull()?.Set(affinity.SLIDER_EXP, notify: true);
        onShown.Run();
    }
}

/// <summary>Shows the model of the selected NPC on the screen about this NPC. Always uses the NPC's own model, even if
/// a quest changes it in the field.</summary>
public class NPCUnitController : Component
{
    // Models with a name plate above `HighestPlate` are scaled down until it is at `FittingPlate`, so that they fit the
    // screen. In metres.
    const float HighestPlate = 2.4f, FittingPlate = 1.95f;

    public SceneObject? npcUnitRoot;

    NPCUnitObject? unit;

    protected override void OnEnabled()
    {
        if (!npcUnitRoot.Alive())
            return;
        npcUnitRoot.DestroyChildren();
        if (SelectedNpc.Row is not { } npc
            || MainDataProvider.getNpcConditionProvider()?.GetNpcCondByNpc(npc.NPC_IDX) is not { } row)
            return;
        unit = NPCUnitObject.CreateNPCUnit(row.NPC_IDX, row.JOB_IDX, npcUnitRoot.Transform, npc: npc, forScreen: true);
        VLUtil.ChangeLayers(npcUnitRoot, MotiveConst.LAYER_UI_UNIT);
        var plate = unit?.mgo.FindPivot("Pivot_Top").OrNull()?.LocalPosition.Y ?? 0;
        npcUnitRoot.Transform.LocalScale = new(plate > HighestPlate ? FittingPlate / plate : 1);
    }

    protected override void OnDisabled()
    {
        unit?.setEnd();
        unit = null;
    }
}
