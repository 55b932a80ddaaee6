namespace Larkfield;

// Factory methods for the visible models of units. If no type of animations, such as "battle", is given, they use that
// of `manager`.
public partial class ZManagedUnitGameObject
{
    public static ZManagedUnitGameObject CreateUnitDisplay(string name, int jobSeq, IEnumerable<int>? equips,
        Transform? root, IVLObjectMaanger? manager)
        => CreateUnitDisplay2(false, name, jobSeq, equips, root, manager, default, true);

    public static ZManagedUnitGameObject CreateUnitDisplay2(bool alwaysHighQuaility, string name, int jobSeq,
        IEnumerable<int>? equips, Transform? root, IVLObjectMaanger? manager, ObjectIdInfo info, bool realize)
        => CreateUnitDisplay22(alwaysHighQuaility, name, jobSeq, equips, root, null, manager, info, realize);

    public static ZManagedUnitGameObject CreateUnitDisplay22(bool alwaysHighQuaility, string name, int jobSeq,
        IEnumerable<int>? equips, Transform? root, string? unitAnimType, IVLObjectMaanger? manager, ObjectIdInfo info,
        bool realize)
        => new(alwaysHighQuaility, name, SoundSetType.LOCAL, jobSeq, 0, equips, 0, root, unitAnimType, manager, info,
            realize, false);

    /// <summary>Creates the model of a unit on foot. `highQuaility` has no effect; only `alwaysHighQuaility`
    /// counts.</summary>
    public static ZManagedUnitGameObject CreateUnitDisplay3(bool alwaysHighQuaility, string name,
        SoundSetType soundSetType, int jobSeq, IEnumerable<int>? equips, Transform? root, IVLObjectMaanger? manager,
        ObjectIdInfo info, bool realize, bool highQuaility)
        => CreateUnitDisplay4(alwaysHighQuaility, name, soundSetType, jobSeq, equips, 0, root, manager, info, realize,
            highQuaility);

    /// <summary>Creates a visual unit with the given type of sound set. It is mounted unless `rideIndex` is 0.
    /// `highQuaility` has no effect.</summary>
    public static ZManagedUnitGameObject CreateUnitDisplay4(bool alwaysHighQuaility, string name,
        SoundSetType soundSetType, int jobSeq, IEnumerable<int>? equips, int rideIndex, Transform? root,
        IVLObjectMaanger? manager, ObjectIdInfo info, bool realize, bool highQuaility)
        => new(alwaysHighQuaility, name, soundSetType, jobSeq, 0, equips, rideIndex, root, null, manager, info, realize,
            false);

    public static ZManagedUnitGameObject CreateUnitDisplayWithRide2(string name, SoundSetType soundSetType, int jobSeq,
        IEnumerable<int>? equips, int rideIndex, Transform? root, IVLObjectMaanger? manager)
        => new(false, name, soundSetType, jobSeq, 0, equips, rideIndex, root, null, manager, default, true, false);

    public static ZManagedUnitGameObject CreateUnitDisplayWithRide(bool alwaysHighQuaility, string name, int jobSeq,
        int equipModelIdx, IEnumerable<int>? equips, int rideIndex, Transform? root, IVLObjectMaanger? manager)
        => new(alwaysHighQuaility, name, SoundSetType.LOCAL, jobSeq, equipModelIdx, equips, rideIndex, root, null, manager,
            default, true, false);
}
