namespace Larkfield;

/// <summary>A slot that shows one talent in a tier of the talent tree.</summary>
public class HeroTalentSlotController : Component
{
    /// <summary>Shown while this is the selected talent.</summary>
    public SceneObject? selectedLayer;
    [State] public HeroTalentController2? ctrl;
    [State] public DataMapper? dm;

    /// <summary>Keeps the talent selected when the list of talents is rebuilt.</summary>
    protected override void OnEnabled()
    {
        ctrl = GetComponentAbove<HeroTalentController2>();
        dm = GetComponent<DataMapper>();
        if (Talent is { TALENT_IDX: > 0 } talent && talent.TALENT_IDX == ctrl.OrNull()?.GetSelected()?.TALENT_IDX)
            talentClicked();
    }

    rk.UnitTalent? Talent => dm.OrNull()?.getData<rk.UnitTalent>();

    public void talentClicked()
    {
        if (Talent is { } talent)
            ctrl.OrNull()?.SetTalentInfo(talent, this);
    }
}

/// <summary>The panel that describes the selected talent.</summary>
public class HeroTalentInfoController : Component
{
    [State] public HeroTalentController2? ctrl;
    [State] public DataMapper? dm;

    protected override void OnCreated()
    {
        ctrl = GetComponentAbove<HeroTalentController2>();
        dm = GetComponent<DataMapper>();
    }

    /// <summary>Chooses the talent that this panel describes.</summary>
    public void selectPoint()
    {
        if (dm.OrNull()?.getData<rk.UnitTalent>() is { } talent)
            ctrl.OrNull()?.SetTalent(talent);
    }
}

/// <summary>One tier of the talent tree. Data bindings fill its contents.</summary>
[UnusedHere]
public class HeroTalentGroupController : Component
{
    public SceneObject? TalentList;
    public string TalentSlot = "";
    [State] public rk.TalentCondition? talentCondition;
    [State] public rk.UnitInfo? unitInfo;

    public void SetTalent() { }
}

[UnusedHere]
public class HeroTalentPageController : Component
{
    public Label? pageNumLabel;
    public SceneObject? isSelectedObj;
}

/// <summary>Does nothing. Layouts can name it.</summary>
[UnusedHere]
public class HeroTalentController : Component;
