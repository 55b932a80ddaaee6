namespace Larkfield;

/// <summary>A heap that gives its smallest item first.</summary>
public class VLHeap<T> where T : IComparable<T>
{
    readonly List<T> list = [];

    public bool isEmpty => list.Count == 0;

    public void Clear() => list.Clear();

    public void Push(T item)
    {
        var i = list.Count;
        list.Add(item);
        while (i > 0)
        {
            var parent = (i - 1) / 2;
            if (list[i].CompareTo(list[parent]) >= 0) return;
            (list[i], list[parent]) = (list[parent], list[i]);
            i = parent;
        }
    }

    /// <summary>Removes and returns the smallest item. The heap must not be empty.</summary>
    public T Pop()
    {
        var smallest = list[0];
        var count = list.Count - 1;
        list[0] = list[count];
        list.RemoveAt(count);
        for (int i = 0, child = 1; child < count; child = 2 * i + 1)
        {
            if (child + 1 < count && list[child].CompareTo(list[child + 1]) > 0) child++;
            if (list[i].CompareTo(list[child]) < 0) break;
            (list[i], list[child]) = (list[child], list[i]);
            i = child;
        }
        return smallest;
    }
}
