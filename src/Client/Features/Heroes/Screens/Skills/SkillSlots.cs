namespace Larkfield;

/// <summary>A skill slot on the skill screen. A tap selects the skill and makes the model perform it.</summary>
public class SkillSlotController : Component
{
    /// <summary>Shown while this is the selected skill.</summary>
    public SceneObject? selectedLayer;
    [State] public HeroSkillController? hsc;
    [State] public DataMapper? dm;

    protected override void OnEnabled()
    {
        hsc = hsc.OrNull() ?? GetComponentAbove<HeroSkillController>();
        dm = dm.OrNull() ?? GetComponent<DataMapper>();
    }

    public virtual void clicked()
    {
        if (hsc.Alive() && dm.OrNull()?.getData<rk.HeroSkill>() is { } skill)
            hsc.setSkillInfo(skill, true, this);
    }
}

[UnusedHere]
public class SkillSlotActiveController : SkillSlotController
{
    public Sprite? markSprite;

    protected override void OnEnabled() => Log.Info("SkillSlotActiveController");
    public override void clicked() => Log.Info("SkillSlotActiveController");
}

[UnusedHere]
public class HeroSkillListController : ListController
{
    public override List<object?> getListParam() => [];
}

/// <summary>Lists the skills of the hero shown by `prevDataMapper`.</summary>
[UnusedHere]
public class HeroActiveSkillListController : ListController
{
    public override List<object?> getListParam()
        => prevDataMapper.OrNull()?.getData<rk.UnitInfo>() is { } hero ? [hero.HERO_IDX] : [];
}
