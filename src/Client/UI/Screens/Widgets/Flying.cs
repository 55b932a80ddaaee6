namespace Larkfield;

/// A ride through the air along a path, from one spot to another. The hero follows a carrier that the path moves.
public class FlyController : Component
{
    public PathPlayer? cpa;

    /// Where it ends.
    public string LEVEL_NAME = "", SPOT_NAME = "";

    // the battle scene reads these
    public SceneObject? WARP;
    public Camera? FlyingCamera;
    public float LANDING_SPEED = 30;
    public FlyController? LANDING;

    [State] public KBattleScript.FlyingObject? oo;
    [State] public ZUnitObject? unit;

    /// Called once, with the unit and where it has come.
    public Action<FlyController, ZUnitObject?, string, string>? onFlyDone;

    public bool DEBUG;

    /// The carrier while it moves the model.
    internal Transform? ut;
    Transform? carrier;

    /// The path has begun to move the carrier.
    public bool HasMoved => ut.Alive() && (ut.LocalPosition != default || !ut.LocalRotation.IsIdentity);

    protected override void OnStarted() => Fly();

    public void Fly()
    {
        var made = new SceneObject("Carrier");
        World.Keep(made);
        ut = carrier = made.Transform;
        if (!cpa.Alive())
            return;
        cpa.moved = ut;
        cpa.Object.SetActive(true);
    }

    protected override void OnUpdate()
    {
        if (oo == null || !ut.Alive())
        {
            if (DEBUG)
                Log.Info("null");
            return;
        }
        if (oo.gameObject == null)
            Log.Error("CRASHED : oo.gameObject is null");
        else if (!oo.gameObject.gameObject.Alive())
            Log.Error("CRASHED : oo.gameObject.gameObject is null");
        else
            Follow(oo.gameObject.gameObject.Transform, ut);
    }

    void Follow(Transform model, Transform carrier)
    {
        model.LocalPosition = carrier.LocalPosition;
        model.LocalRotation = carrier.LocalRotation;
        if (DEBUG)
            Log.Info(carrier.LocalPosition.ToString());
    }

    /// Bound to the end of the path.
    public void OnFlyEnd()
    {
        ut = null;
        var done = onFlyDone;
        onFlyDone = null;
        done?.Invoke(this, unit, LEVEL_NAME, SPOT_NAME);
    }

    protected override void OnDestroyed() => carrier.OrNull()?.Object.Destroy();
}

/// Plays a state of an animator when its object is shown, and another one when it is hidden.
public class VLAnimatorStarter : Component
{
    public Animator? animator;
    public string OnEnableState = "", OnDisableState = "";

    /// In place of an animator of the layout: the name or path of an active object that has one.
    public string objectPath = "";

    protected override void OnEnabled() => Play(OnEnableState);
    protected override void OnDisabled() => Play(OnDisableState);

    public void Play(string state)
    {
        if (state == "")
            return;
        var player = animator.OrNull() ?? (objectPath == "" ? null : World.Find(objectPath).OrNull()?.GetComponent<Animator>());
        if (player.Alive())
            player.Play(state);
    }
}
