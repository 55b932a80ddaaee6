namespace Larkfield;

/// <summary>A hero in a list: touched, it is shown by the HeroChangeController around the list.</summary>
public class HeroInfoController : Component
{
    /// <summary>Marks the hero that the screen shows.</summary>
    public SceneObject? Mark;

    rk.UnitInfo? Hero => GetComponent<DataMapper>().OrNull()?.getData<rk.UnitInfo>();

    protected override void OnUpdate()
    {
        if (Mark.Alive())
            Mark.SetActive(Hero is { } hero && GetComponentAbove<HeroChangeController>().OrNull()?.unitInfo?.HERO_IDX == hero.HERO_IDX);
    }

    /// <summary>Makes the hero of this slot the main hero at once.</summary>
    public void heroLeaderClicked()
    {
        if (GetComponentAbove<ListController>() is not { } list || list.GetType() != typeof(HeroListController) || Hero is not { } hero)
            return;
        if (hero.UNIT_SEQ > 0)
            MainDataManager.unitMgr!.setLeaderUnit(hero, false, false);
        else
            Log.Error("No Use API !!! CHECK!!");
    }

    public void heroClicked() => Log.Error("안쓴다.");

    public void setTab()
    {
        if (Hero is not { } hero)
            return;
        if (MainDataManager.unitMgr!.IsMainUnit(hero))
            _setTab(hero);
        else
            // Must be asked for, because the server sends only the main hero's quests and items by itself.
            MainDataManager.questMgr!.loadOtherHeroQuest(hero.HERO_IDX, () => MainDataManager.itemMgr!.loadItemByHero(hero.HERO_IDX,
                items => _setUnitWithItems(hero, items)));
    }

    public void _setTab(rk.UnitInfo _unit) => GetComponentAbove<HeroChangeController>().OrNull()?.SetUnit(_unit);

    public void _setUnitWithItems(rk.UnitInfo _unit, List<rk.UserItem> items)
    {
        if (!this.Alive() || GetComponentAbove<HeroChangeController>() is not { } screen)
            return;
        MainDataProvider.getItemProvider()?.setItem(items);
        var worn = items.FindAll(item => !item.IS_SKIN && item.INVEN_TYPE == $"INV_{_unit.HERO_IDX}");
        screen.SetUnitWithItems(_unit, ItemDataManager.WithDefaults(_unit.HERO_IDX, worn), items.FindAll(item => item.IS_SKIN));
    }
}
