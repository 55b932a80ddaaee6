namespace Larkfield.LocalWorld;

/// <summary>Refuses a call with one of the client's error codes (`ERR_CODE_...`). Rolls back everything that the call
/// has changed.</summary>
public sealed class CallError(int code, string? text = null) : Exception(text ?? $"Error {code}")
{
    public int Code => code;
    public string? Text => text;
}

/// <summary>An API call that is being processed: a transaction with the calling player.</summary>
public sealed class Call : Transaction
{
    readonly SocketSession? session;
    readonly long userSeq;

    internal Call(LocalWorldServer world, SocketSession? session, long userSeq = 0) : base(world)
        => (this.session, this.userSeq) = (session, userSeq);

    /// <summary>The id of the calling player, or 0 before the login.</summary>
    public long UserSeq => session?.UserSeq ?? userSeq;

    /// <summary>The call's name, such as "item.sell_item".</summary>
    public string Method { get; internal set; } = "";

    public Player Player => FindPlayer(UserSeq) ?? throw new CallError(ERR_CODE_USER_NOT_LOGIN);

    /// <summary>The client's connection. Throws if the server itself made this call.</summary>
    public SocketSession Session => session ?? throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);

    internal List<Action> AfterReplyActions { get; } = [];

    /// <summary>Runs an action after the reply was sent. Use it for messages that must arrive after the reply, because
    /// ordinary pushes are sent before it.</summary>
    public void AfterReply(Action action) => AfterReplyActions.Add(action);
}
