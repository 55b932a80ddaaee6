/*
 * Checks VLUtil's binary formats against exact bytes, written as hex. Written collects what a
 * writer produces and Reader opens given bytes, so most tests check each direction by itself and a
 * matching mistake in both can't hide. Lengths come in two forms, groups of seven bits and runs of
 * 255, and a type may be written in one and read in the other. Further tests cover counts that are
 * too large, direction angles and the comparison of byte arrays.
 */
using System.Numerics;
using System.Text;

namespace Larkfield.Tests.Core;

public class WireTests
{
    /// <summary>
    /// Each byte holds seven bits, lowest first, and its top bit says that more follow. 300 is 2 *
    /// 128 + 44, so it becomes 44 with the top bit set, AC, and then 02.
    /// </summary>
    [Theory]
    [InlineData(0, "00")]
    [InlineData(127, "7F")]
    [InlineData(128, "8001")]
    [InlineData(255, "FF01")]
    [InlineData(300, "AC02")]
    [InlineData(510, "FE03")]
    [InlineData(ulong.MaxValue, "FFFFFFFFFFFFFFFFFF01")]
    public void Unsigned_groups(ulong value, string bytes) => Cultures.Each(() =>
    {
        Assert.Equal(bytes, Written(w => VLUtil.WriteULEB128(w, value)));
        Assert.Equal(value, VLUtil.ReadULEB128(Reader(bytes)));
    });

    [Theory]
    [InlineData("808000", 0)]
    // The last bit belongs at position 70, which doesn't exist in 64 bits. C# shifts it by 6 instead.
    [InlineData("8080808080808080808001", 64)]
    public void Unsigned_groups_beyond_need(string bytes, ulong value) => Assert.Equal(value, VLUtil.ReadULEB128(Reader(bytes)));

    /// <summary>
    /// Bit 6 of the last byte is the sign. 64 would fit in seven bits, but 40 alone reads as -64,
    /// so a second byte 00 has to follow.
    /// </summary>
    [Theory]
    [InlineData(0, "00")]
    [InlineData(63, "3F")]
    [InlineData(64, "C000")]
    [InlineData(-1, "7F")]
    [InlineData(-64, "40")]
    [InlineData(-65, "BF7F")]
    [InlineData(long.MaxValue, "FFFFFFFFFFFFFFFFFF00")]
    [InlineData(long.MinValue, "8080808080808080807F")]
    public void Signed_groups(long value, string bytes) => Cultures.Each(() =>
    {
        Assert.Equal(bytes, Written(w => VLUtil.WriteSLEB128(w, value)));
        Assert.Equal(value, VLUtil.ReadSLEB128(Reader(bytes)));
    });

    /// <summary>
    /// The length is the sum of all bytes up to the first one below 255. 600 is 255 + 255 + 90. A
    /// multiple of 255 needs a closing 00, or the reader would go on into the data.
    /// </summary>
    [Theory]
    [InlineData(0, "00")]
    [InlineData(127, "7F")]
    [InlineData(128, "80")]
    [InlineData(254, "FE")]
    [InlineData(255, "FF00")]
    [InlineData(509, "FFFE")]
    [InlineData(510, "FFFF00")]
    [InlineData(511, "FFFF01")]
    [InlineData(600, "FFFF5A")]
    public void Runs_of_255(int length, string bytes) => Cultures.Each(() =>
    {
        Assert.Equal(bytes, Written(w => VLUtil.WriteLength(w, length)));
        Assert.Equal(length, VLUtil.ReadLength(Reader(bytes)));
    });

    /// <summary>
    /// Both forms are the same byte below 128, so only longer data shows the difference. 600 is
    /// written as FFFF5A but read from D804, which is 4 * 128 + 88. Byte arrays use groups both
    /// ways.
    /// </summary>
    [Fact]
    public void Counts_are_written_as_runs_and_read_as_groups() => Cultures.Each(() =>
    {
        // 600 bytes in UTF-8, so the length needs more than one byte.
        var text = string.Concat(Enumerable.Repeat("가나", 100));
        var utf8 = Convert.ToHexString(Encoding.UTF8.GetBytes(text));
        Assert.Equal("FFFF5A" + utf8, Written(w => VLUtil.WriteString(w, text)));
        Assert.Equal(text, VLUtil.ReadStringI(Reader("D804" + utf8)));

        var numbers = Enumerable.Range(0, 200).Select(i => (ushort)i).ToArray();
        var body = string.Concat(numbers.Select(n => $"{n:X2}00"));
        Assert.Equal("C8" + body, Written(w => VLUtil.Write(w, numbers, w.Write)));
        var reader = Reader("C801" + body);
        Assert.Equal(numbers, VLUtil.ReadArray(reader, reader.ReadUInt16));

        var bytes = new byte[200];
        Assert.Equal("C801" + Convert.ToHexString(bytes), Written(w => VLUtil.WriteByteArray(w, bytes)));
        Assert.Equal(bytes, VLUtil.ReadByteArray(Reader("C801" + Convert.ToHexString(bytes))));
    });

    /// <summary>
    /// Null can't be told from empty after a round trip: both are written as a zero count, and the
    /// readers return something empty, not null.
    /// </summary>
    [Fact]
    public void Absent_and_empty_are_one()
    {
        Assert.Equal("00", Written(w => VLUtil.WriteString(w, null)));
        Assert.Equal("00", Written(w => VLUtil.WriteString(w, "")));
        Assert.Equal("00", Written(w => VLUtil.Write<int>(w, null, w.Write)));
        Assert.Equal("00", Written(w => VLUtil.Write<byte, int>(w, null, w.Write, w.Write)));
        Assert.Equal("", VLUtil.ReadStringI(Reader("00")));
        Assert.Same(VLUtil.emptybyte, VLUtil.ReadByteArray(Reader("00")));
        var reader = Reader("0000");
        Assert.Empty(VLUtil.ReadArray(reader, reader.ReadInt32));
        Assert.Empty(VLUtil.ReadDic(reader, reader.ReadByte, reader.ReadInt32));
    }

    [Fact]
    public void A_key_sent_twice_keeps_the_last_value()
    {
        Assert.Equal("02" + "0101" + "0200",
            Written(w =>
                VLUtil.Write(w, new() { [1] = true, [2] = false }, (byte k) => w.Write(k), (bool v) => w.Write(v))));
        // The pairs are 1 to 2, 1 to 3 and 4 to 5. A repeated key replaces the value and doesn't
        // throw.
        var reader = Reader("03" + "01000000" + "02000000" + "01000000" + "03000000" + "04000000" + "05000000");
        Assert.Equal(new Dictionary<int, int> { [1] = 3, [4] = 5 }, VLUtil.ReadDic(reader, reader.ReadInt32, reader.ReadInt32));
        // As groups this is 4,294,967,295, too large for an int count.
        reader = Reader("FFFFFFFF0F");
        Assert.Throws<InvalidDataException>(() => VLUtil.ReadDic(reader, reader.ReadInt32, reader.ReadInt32));
    }

    public static TheoryData<string, Func<BinaryReader, object>> Readers => new()
    {
        { "array", r => VLUtil.ReadArray(r, r.ReadInt32) },
        { "bytes", VLUtil.ReadByteArray },
        { "text", VLUtil.ReadStringI },
        { "map", r => VLUtil.ReadDic(r, r.ReadInt32, r.ReadInt32) },
    };

    /// <summary>
    /// The count is 2,147,483,647, but only five bytes follow. A reader that reserved room for the
    /// whole count would exceed the limit or run out of memory, so room has to grow with the data
    /// that arrives. The rows hold delegates, which can't be serialized, so they are listed only
    /// when the test runs.
    /// </summary>
    [Theory, MemberData(nameof(Readers), DisableDiscoveryEnumeration = true)]
    public void A_count_without_data_fails_before_it_takes_memory(string what, Func<BinaryReader, object> read)
    {
        var before = GC.GetAllocatedBytesForCurrentThread();
        Assert.Throws<EndOfStreamException>(() => read(Reader("FFFFFFFF07" + "0000000000")));
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 200_000);
        if (what != "map") Assert.Throws<InvalidDataException>(() => read(Reader("FFFFFFFF0F")));
    }

    [Fact]
    public void Long_data_grows_to_its_exact_size()
    {
        // An odd size makes it unlikely that a growing buffer ends up exactly full, so a missing
        // cut at the end would show.
        var data = Enumerable.Range(0, 100_001).Select(i => (byte)i).ToArray();
        var sent = Written(w => VLUtil.WriteByteArray(w, data));
        Assert.Equal(data, VLUtil.ReadByteArray(Reader(sent)));
        var reader = Reader(sent);
        Assert.Equal(data, VLUtil.ReadArray(reader, reader.ReadByte));
    }

    /// <summary>
    /// The value is zero, and still the sixth byte is too many. ReadULEB128 is more lenient with
    /// needless groups.
    /// </summary>
    [Fact]
    public void A_text_length_of_six_groups_is_refused()
        => Assert.Throws<FormatException>(() => VLUtil.ReadStringI(Reader("808080808000")));

    /// <summary>
    /// A direction is in tenths of a degree and turns the other way than yaw: yaw is 90 - direction
    /// / 10, so -900 gives 180.
    /// </summary>
    [Theory]
    [InlineData(0, 90)]
    [InlineData(900, 0)]
    [InlineData(450, 45)]
    [InlineData(-900, 180)]
    public void Directions_turn_about_the_vertical_axis(short direction, float yaw)
    {
        // Compares where the rotation points, since a quaternion and its negative are the same
        // rotation.
        var ahead = Vector3.Transform(Vector3.UnitZ, VLUtil.FromDAngle(direction));
        var expected = new Vector3(MathF.Sin(yaw * MathF.PI / 180), 0, MathF.Cos(yaw * MathF.PI / 180));
        Assert.InRange(Vector3.Distance(expected, ahead), 0, 1e-5f);
    }

    [Fact]
    public void Byte_arrays_compare_by_content()
    {
        Assert.True(VLUtil.memcmp(null, null));
        // Unlike in the wire format, null and empty differ here.
        Assert.False(VLUtil.memcmp(null, []));
        Assert.True(VLUtil.memcmp([], []));
        Assert.True(VLUtil.memcmp([1, 2], [1, 2]));
        Assert.False(VLUtil.memcmp([1, 2], [1, 3]));
        Assert.False(VLUtil.memcmp([1, 2], [1]));
    }

    static string Written(Action<BinaryWriter> write)
    {
        var stream = new MemoryStream();
        write(new BinaryWriter(stream));
        // ToArray returns only the bytes written, without the unused rest of the stream's buffer.
        return Convert.ToHexString(stream.ToArray());
    }

    static BinaryReader Reader(string hex) => new(new MemoryStream(Convert.FromHexString(hex)));
}
