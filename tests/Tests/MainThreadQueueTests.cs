namespace Larkfield.Tests;

public class MainThreadQueueTests
{
    [Fact]
    public void Runs_in_order_past_a_failure_and_leaves_new_posts_for_the_next_drain()
    {
        var queue = new MainThreadQueue();
        var seen = new List<int>();
        queue.Post(() => { seen.Add(1); queue.Post(() => seen.Add(4)); });
        queue.Post(() => throw new InvalidOperationException("expected by this test"));
        queue.Post(() => seen.Add(3));
        queue.Drain();
        Assert.Equal([1, 3], seen);
        queue.Drain();
        Assert.Equal([1, 3, 4], seen);
    }
}
