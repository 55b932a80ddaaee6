using System.Reflection;

namespace Larkfield.Tests.Scene;

/// <summary>Counts objects and event listeners, to detect leaks.</summary>
static class Census
{
    const BindingFlags Declared = BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    static readonly FieldInfo[] statics =
    [
        .. new[] { typeof(KBattleScript), typeof(World) }.SelectMany(type => type.Assembly.GetTypes())
            .Where(type => !type.ContainsGenericParameters && !type.Name.StartsWith('<'))
            .SelectMany(type => type.GetFields(Declared | BindingFlags.Static)).Where(IsEvent),
    ];

    static bool IsEvent(FieldInfo field) => field.FieldType.IsAssignableTo(typeof(Delegate));

    /// <summary>Counts the components of each type and the listeners of each event. Returns one line for each
    /// count.</summary>
    public static List<string> Take()
    {
        var components = World.FindComponents<Component>(includeInactive: true);
        var managers = typeof(MainDataManager).GetFields(Declared | BindingFlags.Static).Select(field => field.GetValue(null));
        var events = components.Concat(managers.OfType<DataManager>().Cast<object>()).SelectMany(EventsOf)
            .Concat(statics.Select(field => (Field: field, Listeners: field.GetValue(null) as Delegate)));
        var listeners = events.SelectMany(e => (e.Listeners?.GetInvocationList() ?? [])
            .Select(_ => $"listeners of {e.Field.DeclaringType!.Name}.{e.Field.Name}"));
        return [.. components.Select(c => c.GetType().Name).Concat(listeners).CountBy(name => name)
            .Select(count => $"{count.Key}: {count.Value}").Order()];
    }

    static IEnumerable<(FieldInfo Field, Delegate? Listeners)> EventsOf(object owner)
    {
        for (var type = owner.GetType(); type != null; type = type.BaseType)
            foreach (var field in type.GetFields(Declared | BindingFlags.Instance).Where(IsEvent))
                yield return (field, (Delegate?)field.GetValue(owner));
    }

    public static void AssertSame(List<string> before)
    {
        var now = Take();
        Assert.True(before.SequenceEqual(now),
            $"Before: {string.Join(", ", before.Except(now))}\nNow: {string.Join(", ", now.Except(before))}");
    }

    /// <summary>Returns the number of threads with this name in the process.</summary>
    public static int Threads(string name) => Directory.GetDirectories("/proc/self/task").Count(task =>
    {
        try
        {
            return File.ReadAllText(Path.Combine(task, "comm")).TrimEnd() == name;
        }
        catch (IOException)
        {
            return false;   // The thread ended before its name could be read.
        }
    });
}
