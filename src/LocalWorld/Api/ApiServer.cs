using System.Collections.Concurrent;
using System.Text.Json;

namespace Larkfield.LocalWorld;

/// Answers the calls of the game API and sends pushes.
sealed class ApiServer(LocalWorldServer world) : IConnectionServer
{
    const string ScriptSuffix = "__lua__";

    readonly ConcurrentDictionary<SocketSession, ApiConnection> connections = new();

    public IConnectionEnd Accept(VirtualConnection connection)
        => connections[connection.Session] = new ApiConnection(this, connection, world.Switches);

    /// A client that has opened another connection meanwhile is still there.
    public void Leave(SocketSession session, ApiConnection closed)
    {
        if (!connections.TryRemove(new(session, closed)))
            return;
        world.Progress.Use(progress =>
        {
            if (progress.Find(session.UserSeq) is { } player)
                (player.IsOnline, player.LastLogoutAt) = (false, DateTimeOffset.UtcNow.ToUnixTimeSeconds());
        });
    }

    /// Makes this session the player's only one. The others are told so, and can't act for the player any more.
    public void SignIn(SocketSession session, long userSeq)
    {
        foreach (var (other, connection) in connections)
            if (other != session && other.UserSeq == userSeq)
            {
                connection.Push(new("DUPLICATE_LOGIN"));
                other.UserSeq = 0;
            }
        session.UserSeq = userSeq;
    }

    /// To the clients of one player, or to all when `userSeq` is 0.
    public void Push(Push push, long userSeq)
    {
        foreach (var (session, connection) in connections)
            if (userSeq == 0 || session.UserSeq == userSeq)
                connection.Push(push);
    }

    /// The text of the reply; never silence, for the client waits without end.
    public byte[] Answer(SocketSession session, string method, ReadOnlyMemory<byte> arguments)
    {
        try
        {
            using var json = JsonDocument.Parse(arguments);
            // The reply is written under the lock, too: its values may still be the player's own lists.
            return world.Progress.Use(progress => Reply(method, Find(method)(new(world, session, progress, method, json.RootElement)), null));
        }
        catch (CallError e)
        {
            return Fail(method, e);
        }
        catch (JsonException e)
        {
            Log.Warning($"{method} came with arguments that are no JSON: {e.Message}");
            return Fail(method, new(Errors.BadArguments));
        }
        catch (Exception e)
        {
            Log.Exception(e);
            return Fail(method, new(Errors.ServerError));
        }
    }

    public static byte[] Fail(string method, CallError error) => Reply(method, [], error);

    static CallHandler Find(string method)
        => CallTable.Handlers.GetValueOrDefault(method)
        ?? (method.EndsWith(ScriptSuffix, StringComparison.Ordinal) ? _ => ["{}"] : _ => []);

    static byte[] Reply(string method, object?[] values, CallError? error)
    {
        var buffer = new MemoryStream();
        using (var json = new Utf8JsonWriter(buffer, new() { Encoder = Json.Wire.Encoder }))
        {
            json.WriteStartObject();
            json.WritePropertyName("Err");
            JsonSerializer.Serialize(json, error == null ? null : new { ErrorType = 1, ErrorCode = error.Code, ErrorMsg = error.Text }, Json.Wire);
            json.WriteStartObject("Value");
            var fields = ReplyShapes.Of(method);
            for (var i = 0; i < Math.Max(values.Length, fields.Length); i++)
            {
                var value = values.ElementAtOrDefault(i);
                json.WritePropertyName($"_{i}");
                JsonSerializer.Serialize(json, i < fields.Length ? fields[i].Fit(value) : value, Json.Wire);
            }
            json.WriteEndObject();
            json.WriteEndObject();
        }
        return buffer.ToArray();
    }
}
