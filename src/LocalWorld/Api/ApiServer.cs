using System.Collections.Concurrent;
using System.Text;
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Larkfield.LocalWorld;

/// <summary>Answers the calls of the game API and sends pushes.</summary>
sealed class ApiServer(LocalWorldServer world, bool allowsCheats) : IConnectionServer
{
    const string ScriptSuffix = "__lua__";
    const int LongestLoggedName = 80, MostUnanswered = 1000;

    readonly ConcurrentDictionary<SocketSession, ApiConnection> connections = new();
    readonly ConcurrentDictionary<long, SocketSession> sessionsByPlayer = new();
    readonly ConcurrentDictionary<string, bool> unanswered = new();

    /// <summary>Determines the order in which clients' calls are handled.</summary>
    public Turns Turns { get; } = new(TimeProvider.System);

    /// <summary>The names of calls that were received but have no handler.</summary>
    public ICollection<string> Unanswered => unanswered.Keys;

    /// <summary>Whether any player with a client is signed in, as opposed to dolls.</summary>
    public bool HasPeople => !sessionsByPlayer.IsEmpty;

    /// <summary>Returns the number of replies and push messages sent to a player, or null if the player isn't signed in
    /// with a client. Tests compare it with the number received.</summary>
    public long? FramesSentTo(long userSeq) => sessionsByPlayer.TryGetValue(userSeq, out var session)
        ? connections.GetValueOrDefault(session)?.FramesSent : null;

    public IConnectionEnd Accept(VirtualConnection connection)
        => connections[connection.Session] = new ApiConnection(world, connection);

    /// <summary>Signs out the player whose connection was closed, unless the client has opened a new one
    /// meanwhile.</summary>
    public void Leave(SocketSession session, ApiConnection closed)
    {
        if (connections.TryRemove(new(session, closed)) && session.UserSeq != 0)
            world.Store.Use(tx => SignOut(tx, session));
    }

    /// <summary>Signs a player in to a session. Signs out the session's previous player, and ends the player's other
    /// session.</summary>
    public void SignIn(SocketSession session, Player player)
    {
        var (tx, userSeq) = (player.Tx, player.UserSeq);
        SignOut(tx, session);
        if (sessionsByPlayer.TryGetValue(userSeq, out var other) && other != session)
        {
            player.Push(new("DUPLICATE_LOGIN"));
            SignOut(tx, other, isReplaced: true);
        }
        tx.AfterCommit(() =>
        {
            session.UserSeq = userSeq;
            sessionsByPlayer[userSeq] = session;
        });
        player.GoOnline();
    }

    /// <summary>Whether the player is signed in, but lost the connection at least this many seconds ago.</summary>
    public bool IsAway(long userSeq, int seconds = 0)
        => sessionsByPlayer.TryGetValue(userSeq, out var session) && session.AwaySince + seconds <= world.Clock.Now.ToUnixTimeSeconds();

    /// <summary>Returns how many bytes were sent to the player's client, and how many of them it has acknowledged. Null if he isn't
    /// signed in with a client.</summary>
    public (long Sent, long Acknowledged)? TrafficOf(long userSeq)
        => sessionsByPlayer.TryGetValue(userSeq, out var session) ? session.Traffic : null;

    /// <summary>Tells others who has lost the connection, and who is back. Called once a second, so that a client can't
    /// flood them by connecting again and again.</summary>
    public void UpdatePresence()
    {
        foreach (var (userSeq, session) in sessionsByPlayer)
            if (!connections.ContainsKey(session))
                // He has left while the disk was full. Without this he would stay signed in, and others would wait for him.
                world.Store.Use(tx => SignOut(tx, session));
            else if (session.AwaitsPlayer != session.AwaySince.HasValue)
                world.Store.Use(tx =>
                {
                    if (session.UserSeq != userSeq)
                        return;   // he has signed out meanwhile
                    var isAway = session.AwaySince == null;
                    tx.AfterCommit(() => session.AwaySince = isAway ? tx.Now : null);
                    tx.GetPlayer(userSeq).Did(new PresenceChanged(isAway));
                });
    }

    void SignOut(Transaction tx, SocketSession session, bool isReplaced = false)
    {
        if (tx.FindPlayer(session.UserSeq) is not { } player)
            return;
        player.GoOffline(isReplaced);
        tx.AfterCommit(() =>
        {
            sessionsByPlayer.TryRemove(session.UserSeq, out _);
            session.UserSeq = 0;
        });
    }

    /// <summary>Sends a push message to one player's client, or to all clients if `userSeq` is 0.</summary>
    public void Push(Push push, long userSeq)
    {
        if (userSeq == 0)
        {
            foreach (var connection in connections.Values)
                connection.Push(push);
            world.Townsfolk?.HearAll(push);
        }
        else if (sessionsByPlayer.TryGetValue(userSeq, out var session))
            connections.GetValueOrDefault(session)?.Push(push);
        else
            world.Townsfolk?.Hear(push, userSeq);
    }

    /// <summary>Handles a call. Calls `send` exactly once with the reply, because the client would otherwise wait
    /// forever. Sends a successful reply before the next transaction begins, so that no later push message can overtake
    /// it.</summary>
    public void Answer(Call call, string method, ReadOnlyMemory<byte> arguments, Action<byte[]> send)
    {
        world.Switches.OnCall?.Invoke(method);
        world.Switches.OnArguments?.Invoke(method, Encoding.UTF8.GetString(arguments.Span));
        try
        {
            using var json = Parse(arguments);
            Run(call, method, json.RootElement, reply =>
            {
                // Serialize the reply before committing: if that fails, the call is rolled back.
                var text = Reply(reply, null);
                call.AfterCommit(() => send(text));
            });
        }
        catch (CallError e)
        {
            if (call.UserSeq != 0 && ClientCall.All.ContainsKey(method))
                ClientFaults.Log($"The world refuses {method} with {e.Code}.");
            send(Fail(method, e));
        }
        catch (DatabaseException e)
        {
            Log.Exception(e);
            send(Fail(method, new(ERR_CODE_COMMON_DB_ERROR, e.TakesNoChanges ? e.Notice(world.IsShared) : null)));
        }
        catch (Exception e)
        {
            Log.Exception(e);
            send(Fail(method, new(ERR_CODE_COMMON_SERVER_ERROR)));
        }
    }

    /// <summary>Runs a call as one transaction and returns its response record. `beforeCommit` receives the record. If
    /// it throws, the call is rolled back.</summary>
    public object Run(Call call, string method, JsonElement arguments, Action<object>? beforeCommit = null)
        => world.Store.Run(call, _ =>
        {
            var handler = world.Features.Handlers.GetValueOrDefault(method);
            if (call.UserSeq == 0 && handler is not { IsBeforeLogin: true })
                throw new CallError(ERR_CODE_USER_NOT_LOGIN);
            if (IsCheat(method) && !allowsCheats)
                throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
            var reply = handler?.Run(call, arguments) ?? WithoutHandler(method);
            beforeCommit?.Invoke(reply);
            call.AfterReplyActions.ForEach(action => call.AfterCommit(action));
            return reply;
        });

    public static byte[] Fail(string method, CallError error) => Reply(EmptyReply(method), error);

    static bool IsCheat(string method) => method.Contains("cheat", StringComparison.OrdinalIgnoreCase);

    object WithoutHandler(string method)
    {
        var name = string.Concat(method.Take(LongestLoggedName).Select(c => char.IsControl(c) ? '?' : c));
        if (unanswered.Count < MostUnanswered && unanswered.TryAdd(name, true))
            Log.Warning($"The call {name} has no handler; it gets an empty reply.");
        return method.EndsWith(ScriptSuffix, StringComparison.Ordinal) ? new ScriptReply("{}") : EmptyReply(method);
    }

    static object EmptyReply(string method) => ClientCall.All.GetValueOrDefault(method)?.EmptyReply() ?? new object();

    static JsonDocument Parse(ReadOnlyMemory<byte> arguments)
    {
        try
        {
            return JsonDocument.Parse(arguments);
        }
        catch (JsonException)
        {
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        }
    }

    static byte[] Reply(object value, CallError? error)
        => JsonSerializer.SerializeToUtf8Bytes(new Envelope(error == null ? null : new(1, error.Code, error.Text), value), Json.Wire);

    // The outer object of every reply. `Err` is always written, because the client expects it even without an error.
    sealed record Envelope([property: JsonIgnore(Condition = JsonIgnoreCondition.Never)] Refusal? Err, object Value);
    sealed record Refusal(int ErrorType, int ErrorCode, string? ErrorMsg);
}
