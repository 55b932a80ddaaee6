namespace Larkfield.Engine;

public sealed partial class Animator
{
    static readonly PoseMixer mixer = new();

    Transform?[] bones = [];
    BonePose[] rest = [];

    // The last frame in which a camera saw the figure.
    int lastSeen = int.MinValue;
    bool isPoseOld;

    /// <summary>Called before a camera draws the figure. Updates the bones if they are out of date, because they aren't
    /// updated while no camera sees the figure.</summary>
    internal void TellSeen()
    {
        lastSeen = Clock.Frame;
        if (isPoseOld && graph != null)
            Pose(0);
    }

    // How many seconds the bones take to move to their new pose after the set of clips has changed.
    const float EasingTime = 0.3f;
    BonePose[] jumps = [];
    float easing;
    bool measuresJumps;

    void BeginEasing()
    {
        if (jumps.Length != bones.Length)
            jumps = new BonePose[bones.Length];
        (easing, measuresJumps) = (1, true);
    }

    bool IsSeen => MovesUnseen || lastSeen == int.MinValue || Clock.Frame - lastSeen < 3;

    // Finds the model's bones. Bones found earlier keep their rest pose, because an animation may be moving them now.
    void FindBones(AnimationGraph plan)
    {
        var (oldBones, oldRest) = (bones, rest);
        bones = new Transform?[plan.Bones.Count];
        rest = new BonePose[bones.Length];
        for (var i = 0; i < bones.Length; i++)
        {
            rest[i].Rotation = System.Numerics.Quaternion.Identity;
            if (Object.FindBone(plan.Bones[i]) is not { } bone)
                continue;
            bones[i] = bone.Transform;
            var known = Array.IndexOf(oldBones, bones[i]);
            rest[i] = known >= 0 ? oldRest[known] : new()
            {
                Position = bone.Transform.LocalPosition, Rotation = bone.Transform.LocalRotation, Scale = bone.Transform.LocalScale
            };
        }
        foreach (var layer in layers)
            layer.MakeBoneMask(bones);
    }

    void Pose(float seconds)
    {
        isPoseOld = false;
        if (bones.Length == 0)
            return;
        mixer.Begin(rest);
        foreach (var layer in layers)
            layer.Mix();
        if (easing > 0)
            Ease(seconds);
        mixer.Apply(bones);
    }

    void Ease(float seconds)
    {
        if (measuresJumps)
            mixer.MeasureJumps(bones, jumps);
        else
            easing = Math.Max(0, easing - seconds / EasingTime);
        measuresJumps = false;
        mixer.AddJumps(jumps, easing * easing * (3 - 2 * easing));
    }
}
