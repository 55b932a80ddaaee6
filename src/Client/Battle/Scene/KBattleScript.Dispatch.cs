using System.Reflection;

namespace Larkfield;

// Dispatches server messages to their handler methods.
public partial class KBattleScript
{
    // Each instance method named `CMD_…`, and `DebugMsg`, handles the message type of its parameter.
    static readonly MethodInfo[] handlers =
    [
        .. typeof(KBattleScript).GetMethods(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic)
            .Where(method => method.Name.StartsWith("CMD_", StringComparison.Ordinal) || method.Name == "DebugMsg")
            .Where(method => method.GetParameters().Length == 1),
    ];

    public readonly SwitchType switchType = new();

    /// <summary>Called with each message before its handler, for tests.</summary>
    internal static Action<object>? onDispatch;

    [ResetAt(Moment.Exit)]
    static void ForgetListener() => onDispatch = null;

    internal static IEnumerable<Type> HandledMessages => handlers.Select(MessageOf);

    static Type MessageOf(MethodInfo handler) => handler.GetParameters().Single().ParameterType;

    void AddHandlers()
    {
        var register = typeof(SwitchType).GetMethod(nameof(SwitchType.Case))!;
        foreach (var handler in handlers)
        {
            var message = MessageOf(handler);
            var action = handler.CreateDelegate(typeof(Action<>).MakeGenericType(message), this);
            register.MakeGenericMethod(message).Invoke(switchType, [action]);
        }
    }

    /// <summary>Calls the handler of a message. An exception in it is logged, and the next messages are handled as
    /// usual.</summary>
    public void Dispatch(object message)
    {
        onDispatch?.Invoke(message);
        try
        {
            switchType.Switch(message);
        }
        catch (Exception e)
        {
            Log.Exception(e);
        }
    }

    // Never called, because the connection handles these messages itself.
    void CMD_TimeElapsed(vq.VMsgTimeElapsed x) { }
}
