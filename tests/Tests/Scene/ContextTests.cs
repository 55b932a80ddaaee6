using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Scene;

public sealed class ContextTests : EngineTest
{
    readonly List<string> ended = [];

    T Watch<T>(T context, string name) where T : IXContext
    {
        context.onEnd(() => ended.Add(name));
        return context;
    }

    [Fact]
    public void Children_end_first_and_each_action_runs_once_in_order()
    {
        var parent = Watch(new XContext(), "first");
        Watch(Watch(parent.Derive(), "child").Derive(), "grandchild").onEnd(parent.setEnd);
        parent.onEnd(() => Watch(parent, "added while ending"));
        Watch(parent, "last");
        Assert.Empty(ended);

        parent.setEnd();
        parent.setEnd();

        Assert.Equal(["grandchild", "child", "first", "added while ending", "last"], ended);
    }

    [Fact]
    public void An_ended_context_ends_whatever_is_hung_on_it()
    {
        var over = new XContext();
        over.setEnd();
        var adopted = new XContext();
        over.AsDerive(adopted);
        Watch(over, "at once");

        Assert.True(adopted.isEnd);
        Assert.True(over.Derive().isEnd);
        Assert.Equal(["at once"], ended);
    }

    [Fact]
    public void A_child_of_two_parents_ends_with_the_first_and_leaves_both()
    {
        XContext one = new(), other = new(), child = Watch(new XContext(), "child");
        one.AsDerive(child);
        other.AsDerive(child);
        one.setEnd();
        other.AsDerive(child);

        Assert.Equal(["child"], ended);
        Assert.Equal((0, false), (other.ChildCount, other.isEnd));
    }

    [Fact]
    public void An_end_action_that_throws_costs_only_itself()
    {
        var parent = new XContext();
        parent.Derive().onEnd(() => throw new InvalidOperationException("of a child"));
        Watch(parent.Derive(), "sibling");
        parent.onEnd(() => throw new InvalidOperationException("of its own"));
        Watch(parent, "parent").setEnd();

        Assert.Equal(["sibling", "parent"], ended);
        Assert.Equal(2, Errors.Count());
    }

    [Fact]
    public void A_component_context_ends_with_its_object()
    {
        var widget = new SceneObject("Widget").AddComponent<ContextBehaviour>();
        widget.setEnd();   // Has no effect, because the widget has no context before the first call of `Derive`.
        Watch(widget.Derive(), "child");
        Assert.Empty(ended);

        widget.Object.Destroy();
        Watch(widget, "late");

        Assert.True(widget.isEnd);
        Assert.Equal(["child", "late"], ended);
    }

    [Fact]
    public void An_observed_expression_tells_of_changes_until_it_is_disposed_of()
    {
        ZValue health = new("HP", 1000), most = new("HP_MAX", 1000);
        var ratio = new VLExNotify<string>("HP/HP_MAX", [health, most]);
        var changes = 0;
        ratio.onChanged_t += () => changes++;
        health.value = 2;
        most.value = 3;
        ratio.Dispose();
        health.value = 4;

        Assert.Equal(2, changes);
    }

    [Fact]
    public void A_pool_keeps_no_more_than_its_maximum_and_hands_dictionaries_out_empty()
    {
        var pool = new DicObjectPool<int, int>(2);
        Dictionary<int, int>[] used = [pool.Get(1, 1), pool.Get(2, 2), pool.Get(3, 3)];
        Array.ForEach(used, pool.Free);
        Dictionary<int, int>[] again = [pool.Get(), pool.Get(), pool.Get()];

        Assert.All(again, Assert.Empty);
        Assert.Equal(2, again.Count(one => used.Any(other => ReferenceEquals(one, other))));
    }

    sealed class Module(Func<bool> step) : IUpdateAtFrame
    {
        public bool UpdateFrame() => step();
    }

    [Fact]
    public void Modules_may_come_go_and_throw_while_they_are_stepped()
    {
        var manager = new VLObjectManagerDummy("town");
        var stepped = "";
        Module Named(char name, bool stays = true, Action? also = null) => new(() =>
        {
            stepped += name;
            also?.Invoke();
            return stays;
        });
        Module removed = Named('r'), added = Named('a');
        var first = Named('f', also: () =>
        {
            manager.UnregisterUpdateFrame(removed);
            manager.RegisterUpdateFrame(added);
        });
        Module[] all = [first, first, Named('o', stays: false), removed, Named('t', also: () => throw new("broken"))];
        Array.ForEach(all, manager.RegisterUpdateFrame);

        manager.ProcessUpdateFrames();
        stepped += " ";
        manager.ProcessUpdateFrames();

        Assert.Equal("fota fa", stepped);
        Assert.Single(Errors);
    }
}
