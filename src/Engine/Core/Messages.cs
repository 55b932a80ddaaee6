using System.Buffers;

namespace Larkfield.Engine;

/// <summary>Calls methods by name: immediately on the components of an object, or queued from any thread for an object
/// with a given name.</summary>
public static class Messages
{
    static readonly object gate = new();
    static List<(string Target, string Method, string? Text)> waiting = [], delivering = [];

    /// <summary>Calls the method on every component of an active object that has it, including disabled components.
    /// Returns whether any component has it. With `required`, logs an error if none does.</summary>
    public static bool Send(this SceneObject o, string method, object? argument = null, bool required = false)
    {
        if (o.IsDestroyed || !o.ActiveInHierarchy)
            return false;
        var received = false;
        var count = o.ComponentList.Count;
        // copies the list, because a called method may add or destroy components
        var receivers = ArrayPool<Component>.Shared.Rent(count);
        o.ComponentList.CopyTo(receivers);
        foreach (var component in receivers.AsSpan(0, count))
        {
            if (!component.Alive())   // an earlier receiver of this message has destroyed it
                continue;
            var table = MemberTable.Of(component.GetType());
            received |= argument != null && table.TryCall(component, method, [argument])
                || table.TryCall(component, method, []);
        }
        ArrayPool<Component>.Shared.Return(receivers, clearArray: true);
        if (!received && required)
            Log.Error($"{o.Path} has nobody for the message {method}");
        return received;
    }

    /// <summary>Calls the method on the main thread in a later frame, in the order of posting. Thread-safe.</summary>
    public static void Post(string objectName, string method, string? text = null)
    {
        lock (gate)
            waiting.Add((objectName, method, text));
    }

    internal static void Deliver()
    {
        lock (gate)
        {
            if (waiting.Count == 0)
                return;
            (waiting, delivering) = (delivering, waiting);
        }
        foreach (var (target, method, text) in delivering)
        {
            var o = World.Find(target);
            if (o == null)
                Log.Warning($"There is no object {target} for the message {method}");
            else
                o.Send(method, text, required: true);
        }
        delivering.Clear();
    }
}
