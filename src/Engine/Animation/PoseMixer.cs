using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Where a bone stands against its parent.</summary>
struct BonePose
{
    public Vector3 Place, Size;
    public Quaternion Turn;
}

/// <summary>Which bones a clip moves, as places in a list of bones.</summary>
sealed class BoneMap(AnimationClip clip, Func<string, int> slotOf)
{
    public readonly int[] Turning = [.. clip.turning.Select(slotOf)], Moving = [.. clip.moving.Select(slotOf)],
        Growing = [.. clip.growing.Select(slotOf)];
}

/// <summary>Blends poses of several clips, each with its share. One serves all models, one after the other.</summary>
sealed class PoseMixer
{
    Vector4[] turns = [];
    Vector3[] places = [], sizes = [];
    (float Turn, float Place, float Size)[] shares = [];
    BonePose[] result = [];
    int count;

    /// <summary>Begins with the pose at rest.</summary>
    public void Begin(BonePose[] rest)
    {
        count = rest.Length;
        if (result.Length < count)
        {
            (turns, places, sizes) = (new Vector4[count], new Vector3[count], new Vector3[count]);
            (shares, result) = (new (float, float, float)[count], new BonePose[count]);
        }
        rest.CopyTo(result, 0);
    }

    public void Add(AnimationClip clip, BoneMap map, float time, float share)
    {
        var at = clip.Wrap(time) * AnimationClip.PosesPerSecond;
        var step = (int)at;
        var part = at - step;
        AddTurns(clip, map.Turning, step, part, share);
        Add(clip.places, map.Moving, step, part, share, places, isSize: false);
        Add(clip.sizes, map.Growing, step, part, share, sizes, isSize: true);
    }

    void AddTurns(AnimationClip clip, int[] slots, int step, float part, float share)
    {
        var all = clip.turns;
        var from = Math.Min(step * slots.Length, all.Length - slots.Length);
        var to = Math.Min(from + slots.Length, all.Length - slots.Length);
        for (var i = 0; i < slots.Length; i++)
        {
            var slot = slots[i];
            if (slot < 0)
                continue;
            var a = all[from + i].AsVector4();
            // Neighbours are kept on the same side and near each other.
            var turn = Vector4.Lerp(a, all[to + i].AsVector4(), part);
            ref var sum = ref turns[slot];
            sum += Vector4.Dot(sum, turn) < 0 ? turn * -share : turn * share;
            shares[slot].Turn += share;
        }
    }

    void Add(Vector3[] all, int[] slots, int step, float part, float share, Vector3[] sums, bool isSize)
    {
        var from = Math.Min(step * slots.Length, all.Length - slots.Length);
        var to = Math.Min(from + slots.Length, all.Length - slots.Length);
        for (var i = 0; i < slots.Length; i++)
        {
            var slot = slots[i];
            if (slot < 0)
                continue;
            sums[slot] += Vector3.Lerp(all[from + i], all[to + i], part) * share;
            if (isSize)
                shares[slot].Size += share;
            else
                shares[slot].Place += share;
        }
    }

    /// <summary>Lays what was added over the pose so far: all of it, or as much as `weight` says, and only on some
    /// bones. What no clip moved stays.</summary>
    public void Flush(float weight = 1, bool[]? only = null)
    {
        for (var i = 0; i < count; i++)
        {
            if (only == null || only[i])
                Lay(i, weight);
            (turns[i], places[i], sizes[i], shares[i]) = (default, default, default, default);
        }
    }

    void Lay(int i, float weight)
    {
        ref var bone = ref result[i];
        var share = shares[i];
        if (share.Turn > 0)
        {
            var before = bone.Turn.AsVector4();
            var rest = before * (1 - share.Turn * weight);
            bone.Turn = Quaternion.Normalize((turns[i] * weight + (Vector4.Dot(before, turns[i]) < 0 ? -rest : rest))
                .AsQuaternion());
        }
        if (share.Place > 0)
            bone.Place = places[i] * weight + bone.Place * (1 - share.Place * weight);
        if (share.Size > 0)
            bone.Size = sizes[i] * weight + bone.Size * (1 - share.Size * weight);
    }

    /// <summary>From the pose as it is now to where the bones still are.</summary>
    public void MeasureJumps(Transform?[] bones, BonePose[] jumps)
    {
        for (var i = 0; i < count; i++)
            jumps[i] = bones[i] is { IsDestroyed: false } bone
                ? new() { Place = bone.LocalPosition - result[i].Place,
                    Turn = bone.LocalRotation * Quaternion.Inverse(result[i].Turn) }
                : new() { Turn = Quaternion.Identity };
    }

    public void AddJumps(BonePose[] jumps, float share)
    {
        for (var i = 0; i < count; i++)
        {
            result[i].Place += jumps[i].Place * share;
            result[i].Turn = Quaternion.Slerp(Quaternion.Identity, jumps[i].Turn, share) * result[i].Turn;
        }
    }

    public void Apply(Transform?[] bones)
    {
        for (var i = 0; i < count; i++)
            if (bones[i] is { IsDestroyed: false } bone)
                bone.SetLocal(result[i].Place, result[i].Turn, result[i].Size);
    }
}
