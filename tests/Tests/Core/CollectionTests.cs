namespace Larkfield.Tests.Core;

public class CollectionTests
{
    [Fact]
    public void Keys_are_equal_by_their_parts_in_order()
    {
        Assert.NotEqual(PairKey.N(3, 5), PairKey.N(5, 3));
        Assert.Equal(6, PairKey.N(3, 5).GetHashCode());
        Assert.Equal(0, PairKey.N(7, 7).GetHashCode());
        var key = PairKey.N("stage", PairKey.N(1, 2));
        var same = PairKey.N(new string("stage".ToCharArray()), PairKey.N(1, 2));
        Assert.Equal(key, same);
        Assert.Equal(key.GetHashCode(), same.GetHashCode());
        Assert.Equal(PairKey.N("a", 1, 2), new TripleKey<string, int, int>("a", 1, 2));
        Assert.NotEqual(PairKey.N("a", 1, 2), PairKey.N("a", 1, 3));
    }

    [Fact]
    public void A_heap_gives_the_smallest_first()
    {
        var heap = new VLHeap<int>();
        var random = new Random(1);
        var items = Enumerable.Range(0, 500).Select(_ => random.Next(100)).ToList();
        items.ForEach(heap.Push);
        var popped = items.Select(_ => heap.Pop()).ToList();
        Assert.Equal(items.Order(), popped);
        Assert.True(heap.isEmpty);
        heap.Push(1);
        heap.Clear();
        Assert.ThrowsAny<ArgumentOutOfRangeException>(() => heap.Pop());
    }

    [Fact]
    public void Nested_dictionaries_make_their_missing_levels()
    {
        var lists = new Dictionary<string, Dictionary<int, List<int>>>();
        VLUtil.AddDicDicList(lists, "a", 1, 7);
        VLUtil.AddDicDicList(lists, "a", 1, 7);
        Assert.Equal([7, 7], lists["a"][1]);

        var sets = new Dictionary<int, HashSet<int>>();
        VLUtil.AddDicHashSet(sets, 1, 7);
        VLUtil.AddDicHashSet(sets, 1, 7);
        Assert.Equal([7], sets[1]);

        var deep = new Dictionary<string, Dictionary<string, Dictionary<int, int>>>();
        VLUtil.AddDic3(deep, "a", "b", 1, 5);
        VLUtil.AddDic3(deep, "a", "b", 1, 6);
        Assert.True(VLUtil.TryGetValueDic3(deep, "a", "b", 1, out var value));
        Assert.Equal(6, value);
        Assert.False(VLUtil.TryGetValueDic3(deep, "x", "b", 1, out value));
        Assert.False(VLUtil.TryGetValueDicDic(deep["a"], "x", 1, out value));
        Assert.Equal(0, value);
        Assert.Single(deep);
    }

    [Theory]
    [InlineData("123", "x", "1x 2_ 3_")]
    [InlineData("", "xy", "_x _y")]
    [InlineData("12", "xy", "1x 2y")]
    public void Two_sequences_in_step(string a, string b, string expected)
    {
        var seen = new List<string>();
        VLUtil.ForEachWith(a, b, (x, y) => seen.Add($"{x}{y}"), x => seen.Add($"{x}_"), y => seen.Add($"_{y}"));
        Assert.Equal(expected, string.Join(' ', seen));
    }

    [Fact]
    public void Sequences_by_type()
    {
        object?[] mixed = [null, "a", 1, new ArgumentNullException("b"), "c", new ArgumentException("d")];
        Assert.Equal(["a", "c"], VLUtil.FilterType<string>(mixed));
        Assert.Equal("d", Assert.Single(VLUtil.FilterAndExcludeType<ArgumentException, ArgumentNullException>(mixed)).Message);
    }

    [Fact]
    public void Ids_keep_their_byte_order()
    {
        var id = new UUID("00112233-4455-6677-8899-AABBCCDDEEFF");
        Assert.Equal("00112233-4455-6677-8899-aabbccddeeff", id.ToString());
        Assert.Equal(0x33, id.ToByteArray()[3]);
        Assert.Equal("8899aa", UUID.ToHexString(id.ToByteArray(), 8, 3));
        Assert.Equal("00000000-0000-0000-0000-000000000000", new UUID().ToString());
        Assert.Equal(id.ToString(), new UUID("0-0112233445566778899aabbccddeeff-").ToString());
        Assert.Equal("UUID mismatch", Assert.Throws<FormatException>(() => new UUID(new string('0', 31))).Message);
        Assert.Throws<FormatException>(() => new UUID(new string('g', 32)));
    }
}
