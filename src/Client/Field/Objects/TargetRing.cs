using System.Numerics;

namespace Larkfield;

/// <summary>The ring on the ground around the hero's target. It shrinks to the target's size when it appears. It is
/// gold for enemies and green for friends, because red is reserved for warnings. While the hero fights an enemy, both also
/// have an outline, by which the player finds them among many.</summary>
public class TargetRing : Component
{
    const float CloseSeconds = 0.18f, StartScale = 1.6f;

    // The ring's radius is that of the target's body times `BodyScale`, plus `Margin` in metres.
    const float BodyScale = 1.25f, Margin = 0.35f;

    static readonly Vector4 foe = new(1, 0.76f, 0.25f, 1), friend = new(0.49f, 0.85f, 0.5f, 1);

    public GroundProjector? circle;

    /// <summary>The markers around the target ring. Their model has a radius of 1 metre, because it is scaled to the
    /// ring's radius.</summary>
    public Transform? sights;

    public CSkillPreset? heroOutline, foeOutline;

    // The hero keeps his outline for so many seconds when his target has gone. Otherwise, it would blink with each foe whom he beats.
    const float UntilNextFoe = 2;

    float radius, age;
    (ZUnitObject Hero, ZUnitObject Target)? fighters;
    IXContext? aroundHero, aroundFoe;

    protected override void OnStarted()
    {
        if (KBattleScript.getSelectedUnitObject() is not { target: { } target } hero || !circle.Alive())
            return;
        if (target.x.CampIndex != hero.x.CampIndex)
            fighters = (hero, target);
        radius = target.jobConfigSet.BODY_RADIUS / 1000f * BodyScale + Margin;
        circle.Material = new(circle.Material!);
        circle.Material.SetColor(MotiveConst._Color, target.x.CampIndex == hero.x.CampIndex ? friend : foe);
        Resize();
    }

    protected override void OnDisabled()
    {
        aroundFoe?.setEnd();
        if (aroundHero != null)
            KBattleScript.s_instance.OrNull()?.ExpireContext(aroundHero, UntilNextFoe);
    }

    protected override void OnUpdate()
    {
        if (fighters is var (hero, target))
            Outline(hero, target);
        if (radius == 0 || age >= CloseSeconds)
            return;
        age += Clock.GameDelta;
        Resize();
    }

    void Outline(ZUnitObject hero, ZUnitObject target)
    {
        if (!Fight.IsOn || !hero.isRealized || !target.isRealized)
            return;
        Show(heroOutline, hero, ref aroundHero);
        Show(foeOutline, target, ref aroundFoe);
    }

    // An outline ends when a part of the model is replaced, and begins anew in the next frame.
    static void Show(CSkillPreset? outline, ZUnitObject unit, ref IXContext? context)
    {
        if (!outline.Alive() || context is { isEnd: false })
            return;
        var fight = new Fight();
        KBattleScript.s_instance!.RegisterUpdateFrame(fight);
        outline.OnInvoke(unit.testXB, unit, context = fight);
    }

    // The lifetime of an outline, which may be longer than that of the ring. Ends with the fight, and when a cut scene or a
    // lesson pauses it.
    sealed class Fight : XContext, IUpdateAtFrame
    {
        public static bool IsOn => !KBattleScript.IsFightPaused
            && KBattleScript.getSelectedUnitObject() is { isBattleMode: true, isDead: false };

        public bool UpdateFrame()
        {
            if (!IsOn)
                setEnd();
            return !isEnd;
        }
    }

    void Resize()
    {
        var left = Math.Max(0, 1 - age / CloseSeconds);
        var size = radius * float.Lerp(1, StartScale, left * left);
        circle!.orthographicSize = size;
        circle.Material!.SetFloat(MotiveConst._BorderScale, 1 / size);
        if (sights.Alive())
            sights.LocalScale = new(size / Transform.WorldScale.X);
    }
}
