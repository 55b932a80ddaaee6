namespace Larkfield.Engine;

public sealed partial class Animator
{
    static readonly PoseMixer mixer = new();

    Transform?[] bones = [];
    BonePose[] rest = [];

    // The frame in which a camera last saw something that these bones move.
    int lastSeen = int.MinValue;
    bool isPoseOld;

    /// <summary>A camera is about to draw the figure. One that comes into view must not show the pose in which it left.</summary>
    internal void TellSeen()
    {
        lastSeen = Clock.Frame;
        if (isPoseOld && graph != null)
            Pose(0);
    }

    // After a change of clips: how far each bone would have jumped, which is taken back bit by bit.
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

    // A bone that was bound before keeps its pose at rest: it may be in the middle of a movement now.
    void FindBones(AnimationGraph plan)
    {
        var (oldBones, oldRest) = (bones, rest);
        bones = new Transform?[plan.Bones.Count];
        rest = new BonePose[bones.Length];
        for (var i = 0; i < bones.Length; i++)
        {
            rest[i].Turn = System.Numerics.Quaternion.Identity;
            if (Object.FindBone(plan.Bones[i]) is not { } bone)
                continue;
            bones[i] = bone.Transform;
            var known = Array.IndexOf(oldBones, bones[i]);
            rest[i] = known >= 0 ? oldRest[known] : new()
            {
                Place = bone.Transform.LocalPosition, Turn = bone.Transform.LocalRotation, Size = bone.Transform.LocalScale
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
