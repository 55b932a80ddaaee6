namespace Larkfield.Tests.Text;

public class VLListTests
{
    [Fact]
    public void Grows_by_half_when_values_are_added()
    {
        var list = new VLList<int>();
        var capacities = new List<int>();
        for (var i = 0; i < 15; i++)
        {
            list.Add(i);
            capacities.Add(list.Capacity);
        }
        Assert.Equal([4, 4, 4, 4, 6, 6, 9, 9, 9, 14, 14, 14, 14, 14, 21], capacities);
        Assert.Equal(Enumerable.Range(0, 15), list);
    }

    [Fact]
    public void Reserves_room_exactly_or_with_headroom()
    {
        var list = new VLList<int>();
        list.RequireExtend(10, 20);
        Assert.Equal(30, list.Capacity);
        list.RequireExtend(10, 20);
        Assert.Equal(30, list.Capacity);
        list.AddRepeat(7, 29);
        list.Require(3);
        Assert.Equal(32, list.Capacity);
        list.AddRange([1, 2, 3, 4]);
        Assert.Equal(33, list.Capacity);
        Assert.Equal([7, 1, 2, 3, 4], list.Skip(28));
    }

    [Fact]
    public void Clear_keeps_the_storage_and_hides_what_it_held()
    {
        var list = new VLList<string>();
        list.AddRepeat("a", 3);
        Assert.Equal(3, list.Capacity);
        list.Clear();
        list.Add("b");
        Assert.Equal(3, list.Capacity);
        Assert.Equal(["b"], list);
        Assert.DoesNotContain("a", list);
        Assert.Equal(-1, new VLList<string>().IndexOf("a"));
    }

    [Fact]
    public void Removes_and_shortens()
    {
        var list = new VLList<int>();
        list.AddRange([1, 2, 3, 2, 5]);
        list.RemoveAt(-1);
        list.RemoveAt(5);
        Assert.Equal(5, list.Count);
        Assert.True(list.Remove(2));
        Assert.False(list.Remove(9));
        Assert.Equal([1, 3, 2, 5], list);
        list.Capacity = 2;
        Assert.Equal([1, 3], list);
        var copy = new int[3];
        list.CopyTo(copy, 1);
        Assert.Equal([0, 1, 3], copy);
    }

    [Fact]
    public void Still_grows_after_its_storage_was_taken_away()
    {
        var list = new VLList<int>();
        list.AddRepeat(1, 0);
        list.Capacity = 0;
        list.Add(1);
        Assert.Equal([1], list);
    }
}
