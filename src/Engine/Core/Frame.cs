namespace Larkfield.Engine;

/// <summary>The phases of a frame to which parts of the engine can add work. Other steps run between them: `OnStarted`,
/// `OnUpdate`, routines and delayed calls after `Contacts`; `OnLateUpdate` after `Animation`; end-of-frame waits and
/// scene changes after `Drawing`.</summary>
public enum FramePhase { Input, Messages, Contacts, Animation, Layout, Drawing }

/// <summary>Runs one frame of the world.</summary>
public static class Frame
{
    static readonly List<Action>[] work = [[], [], [], [], [], []];
    static readonly UpdateList first = new(), others = new(), late = new();
    static readonly List<Component> toStart = [];

    /// <summary>Adds an action to a phase of every frame. It can't be removed.</summary>
    public static void Every(FramePhase phase, Action action) => work[(int)phase].Add(action);

    public static void Step(double seconds = 1.0 / 60)
    {
        Clock.Advance(seconds);
        Run(FramePhase.Input);
        Messages.Deliver();
        Run(FramePhase.Messages);
        Run(FramePhase.Contacts);
        RunStarted();
        first.Run(Hook.Update);
        RunStarted();
        others.Run(Hook.Update);
        DelayedCalls.Step();
        Routine.StepAll(atEndOfFrame: false);
        Run(FramePhase.Animation);
        RunStarted();
        late.Run(Hook.LateUpdate);
        RunStarted();
        Run(FramePhase.Layout);
        Run(FramePhase.Drawing);
        Routine.StepAll(atEndOfFrame: true);
        Scenes.RunQueue();
    }

    static void Run(FramePhase phase)
    {
        var actions = work[(int)phase];
        // not a foreach: the list can grow when an action uses a class whose static constructor adds work
        for (var i = 0; i < actions.Count; i++)
            Guard.Run(actions[i]);
    }

    // Calls `OnStarted`. It doesn't run immediately when an object becomes active, so that the caller can initialise
    // the object first. It runs before the next phase of the same frame, so before the first update and drawing.
    static void RunStarted()
    {
        // not a foreach: a component that starts may create others, which are added to the list and start in the same
        // frame
        for (var i = 0; i < toStart.Count; i++)
        {
            var component = toStart[i];
            component.startPending = false;
            // the component was deactivated in the meantime, and is added again when it becomes active
            if (!component.enabledRan)
                continue;
            component.startedRan = true;
            Activation.Run(component, Hook.Started);
        }
        toStart.Clear();
    }

    internal static void Register(Component component)
    {
        var hooks = HookTable.Of(component.GetType());
        if (hooks.Started && !component.startedRan && !component.startPending)
        {
            component.startPending = true;
            toStart.Add(component);
        }
        if (hooks.Update)
            (hooks.UpdatesFirst ? first : others).Add(component, ref component.updateSlot);
        if (hooks.LateUpdate)
            late.Add(component, ref component.lateUpdateSlot);
    }

    internal static void Unregister(Component component)
    {
        if (component.updateSlot >= 0)
            (HookTable.Of(component.GetType()).UpdatesFirst ? first : others).Remove(ref component.updateSlot);
        if (component.lateUpdateSlot >= 0)
            late.Remove(ref component.lateUpdateSlot);
    }

    internal static void Reset()
    {
        first.Clear();
        others.Clear();
        late.Clear();
        toStart.Clear();
    }

    // The components to update, in the order in which they were enabled. One that is removed during an update leaves a
    // gap, which is closed afterwards.
    sealed class UpdateList
    {
        Component?[] items = new Component?[64];
        int count, gaps;
        bool walking;

        public void Add(Component component, ref int slot)
        {
            if (count == items.Length)
                Array.Resize(ref items, count * 2);
            items[count] = component;
            slot = count++;
        }

        public void Remove(ref int slot)
        {
            items[slot] = null;
            slot = -1;
            gaps++;
        }

        public void Run(Hook hook)
        {
            var end = Begin();
            for (var i = 0; i < end; i++)
                if (items[i] is Component component)
                    Activation.Run(component, hook);
            walking = false;
        }

        int Begin()
        {
            if (gaps > 0 && !walking)
                CloseGaps();
            walking = true;
            return count;
        }

        void CloseGaps()
        {
            var to = 0;
            for (var i = 0; i < count; i++)
            {
                if (items[i] is not Component component)
                    continue;
                items[i] = null;
                items[to] = component;
                if (this == late)
                    component.lateUpdateSlot = to++;
                else
                    component.updateSlot = to++;
            }
            count = to;
            gaps = 0;
        }

        public void Clear()
        {
            Array.Clear(items);
            count = gaps = 0;
            walking = false;
        }
    }
}
