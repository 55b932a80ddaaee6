using System.Numerics;

namespace Larkfield;

/// <summary>Moves its object with the keys W, S, A, D, R and F, and rotates it with Q, E, Z and C.</summary>
[UnusedHere]
public class TestObjectMove : Component
{
    public float m_MoveSpeed = 10, m_RotateSpeed = 50;

    // Key pairs with the axis along which they move the object or around which they rotate it.
    static readonly (Key Plus, Key Minus, Func<Transform, Vector3> Axis)[] moves =
        [(Key.W, Key.S, t => t.Forward), (Key.D, Key.A, t => t.Right), (Key.R, Key.F, t => t.Up)];
    static readonly (Key Plus, Key Minus, Vector3 Axis)[] turns = [(Key.E, Key.Q, Vector3.UnitY), (Key.Z, Key.C, Vector3.UnitX)];

    protected override void OnStarted()
    {
        var mark = new SceneObject("OhNo");
        mark.Transform.Position = new(25, 7, 0);
        mark.SetParent(Object, keepWorldTransform: true);
    }

    static int Way(Key plus, Key minus) => (Input.IsHeld(plus) ? 1 : 0) - (Input.IsHeld(minus) ? 1 : 0);

    protected override void OnUpdate()
    {
        foreach (var (plus, minus, axis) in moves)
            if (Way(plus, minus) is not 0 and var way)
                Transform.LocalPosition += axis(Transform) * (way * m_MoveSpeed * Clock.GameDelta);
        foreach (var (plus, minus, axis) in turns)
            if (Way(plus, minus) is not 0 and var way)
                Transform.Rotate(axis * (way * m_RotateSpeed * Clock.GameDelta));
    }
}

/// <summary>Attaches parts of a character to another skeleton, matching the bones by name.</summary>
[UnusedHere]
public class TESTBOND : Component
{
    public SceneObject? ttt;
    public SceneObject?[]? vvv2;

    protected override void OnStarted()
    {
        if (!ttt.Alive())
            return;
        var figure = ttt.Instantiate();
        var place = figure.GetComponentBelow<Animator>(includeInactive: true) is { } animator ? animator.Object : figure;
        foreach (var part in vvv2 ?? [])
            if (part.Alive())
                foreach (var renderer in part.Instantiate().GetComponentsBelow<SkinnedMeshRenderer>(includeInactive: true))
                    Rebind(renderer, figure, place);
    }

    static void Rebind(SkinnedMeshRenderer renderer, SceneObject figure, SceneObject place)
    {
        renderer.Object.SetParent(place);
        Log.Info(renderer.Name);
        renderer.Bind(figure);
        var names = renderer.Mesh.OrNull()?.BoneNames ?? [];
        for (var i = 0; i < names.Length; i++)
            Log.Info($"==={names[i]} {(renderer.Bones[i].Alive() ? renderer.Bones[i]!.Object.Path : "NULL")}");
    }
}

/// <summary>A developer tool. After some frames, it removes the model's material and hides the objects beside it,
/// except for shadows.</summary>
[UnusedHere]
public class TestHide : Component
{
    const int Frames = 10;

    [State] public int fr;

    protected override void OnStarted() => fr = Clock.Frame + Frames;

    protected override void OnUpdate()
    {
        if (Clock.Frame != fr)
            return;
        if (GetComponent<SkinnedMeshRenderer>() is { } renderer)
            renderer.Material = null;
        foreach (var beside in Object.Parent.OrNull()?.Children.ToArray() ?? [])
            if (!beside.Name.EndsWith("_shadow", StringComparison.Ordinal))
                beside.SetActive(false);
    }
}

/// <summary>Plays an animation state of the character when `apply` is set.</summary>
[UnusedHere]
public class TestAnimatorState : Component
{
    public bool apply;
    public string stateName = "";
    public float nTime;

    protected override void OnUpdate()
    {
        if (!apply)
            return;
        apply = false;
        if (Object.GetComponentBelow<Animator>() is not { } animator)
            return;
        animator.Play(stateName, 0, nTime);
        animator.SetTrigger("DamagedTrigger_Damaged");
    }
}

/// <summary>Base class for test components that react when their model comes into view of a camera or leaves
/// it.</summary>
[UnusedHere]
public abstract class SightProbe : Component
{
    ModelRenderer? renderer;
    bool wasSeen;

    protected bool IsSeen => renderer.Alive() && renderer.IsVisible;

    protected override void OnCreated() => renderer = GetComponent<ModelRenderer>();

    protected override void OnUpdate()
    {
        if (IsSeen == wasSeen)
            return;
        wasSeen = !wasSeen;
        Tell(wasSeen);
    }

    protected abstract void Tell(bool isSeen);
}

[UnusedHere]
public class TestOnEnable : SightProbe
{
    protected override void OnEnabled() => Log.Info("OnEnable");
    protected override void OnDisabled() => Log.Info("OnDisable");
    protected override void Tell(bool isSeen) => Log.Info(isSeen ? "OnBecameVisible" : "OnBecameInVisible");
}

[UnusedHere]
public class TestVisible : SightProbe
{
    protected override void OnCreated()
    {
        base.OnCreated();
        Log.Info("Initial:" + IsSeen);
    }

    protected override void Tell(bool isSeen) => Log.Info(isSeen ? "Visible" : "InVisible");
}

/// <summary>Builds a character from the names of a job and items when `UPDATE` is set.</summary>
[UnusedHere]
public class TestSingleSkinned : Component
{
    public string JOB_NAME = "";
    public string[] ITEM_NAME = [];
    public bool UPDATE;

    protected override void OnUpdate()
    {
        if (!UPDATE)
            return;
        UPDATE = false;
        var job = (int)GlobalUniqueID.GetGUIDNonUpdate(JOB_NAME);
        if (job == 0)
            return;
        int[] items = [.. ITEM_NAME.Select(n => (int)GlobalUniqueID.GetGUIDNonUpdate(n)).Where(id => id != 0)];
        ZManagedUnitGameObject.CreateUnitDisplay("TEST", job, items, Transform, VLObjectManagerDummy.instance);
    }
}

/// <summary>Builds a character from the ids of a job and items when `APPLY` is set. Setting it again changes the
/// items.</summary>
[UnusedHere]
public class TestUnitComposer : Component
{
    public int JOB_SEQ = 1;
    public int[] ITEMS = [];
    public bool APPLY;
    [State] public ZManagedUnitGameObject? u;

    protected override void OnUpdate()
    {
        if (!APPLY)
            return;
        APPLY = false;
        if (u != null)
            u.SetEquip(ITEMS);
        else
            u = ZManagedUnitGameObject.CreateUnitDisplay("444", JOB_SEQ, ITEMS, Transform, VLObjectManagerDummy.instance);
    }
}
