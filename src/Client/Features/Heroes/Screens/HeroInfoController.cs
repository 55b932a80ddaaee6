namespace Larkfield;

/// <summary>An entry in a list of heroes. A click shows the hero in the surrounding `HeroChangeController`.</summary>
public class HeroInfoController : Component
{
    /// <summary>Highlights this entry while the screen shows its hero.</summary>
    public SceneObject? Mark;

    rk.UnitInfo? Hero => GetComponent<DataMapper>().OrNull()?.getData<rk.UnitInfo>();

    protected override void OnUpdate()
    {
        if (Mark.Alive())
            Mark.SetActive(Hero is { } hero && GetComponentAbove<HeroChangeController>().OrNull()?.unitInfo?.HERO_IDX == hero.HERO_IDX);
    }

    /// <summary>Makes this entry's hero the main hero, without confirmation.</summary>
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
        if (Hero is not { } hero || GetComponentAbove<HeroChangeController>() is not { } screen)
            return;
        screen.Chosen = hero;
        if (MainDataManager.unitMgr!.IsMainUnit(hero))
            _setTab(hero);
        else
            // Loads the hero's quests and items explicitly, because the server sends only those of the main hero on its
            // own.
            MainDataManager.questMgr!.loadOtherHeroQuest(hero.HERO_IDX, () => MainDataManager.itemMgr!.loadItemByHero(hero.HERO_IDX,
                items =>
                {
                    if (screen.Chosen == hero)   // Otherwise, the player has chosen another one meanwhile.
                        _setUnitWithItems(hero, items);
                }));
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
