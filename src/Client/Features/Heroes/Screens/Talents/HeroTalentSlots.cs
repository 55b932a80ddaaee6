namespace Larkfield;

/// <summary>One talent of a tier.</summary>
public class HeroTalentSlotController : Component
{
    /// <summary>Shown while this is the selected talent.</summary>
    public SceneObject? selectedLayer;
    [State] public HeroTalentController2? ctrl;
    [State] public DataMapper? dm;

    /// <summary>Marks the slot if its talent is the selected one: the list is drawn anew after each change.</summary>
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

/// <summary>The panel of the selected talent.</summary>
public class HeroTalentInfoController : Component
{
    [State] public HeroTalentController2? ctrl;
    [State] public DataMapper? dm;

    protected override void OnCreated()
    {
        ctrl = GetComponentAbove<HeroTalentController2>();
        dm = GetComponent<DataMapper>();
    }

    /// <summary>Takes the talent.</summary>
    public void selectPoint()
    {
        if (dm.OrNull()?.getData<rk.UnitTalent>() is { } talent)
            ctrl.OrNull()?.SetTalent(talent);
    }
}

/// <summary>A tier. Its bindings fill it.</summary>
public class HeroTalentGroupController : Component
{
    public SceneObject? TalentList;
    public string TalentSlot = "";
    [State] public rk.TalentCondition? talentCondition;
    [State] public rk.UnitInfo? unitInfo;

    public void SetTalent() { }
}

public class HeroTalentPageController : Component
{
    public Label? pageNumLabel;
    public SceneObject? isSelectedObj;
}

/// <summary>Does nothing, and is there for old layouts.</summary>
public class HeroTalentController : Component;
