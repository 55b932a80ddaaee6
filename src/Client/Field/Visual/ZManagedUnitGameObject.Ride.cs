using System.Numerics;

namespace Larkfield;

// Riding. The mount is a second model in this unit. The unit's own model is then attached to the mount's "RidePivot".
public partial class ZManagedUnitGameObject
{
    static readonly HashSet<string> ridesWithoutSeat = [];

    public SceneObject? rideObject;
    public Animator? rideAnimator;
    public UnitMakerInstance? rideMakerInstance;

    // The speed in metres per second at which the mount's animation parameter "Vertical" is 1.
    float animRideWalkSpeed;
    Action? needRideCb;

    // The pivot above the unit's head. It lies higher while the unit is mounted.
    Transform? Pivot_Top_Gen;
    Vector3 topOnFoot, Pivot_Ride_Top_localPosition;

    /// <summary>Whether the unit is mounted. Also true while the mount is still loading.</summary>
    public bool IsRiding() => rideMakerInstance.Alive();

    /// <summary>Loads the mount `seq`, mounts it, and then calls `onDone`. If `seq` is 0, dismounts immediately without
    /// calling `onDone`.</summary>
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
            // The rider no longer has to wait for the mount's model, so show him now.
            unitMakerInstance.OnReady(OnReady);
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

        // Also remove `ANIM_BOOL_RIDE` from the stored animation parameters. `SetAnimBool` does nothing while the unit
        // is hidden, because it has no animator then.
        allBools.Remove(MotiveConst.ANIM_BOOL_RIDE);
        SetAnimBool(MotiveConst.ANIM_BOOL_RIDE, false);
        blockStateChange = false;
        SetAnimState(MotiveConst.ANIM_STATE_LOCOMOTION);
    }
}
