using System.Buffers;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;

namespace Larkfield.LocalWorld;

/// <summary>The API connection of one client. Reads and answers requests, and sends push messages.</summary>
sealed class ApiConnection(LocalWorldServer world, VirtualConnection connection) : IConnectionEnd
{
    readonly record struct Request(ushort Id, string Method, BodyType Type, byte[] Body);

    const int PushId = 1000, LongestBody = 256 * 1024, CompressFrom = 2048;
    readonly ArrayBufferWriter<byte> arrived = new();
    readonly ReplaceablePushes replaceable = new();
    long framesSent;

    /// <summary>The number of replies and push messages sent so far.</summary>
    public long FramesSent => Volatile.Read(ref framesSent);

    public async Task Receive(ReadOnlyMemory<byte> bytes)
    {
        arrived.Write(bytes.Span);
        var unread = arrived.WrittenMemory;
        try
        {
            while (TryRead(unread, out var request, out var length))
            {
                await world.Api.Turns.Take(connection.Session.Household);
                // After an exception, continue with the next request instead of repeating this one.
                Guard.Run(() => Answer(request));
                world.Api.Turns.Pass();
                unread = unread[length..];
            }
            if (unread.Length == arrived.WrittenCount)
                return;
            var rest = unread.ToArray();
            arrived.ResetWrittenCount();
            arrived.Write(rest);
        }
        catch (InvalidDataException e)
        {
            // After an invalid frame, the start of the next one is unknown, so close the connection.
            ClientFaults.Log($"An API connection is closed: {e.Message}");
            arrived.Clear();
            connection.Close();
        }
    }

    public void Closed() => world.Api.Leave(connection.Session, this);

    public void Push(Push push)
        => replaceable.Pass(push, passed => Send(PushId, null, JsonSerializer.SerializeToUtf8Bytes(passed, Json.Wire)));

    // Reads the first request. Returns false if it hasn't arrived completely.
    static bool TryRead(ReadOnlyMemory<byte> unread, out Request request, out int length)
    {
        var reader = new WireReader(unread);
        try
        {
            var id = reader.UShort();
            var method = Encoding.UTF8.GetString(reader.Take(reader.Short()));
            var type = (BodyType)reader.Byte();
            var bodyLength = reader.Int();
            if (bodyLength is < 0 or > LongestBody)
                throw new InvalidDataException($"A call announces a body of {bodyLength} bytes.");
            request = new(id, method, type, reader.Take(bodyLength).ToArray());
            length = unread.Length - reader.Remaining;
            return true;
        }
        catch (EndOfStreamException)
        {
            (request, length) = (default, 0);
            return false;
        }
    }

    void Answer(Request request)
    {
        var (id, method, type, body) = request;
        var rule = world.Switches.RuleFor(method);
        if (rule is { Never: true })
            return;
        if (rule is { Frame: { } frame })
            connection.Send(frame);
        else if (rule is { Body: { } text })
            Reply(Encoding.UTF8.GetBytes(text));
        else if (rule is { ErrorCode: { } code })
            Reply(ApiServer.Fail(method, new(code, rule.ErrorMsg)));
        else if (Unpack(type, body) is { } arguments)
            world.Api.Answer(new(world, connection.Session), method, arguments, Reply);
        else
            Reply(ApiServer.Fail(method, new(ERR_CODE_COMMON_INVALID_PARAMS)));

        void Reply(byte[] reply)
        {
            // Encrypt the reply if the request was encrypted.
            var replyType = rule?.Type ?? (type == BodyType.Plain ? null : BodyType.Cipher);
            void Pass() => world.Switches.Pass(reply, () => Send(id, replyType, reply));
            if (rule is { DelayMs: > 0 } or { After: { } } or { Delay: { } })
                rule.Wait().ContinueWith(_ => Pass());
            else
                Pass();
        }
    }

    // Decodes the body of a request. Returns null if it can't be decrypted.
    byte[]? Unpack(BodyType type, byte[] body)
    {
        try
        {
            return type == BodyType.Plain ? body : Bodies.Decrypt(body, connection.Key!);
        }
        catch (Exception e) when (e is CryptographicException or ArgumentException)
        {
            return null;
        }
    }

    void Send(ushort id, BodyType? type, byte[] body)
    {
        var chosen = type ?? (body.Length >= CompressFrom ? BodyType.Brotli : BodyType.Plain);
        var packed = Bodies.Pack(chosen, body, connection.Key!);
        Interlocked.Increment(ref framesSent);
        connection.Send(new WireWriter().UShort(id).Byte((byte)chosen).Int(packed.Length).Raw(packed).Written);
    }
}
