using System.Collections;
using System.Numerics;

namespace Larkfield;

[LayoutData]
public class SpriteColorItem
{
    public string CONDITION = "1";
    public Vector4[] COLORS = [Vector4.One];

    /// <summary>Full colour cycles per second.</summary>
    public float FREQUENCY;
}

/// <summary>Tints the sprite on this object with the colours of the first item in `ITEMS` whose condition is true. By
/// default, the sprite is black at 0 HP and blinks below 30 %.</summary>
public class XUIHeroPortraitColorSet : XUIHeroElement
{
    const float SlowestCycle = 0.1f;

    public SpriteColorItem[] ITEMS =
    [
        new() { CONDITION = "HP = 0", COLORS = [new(0, 0, 0, 1)] },
        // Formulas compare integers only, so `HP / HP_MAX < 0.3` wouldn't work.
        new() { CONDITION = "HP * 10 < HP_MAX * 3", COLORS = [new(1, 0, 0, 1), new(0, 0, 1, 1)], FREQUENCY = 4 },
        new(),
    ];

    VLExNotify<VLExpression>[] es = [];

    // The index of the item in `ITEMS` whose colours are shown, or -1.
    int mode = -1;

    public override void OnSetHero(ZUnitObject x)
    {
        Clear();
        StopRoutines();
        mode = -1;
        es = Array.ConvertAll(ITEMS, item => Own(x.GetExpression(item.CONDITION)));
        del += () => es = [];
        foreach (var condition in es)
            Follow(condition, OnChanged);
    }

    /// <summary>Updates the portrait's colours, which don't change while the object is hidden.</summary>
    protected override void OnEnabled()
    {
        mode = -1;
        OnChanged();
    }

    public void OnChanged()
    {
        if (!Object.ActiveInHierarchy || GetComponent<Sprite>() is not { } sprite)
            return;
        var first = Array.FindIndex(es, static condition => condition.ex.EvalToInt() >= 1);
        if (first < 0 || first == mode)
            return;
        mode = first;
        StopRoutines();
        var item = ITEMS[first];
        if (item.COLORS is [var only])
            sprite.color = only;
        else if (item is { COLORS.Length: > 1, FREQUENCY: > SlowestCycle })
            StartRoutine(Cycle(sprite, item.COLORS, 1 / item.FREQUENCY / item.COLORS.Length));
    }

    // Blends from the sprite's current colour to the first one, and then from colour to colour in a loop.
    static IEnumerator Cycle(Sprite sprite, Vector4[] colors, float stepTime)
    {
        var (from, next) = (sprite.color, 0);
        for (var elapsed = Clock.GameDelta; ; elapsed += Clock.GameDelta)
        {
            if ((int)(elapsed / stepTime) is var steps and >= 1)
            {
                from = colors[(next + steps - 1) % colors.Length];
                next = (next + steps) % colors.Length;
                elapsed -= steps * stepTime;
            }
            sprite.color = Vector4.Lerp(from, colors[next], Math.Clamp(elapsed / stepTime, 0, 1));
            yield return null;
        }
    }
}
