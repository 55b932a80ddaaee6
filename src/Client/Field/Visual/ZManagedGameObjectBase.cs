using System.Numerics;

namespace Larkfield;

/// <summary>The visible half of a field object. It owns three scene objects, one inside the other (position and scale,
/// rotation, visibility), and the model below them. Subclasses say where the model comes from.
/// Its manager calls `UpdateFrame` only while some work is pending. Main thread only.</summary>
public abstract partial class ZManagedGameObjectBase : XContext, IZManagedGameObject, IUpdateAtFrame
{
    public sealed class PivotPos(Transform? tr) : IPivotPos
    {
        Vector3 lastPos;

        public Vector3 position => tr.Alive() ? lastPos = tr.Position : lastPos;
    }

    public Transform? rt, rtRotation, rtActive;

    /// <summary>The list in which the object is stepped. Null for a model that a screen shows while there is no battle
    /// scene.</summary>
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

    /// <summary>Takes over a finished model. Such an object has no scene objects of its own around it.</summary>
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

    /// <summary>Collects the named pivots of a model that was just installed.</summary>
    protected abstract void BuildShortCutAt();

    public abstract Transform? FindPivot(string at);
    public IPivotPos FindPivot2(string at) => new PivotPos(FindPivot(at));

    public void Destroy() => setEnd();

    void ReleaseAll()
    {
        EndModules();
        EndShaderWorks();
        if (gameObject.Alive())
            ReleaseInstantiated(gameObject);
        (gameObject, animator) = (null, null);   // a pooled model lives on, but no longer as ours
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

    /// <summary>Installs a model in place of the present one, with the same animation state and attachments.</summary>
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

    /// <summary>Gives a part the layer of the object, except for name plates, which keep their own.</summary>
    protected void TakeRootLayer(SceneObject part)
    {
        if (!rt.Alive() || rt.Object.Layer == MotiveConst.LAYER_DEFAULT)
            return;
        if (part.Layer != MotiveConst.LAYER_UNIT_NAME)
            part.Layer = rt.Object.Layer;
        foreach (var child in part.Children)
            TakeRootLayer(child);
    }

    /// <summary>Has `r` run whenever a model was installed or dropped, and at once if there is one. It reads
    /// `IsRealized` itself.</summary>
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
        foreach (var action in eventOnRelziedChanged.ToArray())   // an action may add another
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

    /// <summary>Stretches the model's particles, so that a beam reaches its target.</summary>
    public void SetParticleSystemRendererLength(float length)
    {
        if (gameObject.Alive())
            Stretch(gameObject, length);

        // Stretches one object's particles and those below it. Runs in every frame of a beam, so it collects no list.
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

    /// <summary>Does outstanding work, and returns true while some remains. A hidden object or one without a running
    /// animator postpones it.</summary>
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
