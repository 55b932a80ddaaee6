using System.Numerics;

namespace Larkfield;

/// <summary>Shows a unit's health in the bar on this object. The bar flashes when the unit loses health, or gains at
/// least `HEAL_TOLERANCE_PERCENT`.</summary>
public class XUIHeroHPBar : XUIDeferredHeroElement
{
    /// <summary>The sprite whose colour flashes when the health changes. Null for none.</summary>
    public Sprite? COLOR_TO_SPRITE;
    public Vector4 HEAL_COLOR = Vector4.One, DAMAGED_COLOR = Vector4.One, NORMAL_COLOR = Vector4.One;
    public float COLOR_DURATION = 0.4f;

    /// <summary>The smallest gain that makes the bar flash, in percent of full health. Regeneration stays below
    /// it.</summary>
    public float HEAL_TOLERANCE_PERCENT = 10;

    float lastValue;
    double expireTo;

    public override void OnSetHero(ZUnitObject x)
    {
        base.OnSetHero(x);
        // Enable this component even if its object is still hidden. `OnEnabled` binds the unit when the object appears,
        // but only runs for enabled components.
        Enabled = true;
    }

    protected override void Bind(ZUnitObject x)
    {
        expireTo = 0;
        if (GetComponent<ProgressBar>() is not { } bar || x.hpRatio is not { } ratio)
            return;
        lastValue = bar.value;
        Follow(ratio, () => Redraw(bar, ratio.ex.Eval()));
        if (GetComponent<UIExMidSlider>().OrNull()?.midSlider.OrNull() is { } trail)
            trail.value = bar.value;   // otherwise the trail would start at the previous unit's health
    }

    void Redraw(ProgressBar bar, float ratio)
    {
        bar.value = ratio;
        var change = bar.value - lastValue;
        lastValue = bar.value;
        if (!COLOR_TO_SPRITE.Alive() || change == 0 || change > 0 && change < HEAL_TOLERANCE_PERCENT / 100)
            return;
        COLOR_TO_SPRITE.color = change > 0 ? HEAL_COLOR : DAMAGED_COLOR;
        expireTo = Clock.GameTime + COLOR_DURATION;
        Enabled = true;
    }

    protected override void OnUpdate()
    {
        if (COLOR_TO_SPRITE.Alive() && expireTo >= Clock.GameTime)
            return;
        COLOR_TO_SPRITE.OrNull()?.color = NORMAL_COLOR;
        Enabled = false;
    }

    public override void Clear()
    {
        base.Clear();
        ShowShare(1);
    }
}

/// <summary>Shows the widget on this object when the unit's health changes, and fades it out afterwards.</summary>
public class XUIHeroHPBarFadeOut : XUIHeroElement
{
    /// <summary>Seconds at full opacity, and seconds of the fade-out.</summary>
    public float DURATION, FADEOUT_DURATION;

    // When the unit's health last changed, in seconds of game time. The fade-out is timed from then.
    double st = double.NegativeInfinity;

    public override void OnSetHero(ZUnitObject x)
    {
        Clear();
        st = double.NegativeInfinity;
        if (GetComponent<Widget>() is not { } widget)
            return;
        widget.alpha = 0;
        if (x.hpRatio is not { } ratio)
            return;
        ratio.onChanged_t += OnChanged;
        del += () => ratio.onChanged_t -= OnChanged;
    }

    void OnChanged()
    {
        st = Clock.GameTime;
        Enabled = true;
    }

    protected override void OnUpdate()
    {
        var fading = (float)(Clock.GameTime - st) - DURATION;
        var alpha = StartAnimController.count >= 1 || fading >= FADEOUT_DURATION ? 0
            : fading < 0 ? 1 : 1 - fading / FADEOUT_DURATION;
        GetComponent<Widget>().OrNull()?.alpha = alpha;
        Enabled = alpha > 0;
    }

    public override void Clear()
    {
        base.Clear();
        Enabled = false;
    }
}

/// <summary>Shows the result of a formula over the unit's stats in the bar on this object.</summary>
[UnusedHere]
public class XUISlideSet : XUIHeroElement
{
    public string Equaton = "0";

    public override void OnSetHero(ZUnitObject x)
    {
        Clear();
        var formula = Own(x.GetExpression(Equaton));
        Follow(formula, () => ShowShare(formula.ex.EvalToMiliInt() / 1000f));
    }
}

/// <summary>Enables the collider on this object only while the unit lives, so that a dead one can't be
/// touched.</summary>
[UnusedHere]
public class XUIHeroCollider : XUIHeroElement
{
    public override void OnSetHero(ZUnitObject x)
    {
        Clear();
        var health = Own(x.GetExpression("HP"));
        Follow(health, () => GetComponent<Collider>().OrNull()?.Enabled = health.ex.EvalToInt() > 0);
    }
}
