using System.Collections.Concurrent;
using System.Reflection;
using Larkfield;

namespace vq;

/// <summary>The code byte that precedes a message's fields and identifies its type. Server and client messages have
/// separate codes.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class CodeAttribute(byte code) : Attribute
{
    public byte Code => code;
}

/// <summary>A battle message: a record with a `CodeAttribute`.</summary>
public interface IPacketEncoder : IBattleRecord
{
    /// <summary>Writes the message's code byte, then its fields.</summary>
    void EncodePacket(BinaryWriter to) => PacketTable.Encode(this, to);
}

public interface IServerMessage : IPacketEncoder;

public interface IClientMessage : IPacketEncoder;

public static class ServerPacket
{
    internal static readonly PacketTable Table = new(typeof(IServerMessage));

    /// <summary>Reads a message into a new object, which its handler may keep. For an unknown code it reads nothing and
    /// returns null.</summary>
    public static object? Decode(BinaryReader r, byte c) => Table.Decode(r, c);
}

[UnusedHere]
public static class ClientPacket
{
    internal static readonly PacketTable Table = new(typeof(IClientMessage));

    public static object? Decode(BinaryReader r, byte c) => Table.Decode(r, c);
}

/// <summary>The message types of one direction, from the server or from the client, by their codes.
/// Thread-safe.</summary>
sealed class PacketTable
{
    static readonly ConcurrentDictionary<Type, (byte Code, Action<BinaryWriter, object> Write)> writers = [];

    readonly Func<BinaryReader, object>?[] readers = new Func<BinaryReader, object>?[256];

    public PacketTable(Type direction)
    {
        foreach (var type in direction.Assembly.GetTypes().Where(type => type.IsClass && type.IsAssignableTo(direction)))
            if (type.GetCustomAttribute<CodeAttribute>() is { } code)
                Types[code.Code] = type;
    }

    public Type?[] Types { get; } = new Type?[256];

    public object? Decode(BinaryReader from, byte code)
    {
        if (readers[code] is { } read)
            return read(from);
        return Types[code] is { } type ? (readers[code] = BattleCodec.ReaderOf(type))(from) : null;
    }

    public static void Encode(IPacketEncoder message, BinaryWriter to)
    {
        var (code, write) = writers.GetOrAdd(message.GetType(),
            type => (type.GetCustomAttribute<CodeAttribute>()!.Code, BattleCodec.WriterOf(type)));
        to.Write(code);
        write(to, message);
    }
}
