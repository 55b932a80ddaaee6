using System.Numerics;

namespace Larkfield;

/// <summary>An arrow on the ground that points to an NPC. It is hidden when the NPC is near.</summary>
public class NPCGuideArraowController : Component
{
    public float hideIn = 3;
    public Vector3 npc;

    /// <summary>The distance to the NPC in metres, for debugging.</summary>
    [State] public float debug;

    public void SetNPC(float x, float y, float z)
    {
        npc = new(x, y, z);
        Enabled = true;
    }

    protected override void OnLateUpdate()
    {
        var way = (npc - Transform.Position) with { Y = 0 };
        debug = way.Length();
        var isFar = way.LengthSquared() > hideIn * hideIn;
        if (GetComponent<ModelRenderer>() is { } arrow)
            arrow.Enabled = isFar;
        if (isFar)
            Transform.Euler = Transform.Euler with { Y = MathF.Atan2(way.X, way.Z) * 57.29578f };
    }
}

/// <summary>Copies the rotation of another object, such as the camera.</summary>
public class LookAtCamera : Component
{
    public string targetName = "";
    [State] public Transform? target;

    protected override void OnStarted()
    {
        target = World.Find(targetName) is { } found ? found.Transform : null;
        Enabled = target.Alive();
    }

    protected override void OnLateUpdate()
    {
        if (target.Alive())
            Transform.Rotation = target.Rotation;
    }
}

/// <summary>Scales its object down when the field's camera is near, so that it never fills the screen.</summary>
public class SmallNearCamera : Component
{
    public float fullSizeFrom = 9;

    protected override void OnLateUpdate()
    {
        if (KBattleScript.s_instance.OrNull()?.mainCamera is { } camera && camera.Alive())
            Transform.LocalScale = Vector3.One
                * Math.Clamp(Vector3.Distance(camera.Transform.Position, Transform.Position) / fullSizeFrom, 0.05f, 1);
    }
}

/// <summary>Scrolls a texture continuously, as for water or clouds.</summary>
[UnusedHere]
public class Parallax_UV : Component
{
    const float SlowSpeed = 0.015f;
    static readonly int offsetId = ShaderProperty.Id("_MainTexOffset");

    public bool isVertical;
    public float scrollSpeed = 20;

    protected override void OnUpdate()
    {
        // The texture repeats, so moving it by 1 looks the same as not moving it at all.
        var way = -(float)(Clock.GameTime * scrollSpeed % 1);
        SetOffset(isVertical ? new(0, way) : new(way, 0));
    }

    void SetOffset(Vector2 offset)
    {
        if (GetComponent<ModelRenderer>() is { } renderer && renderer.OwnMaterial() is { } material)
            material.SetVector(offsetId, new(offset, 0, 0));
    }

    public void NoScroll()
    {
        SetOffset(default);
        scrollSpeed = 0;
    }

    public void ReScroll() => scrollSpeed = SlowSpeed;
}

/// <summary>Handles the events in a unit's animation clips, for example by playing the sound of a step.</summary>
public class AnimEvent : Component
{
    // The prefix of the sound groups for other players' heroes, which are played more quietly.
    const string m_Remote = "Remote_";
    static readonly Dictionary<string, string> remoteGroups = [];

    /// <summary>Called with true when the hero starts to walk, and with false when he stops.</summary>
    public Action<bool>? onLocomition;
    public bool isLocalSound = true;
    InitHeroController? m_SelectEffect;

    public void PlaySound(string name)
    {
        var group = name == "Step" ? GroundSound.At(Transform.Position) : name;
        if (!isLocalSound)
            group = remoteGroups.GetValueOrDefault(group) ?? (remoteGroups[group] = m_Remote + group);
        SoundGroups.PlayAndForget(Transform, group);
    }

    public void Select_Hero_Effect(string name)
    {
        if (!m_SelectEffect.Alive())
            m_SelectEffect = GetComponentAbove<InitHeroController>();
        if (m_SelectEffect is { m_SelectEffect: { } effect } display && effect.Alive()
            && display.hsc.OrNull()?._HideEffect != true)
            effect.SetActive(!name.Contains("end", StringComparison.Ordinal));
    }

    // These methods do nothing. They exist because old animation clips call them.
    public void Effect() { }
    public void HideWeapon() { }
    public void TestS(string text) { }
}
