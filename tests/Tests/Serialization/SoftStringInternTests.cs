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
        Assert.All(again.Zip(Many()), pair => Assert.Same(pair.First, pair.Second));
        Assert.Same(kept, SoftStringIntern.Intern(string.Concat("kept", 1)));
    }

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
                var text = VLJson.ToJson(new Record { Id = i, Name = $"name {i}", Parts = new() { [$"part {i}"] = new() { Name = $"inner {i % 100}" } } });
                return VLJson.ToObject<Record>(text);
            })];
        })).ToList();
        threads.ForEach(t => t.Start());
        threads.ForEach(t => t.Join());
        for (var i = 0; i < 5000; i++)
        {
            var expected = results[0][i];
            Assert.Equal((i, $"name {i}"), (expected.Id, expected.Name));
            foreach (var other in results)
            {
                Assert.Same(expected.Name, other[i].Name);
                Assert.Same(expected.Parts!.Keys.Single(), other[i].Parts!.Keys.Single());
                Assert.Same(results[0][i % 100].Parts!.Values.Single()!.Name, other[i].Parts!.Values.Single()!.Name);
            }
        }
    }
}
