namespace Larkfield;

/// <summary>A flight along a path from one spot to another. The path moves an invisible carrier object, and the hero
/// follows it.</summary>
public class FlyController : Component
{
    public PathPlayer? cpa;

    /// <summary>The destination: the name of its field, and of the spot in it where the hero lands.</summary>
    public string LEVEL_NAME = "", SPOT_NAME = "";

    // The backdrop that hides the field when the hero has flown to the end of the path, until the next field has
    // loaded.
    public SceneObject? WARP;
    public Camera? FlyingCamera;
    public float LANDING_SPEED = 30;
    public FlyController? LANDING_PREFAB;

    [State] public KBattleScript.FlyingObject? oo;
    [State] public ZUnitObject? unit;

    /// <summary>Called once when the flight ends. The two strings are the names of the map and of the spot where the
    /// unit lands.</summary>
    public Action<FlyController, ZUnitObject?, string, string>? onFlyDone;

    public bool DEBUG;

    /// <summary>The object that carries the hero along the flight path. Null if there is no flight.</summary>
    internal Transform? ut;
    Transform? carrier;

    /// <summary>Whether the carrier object, which the hero follows during the flight, has started to move.</summary>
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

    /// <summary>Called by the layout's path animation when the hero's flight is over.</summary>
    public void OnFlyEnd()
    {
        ut = null;
        var done = onFlyDone;
        onFlyDone = null;
        done?.Invoke(this, unit, LEVEL_NAME, SPOT_NAME);
    }

    protected override void OnDestroyed() => carrier.OrNull()?.Object.Destroy();
}

/// <summary>Plays a state of an animator when its object is shown, and another one when it is hidden.</summary>
public class VLAnimatorStarter : Component
{
    public Animator? animator;
    public string OnEnableState = "", OnDisableState = "";

    /// <summary>The name or path of the active object with the animator. Used if the layout doesn't set
    /// `animator`.</summary>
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
