namespace Larkfield;

/// <summary>Keeps up to `max` unused objects for reuse. Callers must clear an object before they return it.</summary>
public class ObjectPool<T>(int max) where T : new()
{
    readonly Stack<T> stack = new(max);

    public T Get() => stack.TryPop(out var idle) ? idle : new();

    public void Free(T i)
    {
        if (stack.Count < max)
            stack.Push(i);
    }
}

/// <summary>Keeps up to `max` unused dictionaries for reuse, and clears them itself.</summary>
public class DicObjectPool<K, V>(int max) where K : notnull
{
    readonly Stack<Dictionary<K, V>> stack = new(max);

    public Dictionary<K, V> Get() => stack.TryPop(out var idle) ? idle : [];

    public Dictionary<K, V> Get(K k, V v)
    {
        var dictionary = Get();
        dictionary.Add(k, v);
        return dictionary;
    }

    public void Free(Dictionary<K, V> i)
    {
        if (stack.Count >= max)
            return;
        i.Clear();
        stack.Push(i);
    }
}

[UnusedHere]
public static class WeakObjectPool
{
    const int max = 100;
    static readonly Stack<WeakReference> stack = new(max);

    public static WeakReference Get(object? o)
    {
        if (!stack.TryPop(out var idle))
            return new(o);
        idle.Target = o;
        return idle;
    }

    public static void Free(WeakReference i)
    {
        if (stack.Count < max)
            stack.Push(i);
    }
}

/// <summary>Pools of objects for reuse, to avoid allocations in battles. Main thread only.</summary>
public static class OPool
{
    public static readonly DicObjectPool<int, IXContext> s_int2Ctx = new(20);
    public static readonly DicObjectPool<string, ZManagedGameObjectBase.XShaderWork> s_str2Shaderwork = new(5);
    public static readonly ObjectPool<HashSet<Action>> s_hAction = new(10);
    public static readonly ObjectPool<List<Action>> s_lAction = new(10);
    public static readonly ObjectPool<HashSet<int>> s_hashInt = new(20);
    public static readonly ObjectPool<Queue<Action>> s_qAction = new(20);
    public static readonly ObjectPool<List<System.Collections.IEnumerator>> s_qListIEnumObject = new(20);
    public static readonly ObjectPool<PropertyBlock> s_materialsPropertyBlocks = new(20);
}
