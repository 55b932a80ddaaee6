using System.Collections.Concurrent;
using System.Reflection;

namespace Larkfield;

/// <summary>Events without arguments that are identified by name. Screens, layouts and scripts use them to listen to
/// managers.</summary>
public static class EventManager
{
    public delegate void VoidDelegate();

    static readonly ConcurrentDictionary<Type, Dictionary<string, FieldMember<VoidDelegate?>>> tables = new();

    /// <summary>Calls all listeners in the order in which they were added. If one throws, the exception is logged and
    /// the others still run.</summary>
    public static void Raise(this VoidDelegate? listeners)
    {
        foreach (var listener in Delegate.EnumerateInvocationList(listeners))
            try
            {
                listener();
            }
            catch (Exception e)
            {
                Log.Exception(e);
            }
    }

    /// <summary>Finds the event `name` of an object, which must be declared as a `public event` of type `VoidDelegate`.
    /// Returns null if there is none.</summary>
    internal static FieldMember<VoidDelegate?>? Find(object owner, string? name)
        => name == null ? null : tables.GetOrAdd(owner.GetType(), static type => ListEvents(type)).GetValueOrDefault(name);

    static Dictionary<string, FieldMember<VoidDelegate?>> ListEvents(Type type)
    {
        var events = new Dictionary<string, FieldMember<VoidDelegate?>>(StringComparer.Ordinal);
        // The events' backing fields are private, so search each base class separately.
        for (var t = type; t != null; t = t.BaseType)
            foreach (var field in t.GetFields(
                BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
                if (field.FieldType == typeof(VoidDelegate))
                    events.TryAdd(field.Name, new(field));
        return events;
    }
}

// Global events that belong to no manager, for example when the server announces something new. Main thread only.
public partial class MainDataManager
{
    // The listeners by event name. Created again with each new `MainDataManager`.
    static Dictionary<string, EventManager.VoidDelegate?>? eventTable;

    public static void AddEvent(string event_name, EventManager.VoidDelegate ac)
    {
        eventTable ??= [];
        eventTable[event_name] = eventTable.GetValueOrDefault(event_name) + ac;
    }

    public static void RemoveEvent(string event_name, EventManager.VoidDelegate ac)
    {
        if (eventTable != null && eventTable.TryGetValue(event_name, out var listeners))
            eventTable[event_name] = listeners - ac;
    }

    public static void Fire(string name) => eventTable?.GetValueOrDefault(name).Raise();
}
