using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A bone's position, rotation and scale relative to its parent.</summary>
struct BonePose
{
    public Vector3 Position, Scale;
    public Quaternion Rotation;
}

/// <summary>The bones that an animation clip rotates, moves and scales, as indexes into the model's bones.</summary>
sealed class BoneMap(AnimationClip clip, Func<string, int> slotOf)
{
    public readonly int[] Rotated = [.. clip.rotatedBones.Select(slotOf)], Moved = [.. clip.movedBones.Select(slotOf)],
        Scaled = [.. clip.scaledBones.Select(slotOf)];
}

/// <summary>Blends the poses of several clips by weight. Call `Begin`, then `Add` for each clip, then `Flush` and
/// `Apply`. One instance is shared by all models, which use it in turn.</summary>
sealed class PoseMixer
{
    Vector4[] rotations = [];
    Vector3[] positions = [], scales = [];
    (float Rotation, float Position, float Scale)[] shares = [];
    BonePose[] result = [];
    int count;

    /// <summary>Starts a new blend from the rest pose.</summary>
    public void Begin(BonePose[] rest)
    {
        count = rest.Length;
        if (result.Length < count)
        {
            (rotations, positions, scales) = (new Vector4[count], new Vector3[count], new Vector3[count]);
            (shares, result) = (new (float, float, float)[count], new BonePose[count]);
        }
        rest.CopyTo(result, 0);
    }

    public void Add(AnimationClip clip, BoneMap map, float time, float share)
    {
        var at = clip.Wrap(time) * AnimationClip.PosesPerSecond;
        var step = (int)at;
        var fraction = at - step;
        AddRotations(clip, map.Rotated, step, fraction, share);
        Add(clip.positions, map.Moved, step, fraction, share, positions, isScale: false);
        Add(clip.scales, map.Scaled, step, fraction, share, scales, isScale: true);
    }

    void AddRotations(AnimationClip clip, int[] slots, int step, float fraction, float share)
    {
        var all = clip.rotations;
        var from = Math.Min(step * slots.Length, all.Length - slots.Length);
        var to = Math.Min(from + slots.Length, all.Length - slots.Length);
        for (var i = 0; i < slots.Length; i++)
        {
            var slot = slots[i];
            if (slot < 0)
                continue;
            var a = all[from + i].AsVector4();
            // `Lerp` takes the shorter turn, because successive rotations are stored with matching signs.
            var rotation = Vector4.Lerp(a, all[to + i].AsVector4(), fraction);
            ref var sum = ref rotations[slot];
            sum += Vector4.Dot(sum, rotation) < 0 ? rotation * -share : rotation * share;
            shares[slot].Rotation += share;
        }
    }

    void Add(Vector3[] all, int[] slots, int step, float fraction, float share, Vector3[] sums, bool isScale)
    {
        var from = Math.Min(step * slots.Length, all.Length - slots.Length);
        var to = Math.Min(from + slots.Length, all.Length - slots.Length);
        for (var i = 0; i < slots.Length; i++)
        {
            var slot = slots[i];
            if (slot < 0)
                continue;
            sums[slot] += Vector3.Lerp(all[from + i], all[to + i], fraction) * share;
            if (isScale)
                shares[slot].Scale += share;
            else
                shares[slot].Position += share;
        }
    }

    /// <summary>Blends the added clips into the pose. If `only` is given, changes only the bones whose element in it is
    /// true.</summary>
    public void Flush(float weight = 1, bool[]? only = null)
    {
        for (var i = 0; i < count; i++)
        {
            if (only == null || only[i])
                Blend(i, weight);
            (rotations[i], positions[i], scales[i], shares[i]) = (default, default, default, default);
        }
    }

    void Blend(int i, float weight)
    {
        ref var bone = ref result[i];
        var share = shares[i];
        if (share.Rotation > 0)
        {
            var before = bone.Rotation.AsVector4();
            var rest = before * (1 - share.Rotation * weight);
            bone.Rotation = Quaternion.Normalize((rotations[i] * weight + (Vector4.Dot(before, rotations[i]) < 0 ? -rest : rest))
                .AsQuaternion());
        }
        if (share.Position > 0)
            bone.Position = positions[i] * weight + bone.Position * (1 - share.Position * weight);
        if (share.Scale > 0)
            bone.Scale = scales[i] * weight + bone.Scale * (1 - share.Scale * weight);
    }

    /// <summary>Stores in `jumps` how far each bone is from its new pose. With this, `AddJumps` moves the bones there
    /// gradually.</summary>
    public void MeasureJumps(Transform?[] bones, BonePose[] jumps)
    {
        for (var i = 0; i < count; i++)
            jumps[i] = bones[i] is { IsDestroyed: false } bone
                ? new()
                {
                    Position = bone.LocalPosition - result[i].Position,
                    Rotation = bone.LocalRotation * Quaternion.Inverse(result[i].Rotation)
                }
                : new() { Rotation = Quaternion.Identity };
    }

    public void AddJumps(BonePose[] jumps, float share)
    {
        for (var i = 0; i < count; i++)
        {
            result[i].Position += jumps[i].Position * share;
            result[i].Rotation = Quaternion.Slerp(Quaternion.Identity, jumps[i].Rotation, share) * result[i].Rotation;
        }
    }

    public void Apply(Transform?[] bones)
    {
        for (var i = 0; i < count; i++)
            if (bones[i] is { IsDestroyed: false } bone)
                bone.SetLocal(result[i].Position, result[i].Rotation, result[i].Scale);
    }
}
