using System.Numerics;

namespace Larkfield;

// A ride is a second model below the unit's chain. The unit's own model then sits on the ride's "RidePivot".
public partial class ZManagedUnitGameObject
{
    static readonly HashSet<string> ridesWithoutSeat = [];

    public SceneObject? rideObject;
    public Animator? rideAnimator;
    public UnitMakerInstance? rideMakerInstance;

    // The speed in metres a second at which the ride's "Vertical" is 1.
    float animRideWalkSpeed;
    Action? needRideCb;

    // The generated pivot over the head, and where it is on foot and above the seat.
    Transform? Pivot_Top_Gen;
    Vector3 topOnFoot, Pivot_Ride_Top_localPosition;

    /// <summary>Whether the unit rides; also true while the ride is still loading.</summary>
    public bool IsRiding() => rideMakerInstance.Alive();

    /// <summary>Mounts the ride model `seq` once it is loaded and then calls `onDone`. 0 dismounts at once and calls
    /// nothing.</summary>
    public void SetRideAsync(int seq, Action? onDone)
    {
        if (!rt.Alive())
            return;
        if (seq != 0)
        {
            ChooseRide(seq, isLocalSound ? SoundSetType.LOCAL : SoundSetType.REMOTE);
            needRideCb = onDone;
            rideMakerInstance!.OnReady(OnReady);
            return;
        }
        unRide();
        rideMakerInstance.OrNull()?.ReleaseHoldings();
        rideMakerInstance.Destroy();
        (rideMakerInstance, needRideCb) = (null, null);
        if (!IsHide && unitMakerInstance.Alive() && !unitMakerInstance.applied)
            unitMakerInstance.OnReady(OnReady);   // it was waiting for the ride, whose report may never come now
    }

    void ChooseRide(int seq, SoundSetType soundSetType)
    {
        var maker = UnitMaker.GetUnitMaker(forceLOD01, UnitAnimLoader.TOWN, seq, seq, null);
        animRideWalkSpeed = maker.modelConfig.ANIM_WALK_SPEED;
        if (rideMakerInstance.Alive())
            rideMakerInstance.SetUnitMaker(maker);
        else
            rideMakerInstance = UnitMakerInstance.NewInstance(alwaysHighQuaility, rt!.Object, maker, seq, soundSetType);
    }

    void Mount(UnitMakerInstance builder, SceneObject rider)
    {
        builder.applied = true;
        if (rideObject.Alive())
            unRide();
        rideObject = builder.createBone(default, isLocalSound);
        rideAnimator = rideObject.GetComponentBelow<Animator>(includeInactive: true);
        rideObject.SetParent(rtActive!.Object);
        TakeRootLayer(rideObject);

        SetAnimState(MotiveConst.ANIM_STATE_RIDE);
        SetAnimBool(MotiveConst.ANIM_BOOL_RIDE, true);
        blockStateChange = true;
        if (builder.FindShortcut("RidePivot") is { } seat)
            Seat(rider, seat);
        else if (ridesWithoutSeat.Add(rideObject.Name))
            Log.Error($"The ride {rideObject.Name} has no \"RidePivot\"");

        var onDone = needRideCb;
        needRideCb = null;
        onDone?.Invoke();
    }

    void Seat(SceneObject rider, Transform seat)
    {
        rider.SetParent(seat.Object);
        if (Pivot_Top_Gen.Alive())
            Pivot_Top_Gen.LocalPosition = rtRotation!.ToLocal(seat.Position) + Pivot_Ride_Top_localPosition;
    }

    void unRide()
    {
        if (rideObject.Alive())
            gameObject.OrNull()?.SetParent(rtActive!.Object);
        rideObject.Destroy();
        (rideObject, rideAnimator) = (null, null);
        if (Pivot_Top_Gen.Alive())
            Pivot_Top_Gen.LocalPosition = topOnFoot;

        allBools.Remove(MotiveConst.ANIM_BOOL_RIDE);   // a hidden unit has no animator, so the next line does nothing
        SetAnimBool(MotiveConst.ANIM_BOOL_RIDE, false);
        blockStateChange = false;
        SetAnimState(MotiveConst.ANIM_STATE_LOCOMOTION);
    }
}
