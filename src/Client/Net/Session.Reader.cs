using System.Security.Cryptography;
using System.Text;

namespace Larkfield;

// The session's reader thread. It splits the server's byte stream into replies and push messages, and decodes them.
public partial class Session
{
    // The maximum length of a message body in bytes. A greater length means that the stream is corrupt.
    const int MaxBody = 64 << 20;

    /// <summary>Reads messages until the connection ends.</summary>
    public void OnRead2(VLPipeStream stream2)
    {
        using var reader = new BinaryReader(stream2);
        try
        {
            while (ReadFrame(reader)) { }
        }
        catch (EndOfStreamException)
        {
            return;   // the connection has ended
        }
        if (vtcp is VirtualTCP3 connection)
            connection.GiveUp();
    }

    // Reads one message. Returns false if the stream is corrupt and can't be read any further.
    bool ReadFrame(BinaryReader reader)
    {
        var id = reader.ReadUInt16();
        var packetType = (PacketType)reader.ReadByte();
        var length = reader.ReadInt32();
        if (length is < 0 or > MaxBody)
        {
            Log.Error($"The server announces a reply of {length} bytes: the session can't go on.");
            return false;
        }
        // on disposal, skips any bytes that the handler didn't read
        using var sent = new LimitSizeReadFromBinaryReader(reader, length);
        if (id == MSG_CALL_ID)
            Read(sent, packetType, ReceivePush);
        else if (!ReadReply(id, sent, packetType))
            Log.Error($"Not Contains CID Key: {id}, l: {length}");
        Interlocked.Increment(ref framesRead);
        return true;
    }

    // Reads the reply to the call `id`, and queues the call's callback. Returns false if no such call is waiting for a
    // reply.
    bool ReadReply(ushort id, Stream sent, PacketType packetType)
    {
        ReceiveHandler handler;
        lock (lockObj)
            if (!wait2.TryGetValue(id, out handler))
                return false;
        try
        {
            Read(sent, packetType, handler.r);
        }
        finally
        {
            lock (lockObj)
                wait2.Remove(id);
        }
        return true;
    }

    static void Read(Stream sent, PacketType packetType, Action<Stream> handle)
    {
        switch (packetType)
        {
            case PacketType.CIPHER:
                handle(Decrypt(sent));
                break;
            case PacketType.COMPRESS:
                using (var unpacked = new BroltiDecompressStream(sent))
                    // limit the size, because a few compressed bytes can expand to any length
                    handle(new LimitSizeStream(unpacked, MaxBody));
                break;
            default:
                handle(sent);
                break;
        }
    }

    // Decrypts a message body. If it isn't encrypted with the session's key, returns an empty stream, which the handler
    // then reports as an error.
    static Stream Decrypt(Stream sent)
    {
        using var whole = new MemoryStream();
        sent.CopyTo(whole);
        try
        {
            return new MemoryStream(TCPPacket.DecryptAES128CBC(SocketManager.GetKey(), whole.ToArray()));
        }
        catch (CryptographicException e)
        {
            Log.Exception(e);
            return Stream.Null;
        }
    }

    // Runs an action on the main thread, unless the session has ended meanwhile.
    void Post(Action act) => MainDataManager.AddMainAction(() =>
    {
        if (!isOver)
            act();
    });

    void Answer<T>(Stream body, Action<T, APIError?> onResponse)
    {
        APIReturn<T> reply = default;
        try
        {
            reply = Decode<APIReturn<T>>(body);
        }
        catch (Exception e)
        {
            Log.Exception(e);
            reply.Err = new() { ErrorType = APIError.ClientFailure, ErrorCode = RkErrors.ERR_CODE_COMMON_UNMARSHAL_JSON };
        }
        Post(() => onResponse(reply.Value, reply.Err));
    }

    void ReceivePush(Stream body)
    {
        try
        {
            if (Decode<vw.SessionMessage?>(body) is { } message)
                Post(() => MainDataManager.ReceivedPushMessage(message));
        }
        catch (Exception e)
        {
            Log.Exception(e);
        }
    }

    static T Decode<T>(Stream body)
    {
        using var text = new StreamReader(body, Encoding.UTF8);
        return VLJson.ToObject<T>(text);
    }
}
