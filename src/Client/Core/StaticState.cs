using System.Reflection;

namespace Larkfield;

public enum Moment
{
    /// <summary>The return to the title: the session is over, the program goes on.</summary>
    Title,

    /// <summary>The program ends. Static state must be reset then because tests run the program many times in one
    /// process.</summary>
    Exit,
}

/// <summary>Marks a static method without parameters that resets the static state of its class at the given moment,
/// such as the return to the title. It must also work when there is nothing to reset.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class ResetAtAttribute(Moment moment) : Attribute
{
    public Moment Moment => moment;

    /// <summary>Reset methods with a lower order run first. Those with the same order run in the order of their class
    /// names.</summary>
    public int Order { get; init; }
}

/// <summary>Resets the client's static state by calling all methods marked `[ResetAt]`.</summary>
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

    /// <summary>Resets static state at the given moment. `Exit` includes what `Title` resets.</summary>
    public static void Reset(Moment moment)
    {
        foreach (var reset in resets)
            if (reset.Moment <= moment)
                Guard.Run(reset.Run);
    }
}
