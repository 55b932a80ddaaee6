using System.Reflection;

namespace Larkfield;

public enum Moment
{
    /// The return to the title: the session is over, the program goes on.
    Title,

    /// The end of the program. Only tests get there, which run many programs in one process.
    Exit,
}

/// Marks a static method without parameters that puts the static state of its class back to how it began.
/// It runs after the scene objects concerned were destroyed, and also when there is nothing to reset.
[AttributeUsage(AttributeTargets.Method)]
public sealed class ResetAtAttribute(Moment moment) : Attribute
{
    public Moment Moment => moment;

    /// Lower ones run first; otherwise the order is that of the class names.
    public int Order { get; init; }
}

/// The one register of the client's static state: all methods marked `[ResetAt]`.
public static class StaticState
{
    const BindingFlags Statics =
        BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    static readonly (Moment Moment, Action Run)[] resets =
    [
        .. from type in typeof(StaticState).Assembly.GetTypes()
           from method in type.GetMethods(Statics)
           where method.IsDefined(typeof(ResetAtAttribute), inherit: false)
           let mark = method.GetCustomAttribute<ResetAtAttribute>()!
           orderby mark.Order, type.FullName, method.Name
           select (mark.Moment, method.CreateDelegate<Action>()),
    ];

    /// `Exit` includes what `Title` resets.
    public static void Reset(Moment moment)
    {
        foreach (var reset in resets)
            if (reset.Moment <= moment)
                Guard.Run(reset.Run);
    }
}
