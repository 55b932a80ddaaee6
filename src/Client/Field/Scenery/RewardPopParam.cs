using System.Collections;
using System.Globalization;
using System.Numerics;

namespace Larkfield;

/// <summary>Animates gold or experience that a monster drops. It falls to the ground, flies to the hero and shows its
/// amount. The object needs the physics component `Body`.</summary>
public sealed class RewardPopParam : Component
{
    /// <summary>The ranges of the vertical and horizontal launch speed, in metres per second.</summary>
    public float velocityV1 = 1, velocityV2 = 2, velocityH1 = 1, velocityH2 = 2;

    /// <summary>The reward is launched in a direction between these two angles, in degrees from the world's x
    /// axis.</summary>
    public float startAngle = -90, endAngle = 90;
    public Vector3 angularVelocity;

    /// <summary>The delay in seconds before the reward flies to the unit, and its speed in metres per second.</summary>
    public float delay = 2, gatherSpeed = 0.3f;

    /// <summary>The effect on the unit that receives the reward, shown when the reward arrives.</summary>
    public SceneObject? EFFECT_PREFAB;
    public float EFFECT_DURATION;
    public string EFFECT_PIVOT_AT = "Pivot/Center";

    /// <summary>The template of the text that floats up when a unit receives the reward. `TEXT_FORMAT` is its text, in
    /// which {0} stands for the reward's amount.</summary>
    public SceneObject? TEXT_UP_PREFAB;
    public string TEXT_FORMAT = "GOLD +{0}", TEXT_UP_PIVOT_AT = "Pivot/Center";

    // The point on the hero to which the reward flies, the hero himself, and the amount. Set by
    // `KBattleScript.StartUnitEff`.
    [State] public IPivotPos? pos;
    [State] public IDisplayObject? unit;
    [State] public int value;

    static Sum? lastText;

    protected override void OnStarted()
    {
        if (GetComponent<Body>() is not { } body)
            return;
        var random = Random.Shared;
        var speed = float.Lerp(velocityH1, velocityH2, random.NextSingle());
        var arc = ((endAngle - startAngle) % 360 + 360) % 360;
        // picks a random angle on the shorter arc between start and end
        var angle = startAngle + (arc > 180 ? arc - 360 : arc) * random.NextSingle();
        var upward = float.Lerp(velocityV1, velocityV2, random.NextSingle());
        body.velocity = Vector3.Transform(Vector3.UnitX * speed, Angles.ToRotation(new(0, angle, 0))) with { Y = upward };
        body.angularVelocity = angularVelocity;
        StartRoutine(Gather(body));
    }

    IEnumerator Gather(Body body)
    {
        yield return new WaitSeconds(delay);
        body.useGravity = false;
        body.velocity = default;
        if (GetComponent<Collider>() is { } collider)
            collider.Enabled = false;
        while (pos != null && !FlyTowards(pos.position))
            yield return null;
        if (unit != null)
            Arrive(unit, KBattleScript.s_instance.OrNull());
        Object.Destroy();
    }

    // Moves toward a point. Returns true on arrival.
    bool FlyTowards(Vector3 goal)
    {
        var (way, step) = (goal - Transform.Position, gatherSpeed * Clock.GameDelta);
        var arrives = way.Length() <= step;
        Transform.Position = arrives ? goal : Transform.Position + Vector3.Normalize(way) * step;
        return arrives;
    }

    void Arrive(IDisplayObject receiver, KBattleScript? scene)
    {
        if (scene.Alive() && EFFECT_PREFAB.Alive())
            scene.ExpireContext(
                receiver.Insert3At(scene.broot, EFFECT_PIVOT_AT, new PooledBattlePrefabMgr(EFFECT_PREFAB, true), asChild: true),
                EFFECT_DURATION);
        if (!TEXT_UP_PREFAB.Alive() || TEXT_FORMAT == "")
            return;
        if (lastText is { } last && last.CanTake(receiver, TEXT_FORMAT))
        {
            last.Add(value);
            return;
        }
        var sum = lastText = new Sum(receiver, TEXT_FORMAT, value);
        receiver.Insert3At(scene.OrNull()?.broot, TEXT_UP_PIVOT_AT, new NormalBattlePrefabMgr(TEXT_UP_PREFAB, true),
            asChild: false)
            .SetOnCreate(sum.ShowIn);
    }

    [ResetAt(Moment.Title)]
    static void Forget() => lastText = null;

    // Combines the rewards that a unit receives within a short time into one floating text.
    sealed class Sum(IDisplayObject receiver, string format, int amount)
    {
        const double Together = 0.7;   // The seconds within which rewards are combined into one text.
        readonly double since = Clock.GameTime;
        SceneObject? text;
        int amount = amount;

        public bool CanTake(IDisplayObject other, string otherFormat)
            => ReferenceEquals(other, receiver) && otherFormat == format && Clock.GameTime - since < Together;

        public void Add(int more)
        {
            amount += more;
            if (text.Alive())
                Show(text);
        }

        public void ShowIn(SceneObject instance)
        {
            text = instance;
            Show(instance);
        }

        void Show(SceneObject instance) => Write(instance, string.Format(CultureInfo.InvariantCulture, format, amount));
    }

    static void Write(SceneObject instance, string text)
    {
        if (instance.FirstActivePart<Label>() is { } label)
            label.text = text;
        if (instance.FirstActivePart<TextMesh>() is { } mesh)
            mesh.text = text;
        if (instance.FirstActivePart<BitmapTextMesh>() is { } digits)
            digits.text = text;
    }
}
