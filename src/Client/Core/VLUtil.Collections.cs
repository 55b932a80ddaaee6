using System.Collections;
using System.Diagnostics.CodeAnalysis;
using System.Runtime.InteropServices;

namespace Larkfield;

/// <summary>Helpers for nested dictionaries and sequences. The add methods create missing inner collections.</summary>
public static partial class VLUtil
{
    public static void AddDicList<K, V>(Dictionary<K, List<V>> dic, K key, V value) where K : notnull
        => Inner(dic, key).Add(value);

    public static void AddDicHashSet<K, V>(Dictionary<K, HashSet<V>> dic, K key, V value) where K : notnull
        => Inner(dic, key).Add(value);

    public static void AddDicDic<K1, K2, V>(Dictionary<K1, Dictionary<K2, V>> dic, K1 key1, K2 key2, V value)
        where K1 : notnull where K2 : notnull
        => Inner(dic, key1)[key2] = value;

    public static void AddDicDicList<K1, K2, V>(Dictionary<K1, Dictionary<K2, List<V>>> dic, K1 key1, K2 key2, V value)
        where K1 : notnull where K2 : notnull
        => AddDicList(Inner(dic, key1), key2, value);

    public static void AddDic3<K1, K2, K3, V>(Dictionary<K1, Dictionary<K2, Dictionary<K3, V>>> dic, K1 key1, K2 key2,
        K3 key3, V value)
        where K1 : notnull where K2 : notnull where K3 : notnull
        => AddDicDic(Inner(dic, key1), key2, key3, value);

    public static bool TryGetValueDicDic<K1, K2, V>(Dictionary<K1, Dictionary<K2, V>> dic, K1 key1, K2 key2,
        [MaybeNullWhen(false)] out V value)
        where K1 : notnull where K2 : notnull
    {
        value = default;
        return dic.TryGetValue(key1, out var inner) && inner.TryGetValue(key2, out value);
    }

    public static bool TryGetValueDic3<K1, K2, K3, V>(Dictionary<K1, Dictionary<K2, Dictionary<K3, V>>> dic, K1 key1,
        K2 key2, K3 key3, [MaybeNullWhen(false)] out V value)
        where K1 : notnull where K2 : notnull where K3 : notnull
    {
        value = default;
        return dic.TryGetValue(key1, out var inner) && TryGetValueDicDic(inner, key2, key3, out value);
    }

    /// <summary>Iterates over both sequences in parallel. `r` gets each pair; `_a` or `_b` gets the remaining elements
    /// of the longer sequence.</summary>
    public static void ForEachWith<A, B>(IEnumerable<A> a, IEnumerable<B> b, Action<A, B> r, Action<A> _a, Action<B> _b)
    {
        using var first = a.GetEnumerator();
        using var second = b.GetEnumerator();
        while (first.MoveNext())
        {
            if (second.MoveNext())
            {
                r(first.Current, second.Current);
                continue;
            }
            do _a(first.Current);
            while (first.MoveNext());
            return;
        }
        while (second.MoveNext())
            _b(second.Current);
    }

    public static IEnumerable<T> FilterType<T>(IEnumerable l) => l.OfType<T>();

    public static IEnumerable<T> FilterAndExcludeType<T, X>(IEnumerable l) => l.OfType<T>().Where(item => item is not X);

    static V Inner<K, V>(Dictionary<K, V> dic, K key) where K : notnull where V : new()
        => CollectionsMarshal.GetValueRefOrAddDefault(dic, key, out _) ??= new V();
}
