using Larkfield.LocalWorld;

namespace Larkfield.Tests.Server;

public class WireTests
{
    static string Hex(Func<WireWriter, WireWriter> write) => Convert.ToHexString(write(new()).Written);
    static WireReader From(string hex) => new(Convert.FromHexString(hex));
    static string Long(int count) => new('a', count);

    [Fact]
    public void Writes_what_the_client_reads()
    {
        Assert.Equal("00", Hex(w => w.Leb(0)));
        Assert.Equal("8001", Hex(w => w.Leb(128)));
        Assert.Equal("AC02", Hex(w => w.Leb(300)));
        Assert.Equal("FFFFFFFFFFFFFFFFFF01", Hex(w => w.Leb(ulong.MaxValue)));
        Assert.Equal("3F", Hex(w => w.SignedLeb(63)));
        Assert.Equal("C000", Hex(w => w.SignedLeb(64)));
        Assert.Equal("7F", Hex(w => w.SignedLeb(-1)));
        Assert.Equal("40", Hex(w => w.SignedLeb(-64)));
        Assert.Equal("BF7F", Hex(w => w.SignedLeb(-65)));
        Assert.Equal("00", Hex(w => w.Text(null)));
        Assert.StartsWith("C80161", Hex(w => w.Text(Long(200))));
        Assert.Equal("0203000400", Hex(w => w.Array<short>([3, 4], (w, n) => w.Short(n))));
        Assert.StartsWith("C801", Hex(w => w.Array(new byte[200], (w, n) => w.Byte(n))));
        Assert.Equal("0107FEFFFFFF",
            Hex(w => w.Map(new Dictionary<byte, int> { [7] = -2 }, (w, k) => w.Byte(k), (w, v) => w.Int(v))));
        Assert.Equal("0000803F", Hex(w => w.Float(1)));
    }

    [Fact]
    public void Reads_what_the_client_writes()
    {
        Assert.Equal([200, 255, 510, 600], new[] { "C8", "FF00", "FFFF00", "FFFF5A" }.Select(hex => From(hex).Count()));
        Assert.Equal(Long(200), From("C8" + string.Concat(Enumerable.Repeat("61", 200))).Text());
        Assert.Equal(200, From("C801" + new string('0', 400)).Bytes().Length);
        Assert.Equal([3, 4], From("0203000400").Array(r => r.Short()));
        Assert.Equal(-2, From("0107FEFFFFFF").Map(r => r.Byte(), r => r.Int())[7]);
        Assert.Equal([63, 64, -1, -65, long.MinValue],
            new[] { "3F", "C000", "7F", "BF7F", "8080808080808080807F" }.Select(hex => From(hex).SignedLeb()));
        Assert.Equal(ulong.MaxValue, From("FFFFFFFFFFFFFFFFFF01").Leb());
    }

    [Theory]
    [InlineData("05")]
    [InlineData("FF")]
    public void Input_that_ends_early_fails(string hex) => Assert.Throws<EndOfStreamException>(() => From(hex).Text());
}
