using System.Numerics;

namespace Larkfield;

/// <summary>The visual part of a field object. It owns three nested scene objects (for position and scale, rotation,
/// and visibility), with the model inside. Subclasses create the model. The manager calls `UpdateFrame` only while
/// there is pending work. Use on the main thread only.</summary>
public abstract partial class ZManagedGameObjectBase : XContext, IZManagedGameObject, IUpdateAtFrame
{
    /// <summary>The position of `tr` relative to `root`, as all positions in the field are. The root is only elsewhere
    /// than at the origin in skill previews.</summary>
    public sealed class PivotPos(Transform? tr, Transform? root) : IPivotPos
    {
        Vector3 lastPos;

        public Vector3 position => !tr.Alive() ? lastPos
            : lastPos = root.Alive() ? root.ToLocal(tr.Position) : tr.Position;
    }

    public Transform? rt, rtRotation, rtActive;

    /// <summary>The battle scene, which updates this object in each frame. Null if there is no battle scene.</summary>
    public IVLObjectMaanger? manager;

    /// <summary>Whether the object was made for a skill preview.</summary>
    public bool simul;

    HashSet<Action>? eventOnRelziedChanged;

    public bool isSimulated { get; set; }
    public SceneObject? gameObject { get; protected set; }
    public bool IsHide { get; private set; }
    public bool IsRealized => gameObject.Alive();

    public Vector3 currentPosition { get; private set; }
    public Vector3 currentScale { get; private set; } = Vector3.One;
    public Quaternion currentRotation { get; private set; } = Quaternion.Identity;

    /// <summary>Creates an object that is hidden and has no model yet.</summary>
    protected ZManagedGameObjectBase(string name, Transform? root, IVLObjectMaanger? manager, bool simul)
    {
        IsHide = true;
        this.manager = manager;
        this.simul = simul;
        onEnd(ReleaseAll);
        rt = new SceneObject(name, root.OrNull()?.Object).Transform;
        rtRotation = new SceneObject(name + "_Rot", rt.Object).Transform;
        rtActive = new SceneObject(name + "_Active", rtRotation.Object).Transform;
    }

    /// <summary>Wraps a finished model, without creating any scene objects around it.</summary>
    protected ZManagedGameObjectBase(SceneObject model, IVLObjectMaanger? manager)
    {
        gameObject = model;
        this.manager = manager;
        onEnd(() =>
        {
            EndModules();
            model.Destroy();
        });
    }

    protected virtual void OnHideChanged() { }
    protected abstract void ReleaseInstantiated(SceneObject model);

    /// <summary>Collects the named pivots of a new model.</summary>
    protected abstract void BuildShortCutAt();

    public abstract Transform? FindPivot(string at);
    public IPivotPos FindPivot2(string at) => new PivotPos(FindPivot(at), rt.OrNull()?.Object.Parent.OrNull()?.Transform);

    public void Destroy() => setEnd();

    void ReleaseAll()
    {
        EndModules();
        EndShaderWorks();
        if (gameObject.Alive())
            ReleaseInstantiated(gameObject);
        // a pooled model continues to exist, but may now be used by another object
        (gameObject, animator) = (null, null);
        if (rt.Alive())
            rt.Object.Destroy();
    }

    void RequestUpdates()
    {
        if (manager.Alive())
            manager.RegisterUpdateFrame(this);
    }

    public void SetHide(bool hide)
    {
        if (hide == IsHide)
            return;
        IsHide = hide;
        if (!rtActive.Alive())
            return;
        rtActive.Object.SetActive(!hide);
        RequestUpdates();
        OnHideChanged();
        ShowModules(!hide);
        if (!hide)
            RevertAnimState();
    }

    public void SetRealized(SceneObject model)
    {
        ReplaceGameObject(model);
        NotifyRealized();
    }

    /// <summary>Replaces the current model, and keeps the animation state and the attachments.</summary>
    public void ReplaceGameObject(SceneObject model)
    {
        ShowModules(false);
        if (gameObject.Alive())
            ReleaseInstantiated(gameObject);
        (gameObject, animator) = (null, null);
        if (!rt.Alive() || !rtActive.Alive())
        {
            ReleaseInstantiated(model);
            return;
        }
        gameObject = model;
        model.SetParent(rtActive.Object);
        model.SetActive(true);
        BuildShortCutAt();
        TakeRootLayer(model);
        animator = model.FirstActivePart<Animator>();
        RevertAnimState();
        ShowModules(true);
    }

    /// <summary>Sets the layer of a part and its children to the object's layer. Name plates keep their own
    /// layer.</summary>
    protected void TakeRootLayer(SceneObject part)
    {
        if (!rt.Alive() || rt.Object.Layer == MotiveConst.LAYER_DEFAULT)
            return;
        if (part.Layer != MotiveConst.LAYER_UNIT_NAME)
            part.Layer = rt.Object.Layer;
        foreach (var child in part.Children)
            TakeRootLayer(child);
    }

    /// <summary>Registers a callback for when the object's 3D model is added or removed. If there already is a model,
    /// also calls it now.</summary>
    public void AddOnRealizedChanged(Action r)
    {
        (eventOnRelziedChanged ??= OPool.s_hAction.Get()).Add(r);
        if (IsRealized)
            r();
    }

    public void NotifyRealized()
    {
        if (eventOnRelziedChanged == null)
            return;
        // iterate over a copy, because a callback may register another
        foreach (var action in eventOnRelziedChanged.ToArray())
            action();
    }

    public void SetPosition3(Vector3 t)
    {
        if (rt.Alive() && !isSimulated)
            rt.LocalPosition = currentPosition = t;
    }

    public void SetScale(Vector3 s)
    {
        if (rt.Alive())
            rt.LocalScale = currentScale = s;
    }

    public void SetRotation3(Quaternion q)
    {
        if (rtRotation.Alive() && !isSimulated)
            rtRotation.LocalRotation = currentRotation = q;
    }

    public void LookAt(Vector3 target)
    {
        if (!rtRotation.Alive())
            return;
        rtRotation.LookAt(target);
        currentRotation = rtRotation.LocalRotation;
    }

    /// <summary>Stretches the particles of the model, so that a beam reaches its target.</summary>
    public void SetParticleSystemRendererLength(float length)
    {
        if (gameObject.Alive())
            Stretch(gameObject, length);

        // Stretches the particles of an object and its children. Runs in every frame of a beam, so it avoids allocating
        // a list.
        static void Stretch(SceneObject part, float length)
        {
            if (!part.ActiveSelf)
                return;
            for (var i = 0; i < part.Components.Count; i++)
                if (part.Components[i] is ParticleSystem particles)
                    particles.lengthScale = length;
            for (var i = 0; i < part.Children.Count; i++)
                Stretch(part.Children[i], length);
        }
    }

    /// <summary>Advances visual changes, such as scaling and shaking, by one frame. Returns whether any is
    /// unfinished.</summary>
    public virtual bool UpdateFrame()
    {
        if (IsHide || RunningAnimator is not { } running)
            return false;
        var busy = StepScale();
        busy |= StepShake();
        busy |= StepShaderWorks();
        busy |= StepCatchUp();
        busy |= StepTriggers(running);
        return StepFloats(running) || busy;
    }
}
