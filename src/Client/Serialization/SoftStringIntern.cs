using System.Diagnostics.CodeAnalysis;
using System.Numerics;
using System.Runtime.InteropServices;

namespace Larkfield;

/// <summary>Returns one shared instance for equal strings. Holds them by weak references, so unused ones can be freed.
/// Thread-safe.</summary>
public static partial class SoftStringIntern
{
    static readonly InternList[] ls = [.. Enumerable.Range(0, 16).Select(_ => new InternList())];
    static readonly ulong seed = (ulong)Random.Shared.NextInt64();

    [return: NotNullIfNotNull(nameof(s))]
    public static string? Intern(string? s) => string.IsNullOrEmpty(s) ? s : Intern(s, s);

    /// <summary>Returns the shared string with these characters. Doesn't allocate if it already exists.</summary>
    public static string Intern(ReadOnlySpan<char> text) => text.IsEmpty ? "" : Intern(text, null);

    static string Intern(ReadOnlySpan<char> text, string? s)
    {
        var hash = Hash(text);
        var list = ls[hash & 15];
        return list.Find(text, hash) ?? list.Add(s ?? new string(text), hash);
    }

    static int Hash(ReadOnlySpan<char> text)
    {
        const ulong factor = 0x9E3779B97F4A7C15;
        var hash = seed ^ (ulong)text.Length;
        var words = MemoryMarshal.Cast<char, ulong>(text);
        foreach (var word in words)
            hash = BitOperations.RotateLeft((hash ^ word) * factor, 29);
        foreach (var c in text[(words.Length * 4)..])
            hash = BitOperations.RotateLeft((hash ^ c) * factor, 29);
        return (int)((hash * factor) >> 32);
    }

    // A hash table that finds strings without keeping unused ones in memory. Never free its weak handles, because other
    // threads read them without a lock.
    sealed class InternList
    {
        struct StrWeak
        {
            public int hashCode;
            public WeakGCHandle<string> text;
        }

        readonly Stack<WeakGCHandle<string>> spare = new();
        StrWeak[] l = new StrWeak[256];
        int cnt;

        // Finds a stored string. May miss one that another thread is adding at this moment, but never returns a wrong
        // one.
        public string? Find(ReadOnlySpan<char> text, int hash)
        {
            var entries = Volatile.Read(ref l);
            for (var i = Start(hash, entries); entries[i].text.IsAllocated; i = Next(i, entries))
                if (entries[i].hashCode == hash && entries[i].text.TryGetTarget(out var known) && text.SequenceEqual(known))
                    return known;
            return null;
        }

        public string Add(string s, int hash)
        {
            // Prefer the instance that the runtime has interned, such as a string constant of the program.
            s = string.IsInterned(s) ?? s;
            lock (spare)
            {
                var i = Start(hash, l);
                var place = -1;
                for (; l[i].text.IsAllocated; i = Next(i, l))
                {
                    var alive = l[i].text.TryGetTarget(out var known);
                    if (l[i].hashCode == hash && known == s)
                        return known;
                    if (!alive && place < 0)
                        place = i;
                }
                if (place >= 0)
                    l[place].text.SetTarget(s);
                else
                {
                    place = i;
                    if (!spare.TryPop(out var handle))
                        handle = new(s);
                    handle.SetTarget(s);
                    l[place].text = handle;
                    cnt++;
                }
                l[place].hashCode = hash;
                if (cnt > l.Length / 2)
                    Rebuild();
                return s;
            }
        }

        // Removes the strings that have been freed, and resizes the table so that two thirds of it or more are empty.
        void Rebuild()
        {
            var live = new List<StrWeak>(cnt);
            foreach (var entry in l)
                if (entry.text.IsAllocated && entry.text.TryGetTarget(out _))
                    live.Add(entry);
                else if (entry.text.IsAllocated)
                    spare.Push(entry.text);
            var entries = new StrWeak[Math.Max(256, (int)BitOperations.RoundUpToPowerOf2((uint)live.Count * 3))];
            foreach (var entry in live)
            {
                var i = Start(entry.hashCode, entries);
                while (entries[i].text.IsAllocated)
                    i = Next(i, entries);
                entries[i] = entry;
            }
            cnt = live.Count;
            Volatile.Write(ref l, entries);
        }

        static int Start(int hash, StrWeak[] entries) => (hash >>> 4) & (entries.Length - 1);
        static int Next(int i, StrWeak[] entries) => (i + 1) & (entries.Length - 1);
    }
}
