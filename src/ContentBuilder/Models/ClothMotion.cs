using System.Numerics;

namespace Larkfield.ContentBuilder;

/// <summary>Simulates hair, capes and skirts, which follow the bones they are attached to. The tip of each cloth bone
/// is a mass on a spring.</summary>
sealed class ClothMotion(Bones bones, Rig rig)
{
    const int StepsAPose = 8;

    readonly Vector3[] speeds = new Vector3[bones.All.Count];
    readonly Vector3[] tips = new Vector3[bones.All.Count];
    bool isSettled;

    /// <summary>Calculates the rotations and positions of all cloth bones in a pose. Call this for each pose in order;
    /// `seconds` is the time between two poses.</summary>
    public void Follow(Quaternion[] turns, Vector3[] positions, Vector3 wind, float seconds)
    {
        foreach (var cloth in rig.Cloths)
            foreach (var bone in cloth.Bones)
                Follow(cloth, bone, turns, positions, cloth.Pushers.Length > 0 ? wind * 0.3f : wind, seconds);
        isSettled = true;
    }

    void Follow(Rig.Cloth cloth, int i, Quaternion[] turns, Vector3[] positions, Vector3 wind, float seconds)
    {
        var bone = bones.All[i];
        var parentTurn = turns[bone.Parent];
        positions[i] = positions[bone.Parent] + Vector3.Transform(bone.Start - bones.All[bone.Parent].Start, parentTurn);
        var rest = bone.End - bone.Start;
        var length = rest.Length();
        var wanted = positions[i] + Vector3.Transform(rest, Pushed(cloth, bone, parentTurn, turns));
        if (!isSettled)
            tips[i] = wanted;
        for (var step = 0; step < StepsAPose; step++)
        {
            var dt = seconds / StepsAPose;
            var force = (wanted - tips[i]) * cloth.Stiffness - speeds[i] * cloth.Damping
                + (wind + new Vector3(0, -9.8f * cloth.Weight, 0)) * length;
            speeds[i] += force * dt;
            var moved = tips[i] + speeds[i] * dt;
            var held = positions[i] + Vector3.Normalize(moved - positions[i]) * length;
            speeds[i] += (held - moved) / dt;
            tips[i] = held;
        }
        turns[i] = Between(Vector3.Transform(rest, parentTurn), tips[i] - positions[i]) * parentTurn;
    }

    // Returns the rotation to which a bone of the clothes swings back. Raised thighs push a skirt outwards.
    Quaternion Pushed(Rig.Cloth cloth, Bone bone, Quaternion parentTurn, Quaternion[] turns)
    {
        var rest = Vector3.Transform(bone.End - bone.Start, parentTurn);
        var outward = Vector3.Normalize((bone.Start - bones.All[bone.Parent].Start) with { Y = 0 } + new Vector3(0, 0, 1e-5f));
        outward = Vector3.Transform(outward, parentTurn);
        var (most, along) = (0f, Vector3.Zero);
        foreach (var pusher in cloth.Pushers)
        {
            var limb = bones.All[pusher];
            var direction = Vector3.Normalize(Vector3.Transform(limb.End - limb.Start, turns[pusher]));
            most = Math.Max(most, Vector3.Dot(direction, outward));
            along += (direction - outward * Vector3.Dot(direction, outward)) with { Y = 0 } / cloth.Pushers.Length;
        }
        return Between(rest, Vector3.Normalize(rest) + outward * most * 1.25f + along * 0.55f) * parentTurn;
    }

    static Quaternion Between(Vector3 from, Vector3 to)
    {
        var (a, b) = (Vector3.Normalize(from), Vector3.Normalize(to));
        var axis = Vector3.Cross(a, b);
        return Quaternion.Normalize(new(axis, 1 + Vector3.Dot(a, b) + 1e-6f));
    }
}
