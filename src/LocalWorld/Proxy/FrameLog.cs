using System.Buffers.Binary;

namespace Larkfield.LocalWorld;

/// <summary>Stores the network frames that a client hasn't acknowledged yet, oldest first, to send them again after a
/// reconnect. Uses a single buffer, to avoid garbage collections.</summary>
sealed class FrameLog
{
    // In bytes. An empty buffer larger than this is released.
    const int LargestKept = 256 * 1024;

    byte[] bytes = [];
    int start;

    /// <summary>The total length of all stored network frames in bytes.</summary>
    public int Length { get; private set; }

    /// <summary>How many network frames are stored.</summary>
    public int Count { get; private set; }

    /// <summary>Adds a frame. Its first two bytes contain the length of the rest.</summary>
    public void Add(ReadOnlySpan<byte> frame)
    {
        var needed = Length + frame.Length;
        if (start + needed > bytes.Length)
        {
            var target = needed * 2 <= bytes.Length ? bytes : GC.AllocateUninitializedArray<byte>(needed * 2);
            bytes.AsSpan(start, Length).CopyTo(target);
            (bytes, start) = (target, 0);
        }
        frame.CopyTo(bytes.AsSpan(start + Length));
        Length = needed;
        Count++;
    }

    /// <summary>Removes the oldest `count` bytes. If these don't end exactly at the end of a frame, removes nothing and
    /// returns false.</summary>
    public bool TryDrop(ulong count)
    {
        if (count > (ulong)Length)
            return false;
        var (dropped, frames) = (0, 0);
        for (; dropped < (int)count; frames++)
            dropped += FrameLengthAt(dropped);
        if (dropped != (int)count)
            return false;
        start += dropped;
        Length -= dropped;
        Count -= frames;
        if (Length == 0 && bytes.Length > LargestKept)
            Clear();
        return true;
    }

    /// <summary>Returns copies of all frames that the client hasn't acknowledged yet, oldest first.</summary>
    public IEnumerable<byte[]> Frames()
    {
        for (var offset = 0; offset < Length; offset += FrameLengthAt(offset))
            yield return bytes.AsSpan(start + offset, FrameLengthAt(offset)).ToArray();
    }

    public void Clear()
    {
        bytes = [];
        start = Length = Count = 0;
    }

    int FrameLengthAt(int offset) => sizeof(ushort) + BinaryPrimitives.ReadUInt16LittleEndian(bytes.AsSpan(start + offset));
}
