using System.Collections.Concurrent;
using System.Reflection;

namespace Larkfield.Engine;

/// <summary>Stores which hooks a component class overrides, so that only these are called each frame.</summary>
sealed record HookTable(bool Started, bool Update, bool LateUpdate, bool UpdatesFirst)
{
    static readonly ConcurrentDictionary<Type, HookTable> tables = new();

    public static HookTable Of(Type type) => tables.GetOrAdd(type, static t => new(
        Overrides(t, "OnStarted"),
        Overrides(t, "OnUpdate"),
        Overrides(t, "OnLateUpdate"),
        t.IsDefined(typeof(UpdatesFirstAttribute), true)));

    static bool Overrides(Type type, string hook)
        => type.GetMethod(hook, BindingFlags.Instance | BindingFlags.NonPublic | BindingFlags.Public,
            [])!.DeclaringType != typeof(Component);
}
