using System.Runtime.CompilerServices;

namespace Larkfield.Tests.Serialization;

public class SoftStringInternTests
{
    [Fact]
    public void Equal_texts_are_one_instance()
    {
        var first = SoftStringIntern.Intern(string.Concat("등불", 1));
        Assert.Same(first, SoftStringIntern.Intern(string.Concat("등불", 1)));
        Assert.Same(first, VLJson.ToObject<string[]>("[\"등불1\"]")[0]);
        Assert.Same("a constant", SoftStringIntern.Intern(new string("a constant")));
        Assert.Null(SoftStringIntern.Intern(null));
        Assert.Same("", SoftStringIntern.Intern(""));
    }

    [Fact]
    public void Texts_that_nobody_holds_are_let_go()
    {
        var kept = SoftStringIntern.Intern(string.Concat("kept", 1));
        var gone = Forgotten();
        GC.Collect();
        GC.WaitForPendingFinalizers();
        GC.Collect();
        Assert.All(gone, text => Assert.False(text.TryGetTarget(out _)));
        var again = Many().ToList();
        AssertShared(again.Zip(Many()));
        Assert.Same(kept, SoftStringIntern.Intern(string.Concat("kept", 1)));
    }

    // With 300,000 texts, some have the same hash code.
    [Fact]
    public void Texts_with_the_same_hash_code_are_shared_too()
    {
        var texts = Enumerable.Range(0, 300_000).Select(i => SoftStringIntern.Intern($"{i * 2_654_435_761L:x} crowd {i}"));
        AssertShared(texts.ToList().Zip(texts));
    }

    static void AssertShared(IEnumerable<(string First, string Second)> pairs)
        => Assert.DoesNotContain(pairs, pair => !ReferenceEquals(pair.First, pair.Second));

    [MethodImpl(MethodImplOptions.NoInlining)]
    static List<WeakReference<string>> Forgotten() => [.. Many().Select(text => new WeakReference<string>(text))];

    static IEnumerable<string> Many() => Enumerable.Range(0, 20_000).Select(i => SoftStringIntern.Intern($"short-lived {i}"));

    public class Record
    {
        public int Id;
        public string? Name;
        public Dictionary<string, Record?>? Parts;
    }

    [Fact]
    public void Eight_threads_intern_read_and_write_at_once()
    {
        var start = new Barrier(8);
        var results = new Record[8][];
        var threads = Enumerable.Range(0, 8).Select(t => new Thread(() =>
        {
            start.SignalAndWait();
            results[t] = [.. Enumerable.Range(0, 5000).Select(i =>
            {
                var text = VLJson.ToJson(new Record
                {
                    Id = i, Name = $"name {i}", Parts = new() { [$"part {i}"] = new() { Name = $"inner {i % 100}" } }
                });
                return VLJson.ToObject<Record>(text);
            })];
        })).ToList();
        threads.ForEach(t => t.Start());
        threads.ForEach(t => t.Join());
        Assert.Equal(Enumerable.Range(0, 5000).Select(i => (i, $"name {i}")), results[0].Select(r => (r.Id, r.Name!)));
        AssertShared(
            results.SelectMany(
                other => results[0].Zip(other).SelectMany(pair => Texts(pair.First).Zip(Texts(pair.Second)))));
        AssertShared(results.SelectMany(other => other.Select((r, i) => (Inner(results[0][i % 100]), Inner(r)))));

        static string Inner(Record r) => r.Parts!.Values.Single()!.Name!;
        static string[] Texts(Record r) => [r.Name!, r.Parts!.Keys.Single()];
    }
}
