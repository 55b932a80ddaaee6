using System.Collections;
using System.Numerics;

namespace Larkfield;

[LayoutData]
public class SpriteColorItem
{
    public string CONDITION = "1";
    public Vector4[] COLORS = [Vector4.One];

    /// <summary>How many times a second the sprite runs through all the colours.</summary>
    public float FREQUENCY;
}

/// <summary>Tints the sprite on this object by the first condition that holds: by default black when dead, blinking
/// when nearly.</summary>
public class XUIHeroPortraitColorSet : XUIHeroElement
{
    const float SlowestCycle = 0.1f;

    public SpriteColorItem[] ITEMS =
    [
        new() { CONDITION = "HP = 0", COLORS = [new(0, 0, 0, 1)] },
        // formulas compare whole parts only, so a fraction such as 0.3 can't be tested
        new() { CONDITION = "HP * 10 < HP_MAX * 3", COLORS = [new(1, 0, 0, 1), new(0, 0, 1, 1)], FREQUENCY = 4 },
        new(),
    ];

    VLExNotify<VLExpression>[] es = [];

    // The item on show; -1 for none.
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

    /// <summary>Chooses the colours anew: while the object was hidden, changes were ignored and the routine that blends
    /// the colours has ended.</summary>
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

    // Blends from the sprite's colour to the first one, then round and round. A long frame skips colours.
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
