using System.Text.Json;

namespace Larkfield.LocalWorld;

/// Answers a call with the values of `_0`, `_1` and so on. Those it leaves out are empty.
public delegate object?[] CallHandler(Call call);

/// Ends a call with an error that the client shows.
public sealed class CallError(int code, string? text = null) : Exception(text ?? $"Error {code}")
{
    public int Code => code;
    public string? Text => text;
}

/// One call of the game API, while it is answered. The world's progress is locked and saved around it.
public sealed class Call(LocalWorldServer world, SocketSession session, Progress progress, string method, JsonElement arguments)
{
    /// A value that is left out of the reply; null stands for an empty one.
    public static readonly object Nothing = new();

    public LocalWorldServer World => world;
    public SocketSession Session => session;
    public Progress Progress => progress;
    public string Method => method;

    /// Who calls. A call that needs a player fails before the sign-in.
    public Player Player => progress.Find(session.UserSeq) ?? throw new CallError(Errors.NotSignedIn);

    public bool Bool(int index) => Argument(index) is { ValueKind: JsonValueKind.True };
    public int Int(int index) => (int)Long(index);
    public long Long(int index) => Argument(index) is { ValueKind: JsonValueKind.Number } number ? number.GetInt64() : 0;
    public string Text(int index) => Argument(index) is { ValueKind: JsonValueKind.String } text ? text.GetString()! : "";

    /// A record or an array of them.
    public T? Record<T>(int index) => Argument(index) is { } argument ? argument.Deserialize<T>(Json.Wire) : default;

    JsonElement? Argument(int index)
        => arguments.ValueKind == JsonValueKind.Array && index < arguments.GetArrayLength() ? arguments[index] : null;
}
