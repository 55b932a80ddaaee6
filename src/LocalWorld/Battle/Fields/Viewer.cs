using System.Buffers.Binary;
using System.IO.Compression;

namespace Larkfield.LocalWorld.Battle;

/// <summary>A client's view of a field: the units that it knows, and the messages that it receives in this
/// step.</summary>
public sealed class Viewer
{
    const int PlainLimit = 512, Quality = 1, Window = 16;
    const byte TimeMark = 19, PreviewMark = 126, Block = 0;

    readonly WireWriter messages = new();
    byte[] packet = new byte[1024];
    int packetLength;

    /// <summary>The codes of the messages to keep when the effects of a skill are recorded. Null for a real client,
    /// which gets all messages.</summary>
    public IReadOnlySet<byte>? Records { get; init; }

    /// <summary>The bytes to send to the client after each simulation step of the field: the step's duration, and its
    /// messages, if any.</summary>
    public ReadOnlySpan<byte> Packet => packet.AsSpan(0, packetLength);

    internal HeroUnit Hero { get; set; } = null!;
    internal HashSet<Unit> Seen { get; } = [];
    internal bool IsClosed { get; set; }

    internal void Send(WireWriter message)
    {
        if (!IsClosed && Records?.Contains(message.Written[0]) != false)
            messages.Raw(message.Written);
    }

    internal void EndStep()
    {
        const int markLength = 3, blockHead = 5;
        var room = markLength + blockHead + BrotliEncoder.GetMaxCompressedLength(messages.Length);
        if (packet.Length < room)
            packet = new byte[room * 2];
        packet[0] = Records == null ? TimeMark : PreviewMark;
        BinaryPrimitives.WriteUInt16LittleEndian(packet.AsSpan(1), Field.StepTime);
        var rest = packet.AsSpan(markLength);
        if (messages.Length > PlainLimit && Records == null
            && BrotliEncoder.TryCompress(messages.Written, rest[blockHead..], out var size, Quality, Window))
        {
            rest[0] = Block;
            BinaryPrimitives.WriteInt32LittleEndian(rest[1..], size);
            packetLength = markLength + blockHead + size;
        }
        else
        {
            messages.Written.CopyTo(rest);
            packetLength = markLength + messages.Length;
        }
        messages.Clear();
    }
}
