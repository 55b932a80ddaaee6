namespace Larkfield;

/// <summary>The popup for a level-up. It lists what the hero gains: new skills and a talent point.</summary>
public class LevelupPopupController : Component
{
    public enum SLOTTYPE { TALENT, SKILL }

    /// <summary>Lists the skills and the talent point that the hero gains by this level-up.</summary>
    public UIGrid? grid;

    List<rk.HeroSkill> heroskill_list = [];
    rk.UnitInfo? unitinfo;

    /// <summary>Lists what the hero has gained with the new level: skills and talent points.</summary>
    protected override void OnStarted()
    {
        unitinfo = GetComponent<DataMapper>().OrNull()?.getData<rk.UnitInfo>();
        if (unitinfo == null || !grid.Alive())
            return;
        heroskill_list = MainDataManager.unitMgr?.getNewSkills2(unitinfo) ?? [];
        grid.Object.DestroyChildren();
        drawList();
    }

    protected override void OnDestroyed() => grid.OrNull()?.Object.DestroyChildren();

    /// <summary>Lists the new skills and talent points of the hero's new level.</summary>
    public void drawList()
    {
        if (unitinfo is not { } hero || !grid.Alive() || MainDataManager.unitMgr is not { } heroes)
            return;
        if (heroes.GetMaxTalentPoint(hero.LEVEL) != heroes.GetMaxTalentPoint(hero.LEVEL - 1))
            InstantiateSlot(SLOTTYPE.TALENT, null);
        foreach (var skill in heroskill_list)
            InstantiateSlot(SLOTTYPE.SKILL, skill);
        grid.Reposition();
        VLUtil.ResetPosition(grid);
    }

    public void InstantiateSlot(SLOTTYPE type, rk.HeroSkill? skill)
    {
        var template = type == SLOTTYPE.SKILL ? "LevelupRewardSlot_Skill" : "LevelupRewardSlot_Talent";
        if (PrefabMananger.SlotInstantiateToParentLocalZero(template, grid!.Transform) is not { } slot)
            return;
        var value = slot.Find("Value");
        if (type == SLOTTYPE.TALENT)
            value.OrNull()?.GetComponent<Label>().OrNull()?.text = "특성 포인트 + 1";
        else if (skill == null || slot.GetComponent<DataMapper>() is not { } mapper)
            Log.Error("instantiate slot datamapper do not exist");
        else
        {
            value.OrNull()?.GetComponent<PropertyMapper>().OrNull()?.format = "[{0}] 스킬 획득";
            mapper.setData(skill);
        }
        slot.SetActive(true);
    }
}
