using System.Collections;

namespace Larkfield.Engine;

/// <summary>A list that can add many values in one call.</summary>
public interface IVLList<T> : IList<T>
{
    void AddRange(ICollection<T> items);
    void AddRepeat(T item, int repeat);
}

/// <summary>A growable array with direct access to its storage. To fill it fast, reserve space with `RequireExtend`,
/// write to `buf` starting at `size`, then increase `size`. `Clear` keeps the storage, so refilling the list doesn't
/// allocate.</summary>
public class VLList<T> : IVLList<T>
{
    public T[]? buf;
    public int size;

    public int Count => size;
    public bool IsReadOnly => false;

    public int Capacity
    {
        get => buf?.Length ?? 0;
        set
        {
            if (buf != null && buf.Length == value)
                return;
            if (size == 0)
                buf = new T[value];
            else
                Array.Resize(ref buf, value);
            size = Math.Min(size, value);
        }
    }

    public T this[int index]
    {
        get => buf![index];
        set => buf![index] = value;
    }

    /// <summary>Ensures capacity for `n` more elements, without reserving any further space.</summary>
    public void Require(int n) => RequireExtend(n, 0);

    /// <summary>Ensures capacity for `n` more elements. If the list has to grow, it reserves space for another `extra`
    /// elements.</summary>
    public void RequireExtend(int n, int extra)
    {
        if (Capacity < size + n)
            Capacity = size + n + extra;
    }

    public void Add(T item)
    {
        if (size == Capacity)
            Capacity = size == 0 ? 4 : (3 * size + 1) / 2;
        buf![size++] = item;
    }

    public void AddRepeat(T item, int repeat)
    {
        Require(repeat);
        buf.AsSpan(size, repeat).Fill(item);
        size += repeat;
    }

    public void AddRange(ICollection<T> items)
    {
        var count = items.Count;
        if (count == 0)
            return;
        Require(count);
        items.CopyTo(buf!, size);
        size += count;
    }

    public void Clear() => size = 0;

    public bool Contains(T item) => IndexOf(item) >= 0;

    public int IndexOf(T item) => buf == null ? -1 : Array.IndexOf(buf, item, 0, size);

    public void CopyTo(T[] array, int arrayIndex) => buf.AsSpan(0, size).CopyTo(array.AsSpan(arrayIndex));

    /// <summary>Removes an element. An index outside the list is ignored.</summary>
    public void RemoveAt(int index)
    {
        if (index < 0 || index >= size)
            return;
        size--;
        Array.Copy(buf!, index + 1, buf!, index, size - index);
    }

    public bool Remove(T item)
    {
        var index = IndexOf(item);
        RemoveAt(index);
        return index >= 0;
    }

    public void Insert(int index, T item) => throw new NotImplementedException("A VLList only grows at its end");

    public IEnumerator<T> GetEnumerator()
    {
        for (var i = 0; i < size; i++)
            yield return buf![i];
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
