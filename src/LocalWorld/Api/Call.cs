namespace Larkfield.LocalWorld;

/// <summary>Refuses a call with one of the client's error codes (`ERR_CODE_...`). All that the call has changed is
/// undone.</summary>
public sealed class CallError(int code, string? text = null) : Exception(text ?? $"Error {code}")
{
    public int Code => code;
    public string? Text => text;
}

/// <summary>One call of the game API while it is answered: a transaction with the player who calls.</summary>
public sealed class Call : Transaction
{
    readonly SocketSession? session;
    readonly long userSeq;

    internal Call(LocalWorldServer world, SocketSession? session, long userSeq = 0) : base(world)
        => (this.session, this.userSeq) = (session, userSeq);

    /// <summary>The player who calls; 0 before the login.</summary>
    public long UserSeq => session?.UserSeq ?? userSeq;

    /// <summary>The call's name, such as "item.sell_item".</summary>
    public string Method { get; internal set; } = "";

    public Player Player => FindPlayer(UserSeq) ?? throw new CallError(ERR_CODE_USER_NOT_LOGIN);

    /// <summary>The client's socket. Calls that the world makes for a player have none, and are refused where it is
    /// needed.</summary>
    public SocketSession Session => session ?? throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);

    internal List<Action> AfterReplyActions { get; } = [];

    /// <summary>Runs an action after the reply was sent, for what the client must get later than it. Pushes are sent
    /// before the reply.</summary>
    public void AfterReply(Action action) => AfterReplyActions.Add(action);
}
