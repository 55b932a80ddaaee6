/*
 * Tests when the engine calls a component's hooks, and what happens when a hook itself creates,
 * switches or destroys objects. Most cases build small trees of `Spy` components, which write each
 * hook into the shared list `seen`. `Taken` returns that list as one string and empties it, so an
 * assertion covers exactly the hooks since the last call. Hooks that run inside a call show up
 * without a frame, the others only after `Step`. Later tests cover routines, delayed calls,
 * messages by name, scenes and transforms.
 */
using System.Collections;
using System.Numerics;

namespace Larkfield.Tests.Engine;

public class HookTests : EngineTest
{
    /// <summary>
    /// Shared by all spies so that the order between objects can be compared. It's static, so it
    /// outlives a test and must be cleared for the next one.
    /// </summary>
    static readonly List<string> seen = [];

    /// <summary>
    /// Writes down its hooks as "label.hook" and then lets a test react from inside the hook.
    /// </summary>
    class Spy : Component
    {
        public string label = "";
        public SceneObject? target;
        public Action<Spy, string>? react;
        protected override void OnCreated() => Note("created");
        protected override void OnEnabled() => Note("enabled");
        protected override void OnStarted() => Note("started");
        protected override void OnUpdate() => Note("update");
        protected override void OnDisabled() => Note("disabled");
        protected override void OnDestroyed() => Note("destroyed");

        void Note(string hook)
        {
            // Noted before `react` runs, so hooks that the reaction sets off appear after the one
            // that caused them.
            seen.Add($"{label}.{hook}");
            react?.Invoke(this, hook);
        }
    }

    /// <summary>
    /// Runs after the base constructor has reset the world, so hooks noted during that reset are
    /// wiped too.
    /// </summary>
    public HookTests() => seen.Clear();

    /// <summary>
    /// The spy is handed over with its label and reaction already set, because on an active object
    /// its first hooks run inside `AddComponent`.
    /// </summary>
    static Spy Make(string label, SceneObject? parent = null, bool active = true, Action<Spy, string>? react = null)
    {
        var o = new SceneObject(label, parent, active);
        return (Spy)o.AddComponent(new Spy { label = label, react = react });
    }

    static string Taken()
    {
        var text = string.Join(" ", seen);
        seen.Clear();
        return text;
    }

    [Fact]
    public void Hooks_run_inside_the_call_parents_first_and_started_waits_for_the_frame()
    {
        var a = Make("a", active: false);
        // The child is active itself but its parent isn't, so its first hooks wait too.
        var b = Make("b", a.Object);
        Assert.Equal("", Taken());
        a.Object.SetActive(true);
        // An object gets both of its hooks before its child gets any.
        Assert.Equal("a.created a.enabled b.created b.enabled", Taken());
        Step();
        // All waiting components are started before the first of them updates.
        Assert.Equal("a.started b.started a.update b.update", Taken());
        a.Object.SetActive(false);
        // Switching off what is already off calls no hook.
        a.Object.SetActive(false);
        Assert.Equal("a.disabled b.disabled", Taken());
        a.Object.SetActive(true);
        Step();
        // `created` and `started` run once in a lifetime and aren't repeated when the object is
        // shown again.
        Assert.Equal("a.enabled b.enabled a.update b.update", Taken());
        a.Object.Destroy();
        // The whole tree is disabled before any part of it is destroyed.
        Assert.Equal("a.disabled b.disabled a.destroyed b.destroyed", Taken());
        Assert.False(b.Alive());
        // The variable still refers to the component, but a destroyed one compares equal to null.
        Assert.True(b == null);
    }

    [Fact]
    public void A_dying_object_is_gone_from_its_parent_but_present_in_its_own_hooks()
    {
        var list = new SceneObject("list");
        var state = "";
        // Inside its own `destroyed` hook the component still counts as alive and knows its
        // parent, while the parent no longer lists it and the object is inactive.
        var slot = Make("slot", list, react: (me, hook) =>
        {
            if (hook == "destroyed")
                state = $"{me.Alive()} {me.Object.Parent!.Name} {me.Object.Parent.Children.Count} {me.Object.ActiveInHierarchy}";
        });
        slot.Object.Destroy();
        Assert.Equal("True list 0 False", state);
        Assert.True(slot.Object == null);
    }

    [Fact]
    public void A_popup_closed_from_its_own_disabled_hook_can_open_again_in_one_call()
    {
        var popup = Make("popup", active: false, react: (me, hook) =>
        {
            if (hook == "disabled")
                // Deactivates the popup once more while it is being deactivated. This must have no effect.
                me.Object.SetActive(false);
        });
        // The popup was made inactive, so `created` hasn't run yet and will see this label.
        popup.label = "filled";
        popup.Object.SetActive(true);
        popup.Object.SetActive(false);
        popup.Object.SetActive(true);
        Assert.Equal("filled.created filled.enabled filled.disabled filled.enabled", Taken());
    }

    [Fact]
    public void A_popup_that_destroys_itself_while_it_closes_is_gone_before_the_next_one_opens()
    {
        var layer = new SceneObject("layer");
        Spy Open(string text)
        {
            // Made inactive so that the label can be filled in before the first hook notes it.
            var popup = Make("", layer, active: false, react: (me, hook) => { if (hook == "disabled") me.Object.Destroy(); });
            popup.label = text;
            popup.Object.SetActive(true);
            return popup;
        }
        var first = Open("first");
        // The destruction asked for in the hook is finished when this call returns, so the layer
        // is free for the second popup.
        first.Object.SetActive(false);
        var second = Open("second");
        Assert.Equal("first.created first.enabled first.disabled first.destroyed second.created second.enabled", Taken());
        Assert.False(first.Alive());
        Assert.Same(second.Object, Assert.Single(layer.Children));
    }

    [Fact]
    public void A_component_that_is_off_is_created_and_destroyed_with_its_object_and_nothing_else()
    {
        var spy = Make("off", active: false);
        // Switched off before its object is first shown, so `enabled`, `started`, `update` and
        // `disabled` are all left out.
        spy.Enabled = false;
        spy.Object.SetActive(true);
        Step();
        spy.Object.Destroy();
        Assert.Equal("off.created off.destroyed", Taken());
    }

    class Starter : Component
    {
        protected override void OnStarted() => seen.Add($"{Name}.started");
    }

    [Fact]
    public void What_is_shown_amid_a_frame_starts_in_the_order_of_showing_and_before_it_is_drawn()
    {
        // The hub updates before the spies, so what it makes can still be started and updated in
        // the same frame.
        var hub = new SceneObject("hub").AddComponent<Hub>();
        hub.work = () =>
        {
            new SceneObject("first").AddComponent<Starter>();
            // The third object appears only during the second one's update, after the others were
            // started, and must still start in this frame.
            Make("second", react: (_, hook) => { if (hook == "update") new SceneObject("third").AddComponent<Starter>(); });
        };
        Step();
        Assert.Equal("second.created second.enabled first.started second.started second.update third.started", Taken());
    }

    [Fact]
    public void Hooks_may_switch_create_and_destroy_what_the_walk_is_still_to_reach()
    {
        var root = new SceneObject("root", active: false);
        // Filled in below, before `root` is shown, because the reaction needs it when the first
        // hook runs.
        Spy? last = null;
        Make("first", root, react: (me, hook) =>
        {
            if (hook != "enabled")
                return;
            // The walk hasn't reached `last` yet. It was never created, so it gets no `destroyed`
            // hook either.
            last!.Object.Destroy();
            Make("new", root);
        });
        last = Make("last", root);
        root.SetActive(true);
        Assert.Equal("first.created first.enabled new.created new.enabled", Taken());

        // Hidden by its own `created` hook, the object is never enabled and so never disabled.
        Make("self", react: (me, hook) => { if (hook == "created") me.Object.SetActive(false); });
        Assert.Equal("self.created", Taken());
    }

    [Fact]
    public void A_component_that_leaves_in_its_own_hook_costs_the_next_one_nothing()
    {
        foreach (var hook in (string[])["created", "enabled", "disabled", "destroyed"])
        {
            var o = new SceneObject("o", active: false);
            // Component a leaves in the hook under test, while the engine is going through the
            // components of the same object. Component b must not be skipped because of it.
            o.AddComponent(new Spy { label = "a", react = (me, now) => { if (now == hook) me.Destroy(); } });
            o.AddComponent(new Spy { label = "b" });
            o.SetActive(true);
            o.Destroy();
            Assert.Equal("b.created b.enabled b.disabled b.destroyed", string.Join(" ", seen.Where(s => s[0] == 'b')));
            // No hook may come twice, for example when a component destroys itself once more in
            // its `destroyed` hook.
            Assert.Equal(seen.Distinct(), seen);
            seen.Clear();
        }
    }

    [Fact]
    public void What_is_made_during_an_update_is_started_before_its_own_first_one()
    {
        var hub = new SceneObject("hub").AddComponent<Hub>();
        hub.work = () =>
        {
            // Cleared first so that the second frame doesn't make another spy.
            hub.work = null;
            Make("new");
        };
        Step();
        Assert.Equal("new.created new.enabled new.started new.update", Taken());
        Step();
        Assert.Equal("new.update", Taken());
    }

    /// <summary>
    /// Runs a test's action at the start of the updates, ahead of the spies.
    /// </summary>
    [UpdatesFirst]
    class Hub : Component
    {
        public Action? work;
        protected override void OnUpdate() => work?.Invoke();
    }

    [Fact]
    public void A_tree_opened_again_by_its_last_hook_keeps_the_routines_that_this_began()
    {
        Routine? begun = null;
        Spy? child = null;
        var root = Make("root", react: (me, hook) =>
        {
            // Only the first `disabled` hook opens the tree again. Later ones find `begun` set and
            // let it close.
            if (hook != "disabled" || begun != null)
                return;
            me.Object.SetActive(true);
            begun = child!.StartRoutine(Forever());
        });
        child = Make("child", root.Object);
        var old = child.StartRoutine(Forever());
        // Stops the old routine, but the hook starts a new one on the same child during this call.
        // The clean-up must end only those that were running before.
        root.Object.SetActive(false);
        Assert.False(old.IsRunning);
        Assert.True(begun!.IsRunning);

        static IEnumerator Forever() { while (true) yield return null; }
    }

    [Fact]
    public void Nothing_can_be_moved_out_of_a_dying_tree()
    {
        var pool = new SceneObject("pool");
        SceneObject? slot = null;
        // The tree is already dying when this hook runs, so the move to the pool is refused and
        // the slot dies with the list.
        var list = Make("list", react: (_, hook) => { if (hook == "disabled") slot!.SetParent(pool); });
        slot = Make("slot", list.Object).Object;
        list.Object.Destroy();
        Assert.False(slot.Alive());
        Assert.Empty(pool.Children);
        Assert.Contains("slot.destroyed", seen);
    }

    [Fact]
    public void A_copy_stands_complete_under_its_parent_before_its_first_hook()
    {
        var template = new SceneObject("template", active: false);
        var inner = new SceneObject("inner", template);
        var spy = Make("slot", template);
        // Refers to an object inside the template, so the copy must refer to its own "inner" and
        // not to the template's.
        spy.target = inner;
        seen.Clear();
        var parent = new SceneObject("grid");
        // Copied inactive, so the tree can be checked before any hook has run.
        var copy = template.Instantiate(parent, active: false);
        Assert.Equal("", Taken());
        copy.SetActive(true);
        Assert.Equal("slot.created slot.enabled", Taken());
        var made = copy.GetComponentBelow<Spy>()!;
        Assert.Same(copy.Find("inner"), made.target);
        Assert.Same(parent, copy.Parent);
        Assert.Null(made.react);
    }

    [Fact]
    public void An_exception_ends_one_hook_only()
    {
        var bad = Make("bad", react: (_, hook) =>
        {
            if (hook == "update") throw new InvalidOperationException("expected by this test");
        });
        Make("good");
        seen.Clear();
        Step();
        Assert.Contains("good.update", seen);
        // The exception is logged once and reaches neither the caller of `Step` nor the other
        // component.
        Assert.Single(Errors);
        bad.Object.Destroy();
    }

    [Fact]
    public void Routines_run_at_once_wait_by_frame_and_time_and_end_with_their_object()
    {
        var host = Make("host");
        var steps = new List<string>();
        IEnumerator Steps()
        {
            steps.Add("at once");
            yield return null;
            steps.Add("next frame");
            yield return new WaitSeconds(0.5f);
            steps.Add("later");
            yield return new WaitSeconds(0);
            steps.Add("end");
        }
        var routine = host.StartRoutine(Steps());
        // A routine runs up to its first `yield` inside `StartRoutine`.
        Assert.Equal(["at once"], steps);
        // Switching off the component doesn't stop its routines. Only deactivating the object
        // does, as the end of this test shows.
        host.Enabled = false;
        Step();
        Assert.Equal(["at once", "next frame"], steps);
        // 4 * 0.1 = 0.4 s is short of the 0.5 s wait. The next frame of 0.1 s completes it.
        Step(4, 0.1);
        Assert.Equal(2, steps.Count);
        Step(1, 0.1);
        Assert.Equal(3, steps.Count);
        // A wait of 0 seconds still lasts until the next frame, and a frame that takes no time is
        // enough to end it.
        Step(1, 0);
        Assert.Equal(4, steps.Count);
        Assert.False(routine.IsRunning);

        IEnumerator AtOnce() { yield break; }
        Assert.False(host.StartRoutine(AtOnce()).IsRunning);

        var endless = host.StartRoutine(Forever());
        IEnumerator Forever() { while (true) { steps.Add("tick"); yield return null; } }
        host.Object.SetActive(false);
        Assert.False(endless.IsRunning);
    }

    /// <summary>
    /// Its methods are private and are called by name only. `Say` adds the length of its text, so
    /// "abc" counts 3.
    /// </summary>
    class Caller : Component
    {
        public int calls;
        void Ring() => calls++;
        void Say(string text) => calls += text.Length;
    }

    [Fact]
    public void Delayed_calls_outlive_deactivation_but_not_destruction()
    {
        var caller = new SceneObject("caller").AddComponent<Caller>();
        caller.CallLater("Ring", 0.1f);
        caller.CallRepeatedly("Ring", 1, 1);
        caller.Object.SetActive(false);
        // Only the call due after 0.1 s has come, although the object is inactive.
        Step(1, 0.2);
        Assert.Equal(1, caller.calls);
        // The repeated call comes three more times in three seconds, 1 + 3 = 4, so delayed calls
        // ignore the clock's scale.
        Clock.Scale = 0;
        Step(3, 1);
        Assert.Equal(4, caller.calls);
        Assert.True(caller.IsCallPending("Ring"));
        caller.Object.Destroy();
        Step(3, 1);
        Assert.Equal(4, caller.calls);
    }

    [Fact]
    public void Messages_by_name_reach_active_objects_in_order_from_any_thread()
    {
        var caller = new SceneObject("Receiver").AddComponent<Caller>();
        var thread = new Thread(() => { Messages.Post("Receiver", "Say", "abc"); Messages.Post("nobody", "Say"); });
        thread.Start();
        // Both messages are posted by now, so a count of 0 shows that they wait for the frame.
        thread.Join();
        Assert.Equal(0, caller.calls);
        Step();
        Assert.Equal(3, caller.calls);
        // `Send` calls at once and tells whether anyone received the message. An inactive object
        // receives none.
        Assert.True(caller.Object.Send("Ring"));
        caller.Object.SetActive(false);
        Assert.False(caller.Object.Send("Ring"));
        Assert.Equal(4, caller.calls);
    }

    /// <summary>
    /// Leaves while a message is being handed out, either alone or with its whole object.
    /// </summary>
    class Leaver : Component
    {
        public bool takesAll;
        void Ring()
        {
            if (takesAll)
                Object.Destroy();
            else
                this.Destroy();
        }
    }

    /// <summary>
    /// If only the component goes, the caller after it still gets the message. If the object goes,
    /// the caller is destroyed too and gets none.
    /// </summary>
    [Theory, InlineData(false, 1), InlineData(true, 0)]
    public void A_message_reaches_those_who_are_left_when_a_receiver_destroys(bool takesAll, int calls)
    {
        var o = new SceneObject("o");
        o.AddComponent<Leaver>().takesAll = takesAll;
        var next = o.AddComponent<Caller>();
        Assert.True(o.Send("Ring"));
        Assert.Equal(calls, next.calls);
    }

    class BrokenWait : IWait
    {
        public bool IsOver => throw new InvalidOperationException("expected by this test");
    }

    [Fact]
    public void A_wait_that_throws_ends_its_routine_only()
    {
        var host = Make("host");
        var broken = host.StartRoutine(Wait());
        Step(3);
        Assert.False(broken.IsRunning);
        Assert.Single(Errors);
        // The host keeps updating in all three frames, and the single error shows that the broken
        // wait isn't asked again.
        Assert.Equal(3, seen.Count(s => s == "host.update"));

        static IEnumerator Wait() { yield return new BrokenWait(); }
    }

    [Fact]
    public void A_listener_that_throws_holds_up_neither_the_others_nor_the_scenes()
    {
        Scenes.Source = name => [new SceneObject(name, asset: false)];
        Scenes.Load("A");
        Scenes.LoadAdditive("B");
        Step();
        var heard = new List<string>();
        // Added before the listener that writes, so the exception comes first and must not keep
        // the second from hearing.
        Scenes.ActiveChanged += (_, _) => throw new InvalidOperationException("expected by this test");
        Scenes.ActiveChanged += (_, now) => heard.Add(now.Name);
        // Unloading the active scene makes B active, and loading C then replaces B, so two changes
        // are heard.
        Scenes.Unload("A");
        var next = Scenes.Load("C");
        Step();
        Assert.Equal(["B", "C"], heard);
        Assert.True(next.IsOver);
        Assert.Equal("C", Assert.Single(World.LoadedScenes).Name);
    }

    [Fact]
    public void A_scene_can_replace_itself_and_runs_its_last_hooks_before_the_next_ones_first()
    {
        Scenes.Source = name =>
        {
            var o = new SceneObject(name, asset: false);
            // Only B is requested from a hook of A, so B doesn't load itself again.
            o.PlaceComponent(new Spy
            {
                label = name, react = (_, hook) => { if (name == "A" && hook == "enabled") Scenes.Load("B"); }
            });
            return [o];
        };
        var kept = new SceneObject("kept");
        World.Keep(kept);
        Scenes.Load("A");
        Assert.Equal("", Taken());
        Step();
        Assert.Equal("A.created A.enabled", Taken());
        Step();
        // A still gets its start and one update before it's replaced, and it's destroyed before B
        // is created.
        Assert.Equal("A.started A.update A.disabled A.destroyed B.created B.enabled", Taken());
        Assert.Equal("B", Assert.Single(World.LoadedScenes).Name);
        Assert.True(kept.Alive());
    }

    [Fact]
    public void Places_turns_and_sizes_follow_the_parent()
    {
        var parent = new SceneObject("parent");
        var child = new SceneObject("child", parent);
        parent.Transform.LocalPosition = new(10, 0, 0);
        // A quarter turn about y points the parent's z axis along the world's x axis, so the
        // child's z of 2 becomes x = 10 + 2.
        parent.Transform.LocalEuler = new(0, 90, 0);
        child.Transform.LocalPosition = new(0, 0, 2);
        AssertNear(new(12, 0, 0), child.Transform.Position);
        // The local values must be recalculated here, because the parent's offset and turn no
        // longer apply.
        child.SetParent(null, keepWorldTransform: true);
        AssertNear(new(12, 0, 0), child.Transform.Position);
        AssertNear(new(0, 90, 0), child.Transform.Euler);
        child.Transform.Euler = new(90, 30, 20);
        // The object looks straight down, so y and z turn it about the same axis. They are combined into y = 30 - 20.
        AssertNear(new(90, 10, 0), child.Transform.Euler, 0.1f);

        static void AssertNear(Vector3 expected, Vector3 actual, float by = 1e-3f)
            => Assert.True((expected - actual).Length() < by, $"{expected} but {actual}");
    }
}
