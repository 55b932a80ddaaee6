namespace Larkfield.Engine;

public sealed partial class Animator
{
    static readonly PoseMixer mixer = new();

    Transform?[] bones = [];
    BonePose[] rest = [];

    /// The frame in which a camera last saw something that these bones move.
    internal int LastSeen = int.MinValue;

    bool IsSeen => MovesUnseen || LastSeen == int.MinValue || Clock.Frame - LastSeen < 3;

    /// A bone that was bound before keeps its pose at rest: it may be in the middle of a movement now.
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
            rest[i] = known >= 0 ? oldRest[known] : new() { Place = bone.Transform.LocalPosition, Turn = bone.Transform.LocalRotation, Size = bone.Transform.LocalScale };
        }
        foreach (var layer in layers)
            layer.FindBones(bones);
    }

    void Pose()
    {
        if (bones.Length == 0)
            return;
        mixer.Begin(rest);
        foreach (var layer in layers)
            layer.Mix();
        mixer.Apply(bones);
    }
}
