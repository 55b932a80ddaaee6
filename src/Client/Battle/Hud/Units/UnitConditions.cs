using System.Numerics;

namespace Larkfield;

/// <summary>Shows its object while a boss targets the unit. To react to other attackers, set `TAG` to the name of a
/// stat and `VALUE` to the value that they have.</summary>
public class XUIActiveByAggro : XUIHeroElement
{
    public string TAG = "B_MON";
    public int VALUE = 1;

    public override void OnSetHero(ZUnitObject x)
    {
        Clear();
        x.eventAimedChanged += Check;
        del += () => x.eventAimedChanged -= Check;
        Check();

        void Check() => Object.SetActive(x.GetAimedMe().Any(foe => !foe.isDead && foe.GetValueByKeyName(TAG)?.value == VALUE));
    }
}

/// <summary>A formula from a layout. Names with the prefix "c." refer to the selected unit, all others to the bound
/// unit. The text is parsed only once.</summary>
sealed class UnitFormula(string text)
{
    readonly PrebindEquation forSelected = ZUnitObject.PreBindForSelectUnit(new(text));

    public VLExpression Read(ZUnitObject x) => x.BindEquationWithCaster2(forSelected).ex;

    /// <summary>Returns an object that tells when the formula's result for this unit may have changed. The caller must
    /// dispose of it.</summary>
    public VLExNotify<VLExpression> Observe(ZUnitObject x)
    {
        var bound = x.BindEquationWithCaster2(forSelected);
        return new(bound.ex, bound.h);
    }
}

/// <summary>Shows its object while the formula `Equaton` isn't 0. Works only below an enabled
/// `XUIActiveByConditionRoot`.</summary>
public class XUIActiveByCondition : XUIHeroElement
{
    public string Equaton = "0";
    public bool IS_NOT;

    /// <summary>Whether to hide the object by scaling its width to 0. Unlike a deactivated object, it then keeps its
    /// cell in a grid.</summary>
    public bool BY_ScaleX;

    UnitFormula? bex;
    ZUnitObject? pendingSet;

    public bool CanActive
    {
        get;
        set
        {
            field = value;
            if (value && pendingSet != null)
                OnSetHero(pendingSet);
        }
    }

    public override void OnSetHero(ZUnitObject x)
    {
        Clear();
        pendingSet = CanActive ? null : x;
        if (!CanActive)
            return;
        var formula = Own((bex ??= new(Equaton)).Observe(x));
        Follow(formula, () => Set(formula.ex.EvalToMiliInt() != 0 != IS_NOT));
    }

    void Set(bool isOn)
    {
        if (BY_ScaleX)
            Transform.LocalScale = new(isOn ? 1 : 0, 1, 1);
        else
            Object.SetActive(isOn);
    }
}

/// <summary>Makes the `XUIActiveByCondition` elements below it wait until it is enabled before they react to a new
/// unit.</summary>
public class XUIActiveByConditionRoot : Component
{
    protected override void OnEnabled() => Allow(true);
    protected override void OnDisabled() => Allow(false);

    void Allow(bool canActive)
    {
        foreach (var element in Object.GetComponentsBelow<XUIActiveByCondition>(includeInactive: true))
            element.CanActive = canActive;
    }
}

/// <summary>Shows or hides its object by a formula that is evaluated only once, when a unit is bound.</summary>
public class XUIActiveByConditionOnce : XUIHeroElement
{
    public string Equaton = "0";
    public bool IS_NOT;

    UnitFormula? bex;

    public override void OnSetHero(ZUnitObject x) => Object.SetActive((bex ??= new(Equaton)).Read(x).EvalTrue() != IS_NOT);
}

[LayoutData]
public class ConditionItems
{
    public string CONDITION = "1";
    public Vector4 COLOR = Vector4.One;
}

/// <summary>Colours the label on this object by the first condition in `ITEMS` that holds for the unit.</summary>
public class XUIHeroConditionalLabelColor : XUIDeferredHeroElement
{
    public ConditionItems[] ITEMS =
    [
        new() { CONDITION = "LV - c.LV <= -3 ", COLOR = new(0.5f, 0.5f, 0.5f, 1) },
        new() { CONDITION = "LV - c.LV >= 2 ", COLOR = new(1, 0, 0, 1) },
        new(),
    ];

    UnitFormula[]? formulas;

    protected override bool CanBind => IsActiveAndEnabled;

    protected override void Bind(ZUnitObject x)
    {
        formulas ??= Array.ConvertAll(ITEMS, item => new UnitFormula(item.CONDITION));
        var conditions = Array.ConvertAll(formulas, formula => Own(formula.Observe(x)));
        foreach (var condition in conditions)
            Follow(condition, Set);

        void Set()
        {
            if (Array.FindIndex(conditions, static condition => condition.ex.EvalTrue()) is var first and >= 0)
                GetComponent<Label>().OrNull()?.color = ITEMS[first].COLOR;
        }
    }
}
