using System.Collections.Concurrent;
using System.Reflection;

namespace Larkfield;

/// <summary>Events without details, known by their names: screens, layouts and scripts listen to what managers
/// tell.</summary>
public static class EventManager
{
    public delegate void VoidDelegate();

    static readonly ConcurrentDictionary<Type, Dictionary<string, FieldMember<VoidDelegate?>>> tables = new();

    /// <summary>Calls all in the order they were added. One that fails is logged and doesn't keep the others from
    /// hearing.</summary>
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

    /// <summary>The event `name` of an object: a field of this type, declared as `public event`. None when it has no
    /// such event.</summary>
    internal static FieldMember<VoidDelegate?>? Find(object owner, string? name)
        => name == null ? null : tables.GetOrAdd(owner.GetType(), static type => ListEvents(type)).GetValueOrDefault(name);

    static Dictionary<string, FieldMember<VoidDelegate?>> ListEvents(Type type)
    {
        var events = new Dictionary<string, FieldMember<VoidDelegate?>>(StringComparer.Ordinal);
        for (var t = type; t != null; t = t.BaseType)   // private fields, so each class must be asked
            foreach (var field in t.GetFields(
                BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
                if (field.FieldType == typeof(VoidDelegate))
                    events.TryAdd(field.Name, new(field));
        return events;
    }
}

// Events that belong to no manager: a server's push tells layouts that something is new. Main thread only.
public partial class MainDataManager
{
    // Listeners by event name. The table is made anew with each hub.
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
