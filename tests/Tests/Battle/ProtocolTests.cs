using System.Collections;
using System.IO.Compression;
using System.Numerics;
using System.Reflection;
using System.Text.Json;
using Larkfield.LocalWorld;
using Larkfield.Tests.Engine;
using vq;

namespace Larkfield.Tests.Battle;

/// <summary>Tests that the client and server can read each other's messages, and that both handle invalid
/// bytes.</summary>
public sealed class ProtocolTests : EngineTest
{
    const byte Next = 0xEE;

    static readonly JsonSerializerOptions AllFields = new() { IncludeFields = true, IgnoreReadOnlyProperties = true };

    [Fact]
    public void Every_server_message_arrives_as_it_was_written()
    {
        var codes = Enumerable.Range(0, 256).Where(code => ServerPacket.Table.Types[code] != null).ToList();
        Assert.Equal(Enumerable.Range(1, 141).Except([104, 115]), codes);
        foreach (var code in codes)
        {
            var message = (IServerMessage)Filled(ServerPacket.Table.Types[code]!, new(code));
            var from = new BinaryReader(new MemoryStream(new WireWriter().Message(message).Byte(Next).ToArray()));
            AssertSame(message, ServerPacket.Decode(from, from.ReadByte()));
            Assert.Equal((Next, from.BaseStream.Length), (from.ReadByte(), from.BaseStream.Position));
        }
    }

    [Fact]
    public void Every_client_message_arrives_as_it_was_written()
    {
        var codes = Enumerable.Range(0, 256).Where(code => ClientPacket.Table.Types[code] != null).ToList();
        Assert.Equal(Enumerable.Range(1, 39).Except([11, 26, 31, 34, 36]), codes);
        foreach (var code in codes)
        {
            var message = (IClientMessage)Filled(ClientPacket.Table.Types[code]!, new(code));
            var bytes = new MemoryStream();
            message.EncodePacket(new(bytes));
            var from = new WireReader((byte[])[.. bytes.ToArray(), Next]);
            AssertSame(message, ClientMessages.Read(from));
            Assert.Equal((Next, 0), (from.Byte(), from.Remaining));
        }
    }

    [Theory]
    [InlineData(typeof(VMsgUnitInfo), 145)]
    [InlineData(typeof(VMsgObjectInfo), 52)]
    [InlineData(typeof(VMsgCloseLoading), 1)]
    public void Empty_messages_have_their_known_lengths(Type type, int length)
        => Assert.Equal(length, new WireWriter().Message((IServerMessage)Activator.CreateInstance(type)!).Length);

    [Fact]
    public void Points_round_down_and_swap_their_axes()
    {
        Assert.Equal("(1234, -1, 500)", new GPoint(new Vector3(1.2345f, 0.5f, -0.0001f)).ToString());
        Assert.Equal(new(1, 3, 2), new GPoint(1000, 2000, 3000).toVector3);
        Assert.Equal("(3, -3, 2)", GPoint.Lerp(default, new(10, -10, 7), 1, 3).ToString());
        Assert.Equal((90, 5), (new GPoint(0, 5, 0).angle2D, new GPoint(3, 4, 99).maginitude2D));
    }

    [Fact]
    public void Blocks_nest_and_a_damaged_one_loses_only_its_own_rest()
    {
        byte[] inner = Block([.. Gone(2), .. Gone(3)], padding: 5000), damaged = Block([.. Gone(6), 17, 1]);
        var read = Read([.. Gone(1), .. Block([.. inner, .. Gone(4)], padding: 7), .. Gone(5), .. damaged, 104, .. Gone(7)]);
        Assert.Equal([1, 2, 3, 4, 5, 6, null, 7], read.Select(message => (message as VMsgObjectDestroyed)?.ObjectId));
        Assert.Collection(Errors, line => Assert.Contains("damaged after code 17", line), line => Assert.Contains("104", line));
    }

    public static TheoryData<string, byte[]> Nonsense => new()
    {
        { "a truncated message", [17, 1, 0] },
        { "a text of 2 GB", [73, 0xFF, 0xFF, 0xFF, 0xFF, 0x07, 1, 2, 3] },
        { "an array of 2 G", [64, 1, 0, 0, 0, 0xFF, 0xFF, 0xFF, 0xFF, 0x07, 1, 2, 3, 4] },
        { "a negative count", [103, 0xFF, 0xFF, 0xFF, 0xFF, 0x0F, .. Gone(2)] },
        { "a negative block", [0, 0xFF, 0xFF, 0xFF, 0xFF, .. Gone(2)] },
        { "a block of 2 GB", [0, 0xFF, 0xFF, 0xFF, 0x7F, .. Gone(2)] },
        { "deep blocks", [.. Enumerable.Range(0, 200).Aggregate(Gone(2), (bytes, _) => Block(bytes)), .. Gone(2)] },
        { "a flood of messages", [.. Block([.. Enumerable.Repeat((byte)118, 5_000_000)]), .. Gone(2)] },
        { "a flood of bytes", [.. Block([139, 0, 0xFF, 0xFF, 0xFF, 0xFF, 0x07, .. new byte[100 << 20]]), .. Gone(2)] },
    };

    [Theory, MemberData(nameof(Nonsense), DisableDiscoveryEnumeration = true)]
    public void Nonsense_ends_the_reader_with_a_log_line_and_bounded_memory(string what, byte[] bytes)
    {
        var before = GC.GetAllocatedBytesForCurrentThread();
        var read = Read([.. Gone(1), .. bytes]);
        var limit = what == "a flood of bytes" ? 5L * BattleStreamReader.MostBlockBytes : 8 << 20;
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, limit);
        Assert.Equal(1u, Assert.Single(read.OfType<VMsgObjectDestroyed>()).ObjectId);
        Assert.Contains("can't be read after code", Assert.Single(Errors));
    }

    [Fact]
    public void The_end_of_the_stream_is_no_error()
    {
        Assert.Single(Read(Gone(1)));
        Assert.Empty(Errors);
    }

    [Fact]
    public void Steps_are_released_as_far_apart_as_the_server_played_them_unless_they_are_far_behind()
    {
        var connection = new KBattleNetConnect();
        void Arrive(params uint[] steps)
        {
            foreach (var step in steps)
            {
                connection.Receive(new VMsgTimeElapsed { Elapsed = 50 });
                connection.Receive(new VMsgObjectDestroyed { ObjectId = step });
            }
        }
        string After(double seconds)
        {
            Step(1, seconds);
            connection.UpdateClientTick();
            var released = "";
            while (connection.GetMessage() is VMsgObjectDestroyed message)
                released += message.ObjectId;
            return released;
        }

        connection.Receive(new VMsgObjectDestroyed());
        Arrive(1, 2);
        Assert.Equal(["0", "", "1", "", "2"], [After(0.01), After(0.04), After(0.02), After(0.04), After(0.02)]);
        // This message belongs to a time step that has already begun, so it must be available at once.
        connection.Receive(new VMsgObjectDestroyed { ObjectId = 2 });
        Assert.Equal("2", After(0.001));

        Arrive(3, 4, 5, 6, 7, 8);
        Assert.Equal(["34", "", "5"], [After(0.001), After(0.04), After(0.02)]);
        connection.holdNetwork = true;
        Assert.Equal("", After(0.06) + After(0.06));
        connection.holdNetwork = false;
        Assert.Equal("67", After(0.001));
    }

    static byte[] Gone(uint id) => [17, .. BitConverter.GetBytes(id)];

    // Creates a compressed block with `padding` unused bytes after the compressed data.
    static byte[] Block(byte[] plain, int padding = 0)
    {
        var packed = new MemoryStream();
        using (var brotli = new BrotliStream(packed, CompressionLevel.Fastest, leaveOpen: true))
            brotli.Write(plain);
        return [0, .. BitConverter.GetBytes((int)packed.Length + padding), .. packed.ToArray(), .. new byte[padding]];
    }

    static List<object?> Read(byte[] bytes)
    {
        var (read, stream) = (new List<object?>(), new MemoryStream(bytes));
        new BattleStreamReader(read.Add).Run(stream);
        // The reader must close the stream, or the thread that writes to it could wait forever.
        Assert.False(stream.CanRead);
        return read;
    }

    static void AssertSame(object written, object? read)
    {
        Assert.IsType(written.GetType(), read);
        Assert.Equal(JsonSerializer.Serialize(written, AllFields), JsonSerializer.Serialize(read, AllFields));
    }

    // Creates an object with random values in all fields. Numbers may be negative, and the lengths of texts and lists
    // take more than one byte.
    static object Filled(Type type, Random random, int count = 300)
    {
        object Inner(Type inner) => Filled(inner, random, count: 2);
        if (type == typeof(string))
            return new string('종', count / 2) + random.Next();
        if (type == typeof(bool))
            return random.Next(4) > 0;
        if (type == typeof(float))
            return -random.NextSingle();
        if (type.IsPrimitive)
        {
            var bytes = new byte[8];
            random.NextBytes(bytes);
            bytes[1] |= 0x80;
            bytes[3] |= 0x80;
            bytes[7] |= 0x80;
            return type == typeof(byte) ? bytes[0]
                : typeof(BitConverter).GetMethod("To" + type.Name, [typeof(byte[]), typeof(int)])!.Invoke(null, [bytes, 0])!;
        }
        if (type.IsArray)
        {
            var array = Array.CreateInstanceFromArrayType(type, count);
            for (var i = 0; i < count; i++)
                array.SetValue(Inner(type.GetElementType()!), i);
            return array;
        }
        var filled = Activator.CreateInstance(type)!;
        if (filled is IDictionary map)
            for (var i = 0; i < count; i++)
                map[Inner(type.GenericTypeArguments[0])] = Inner(type.GenericTypeArguments[1]);
        else
            foreach (var field in type.GetFields(BindingFlags.Public | BindingFlags.Instance))
                field.SetValue(filled, Filled(field.FieldType, random, count));
        return filled;
    }
}
