using System.Text;

namespace Larkfield;

/// <summary>The API session on the game socket. Sends calls to the server and delivers the replies on the main thread,
/// in the order in which they arrive. Thread-safe. Each call gets exactly one answer, unless the session ends first,
/// which drops all open calls.</summary>
public partial class Session
{
    public enum PacketType { NORMAL = 0, CIPHER = 1, COMPRESS = 2 }

    /// <summary>The common structure of all replies.</summary>
    public struct APIReturn<T>
    {
        public APIError? Err;
        public T Value;
    }

    /// <summary>The return value of a script on the server.</summary>
    public class LuaRet
    {
        public string? _0;
    }

    /// <summary>Reads the reply to a call from the body stream.</summary>
    public struct ReceiveHandler(Action<Stream> r)
    {
        public Action<Stream> r = r;
    }

    public delegate void battleMessageHandler_t(object o);

    public const ushort MSG_CALL_ID = 1000, MIN_CALL_ID = 2000;

    /// <summary>The current session of the signed-in player.</summary>
    public static Session? vsession;

    [ResetAt(Moment.Exit)]
    static void Forget() => vsession = null;

    /// <summary>The signed-in player.</summary>
    public rk.UserInfo? userInfo;

    public event battleMessageHandler_t? battleMessage;

    readonly object lockObj = new();
    readonly Dictionary<ushort, ReceiveHandler> wait2 = [];
    IVirtualTCP? vtcp;
    volatile bool isOver;
    BinaryWriter frames;
    ushort callId = MIN_CALL_ID;

    long framesRead;

    /// <summary>The number of replies and pushes that the main thread has received.</summary>
    internal long FramesRead => Volatile.Read(ref framesRead);

    /// <summary>The number of calls that are still waiting for their reply.</summary>
    internal int OpenCalls
    {
        get
        {
            lock (lockObj) return wait2.Count;
        }
    }

    public Session(IVirtualTCP? vtcp = null)
    {
        this.vtcp = vtcp;
        frames = new(new WriteOnly(vtcp));
    }

    /// <summary>Connects and opens a session. Blocks while connecting, so don't call it on the main thread.
    /// `onConnected` runs on the calling thread if it fails and on the main thread if it succeeds.</summary>
    public static void Connect(string server, int port, Action<Session?, APIError?> onConnected)
        => Connect(NetCommon.VirtualTCP(server, port), onConnected);

    internal static void Connect(IVirtualTCP vtcp, Action<Session?, APIError?> onConnected)
        => vtcp.ConnectAsync2(0, true, (code, text, pipe) =>
        {
            if (code is not (ConnectErrCode.CONNECTED or ConnectErrCode.RECONNECTED))
            {
                onConnected(null, new() { ErrorType = APIError.ClientFailure, ErrorCode = code, ErrorMsg = text });
                return;
            }
            var session = new Session(vtcp);
            MainDataManager.AddMainAction(() => onConnected(session, null));
            NetCommon.StartThread("Session", () => session.OnRead2(pipe!));
        });

    /// <summary>Ends the session. Later calls to the server aren't sent.</summary>
    public void Disconnect()
    {
        lock (lockObj)
        {
            isOver = true;
            vtcp?.Disconnect();
            vtcp = null;
            frames = new(new WriteOnly(null));
        }
    }

    /// <summary>Calls a function of the server, with `args` as a JSON array.</summary>
    public virtual void CallAsList<T>(string methodName, PacketType packetType, Action<T, APIError?> onResponse,
        params object?[] args)
        => Call(methodName, packetType, args, body => Answer(body, onResponse));

    /// <summary>Calls the Lua function `methodName` on the server.</summary>
    public void CallLua(string methodName, PacketType packetType, string json, Action<string?, APIError?> onResponse)
        => Call(methodName + "__lua__", packetType, json,
            body => Answer<LuaRet?>(body, (ret, error) => onResponse(ret?._0, error)));

    void Call(string name, PacketType packetType, object arguments, Action<Stream> onReply)
    {
        lock (lockObj)
        {
            callId = NextCallId();
            var body = arguments is string json ? Encoding.UTF8.GetBytes(json) : VLJson.ToJsonBytes(arguments);
            if (packetType != PacketType.NORMAL)
                body = TCPPacket.EncryptAES128CBC(SocketManager.GetKey(), body);
            var nameBytes = Encoding.UTF8.GetBytes(name);
            frames.Write(callId);
            frames.Write((short)nameBytes.Length);
            frames.Write(nameBytes);
            frames.Write((byte)packetType);
            frames.Write(body.Length);
            frames.Write(body);
            wait2[callId] = new(onReply);
            vtcp?.Flush();
        }
    }

    // Returns the next call id. The ids wrap around. Skips ids that still wait for a reply, because a late reply would
    // otherwise be taken for the answer to the new call.
    ushort NextCallId()
    {
        var id = callId;
        do
            id = id == ushort.MaxValue ? MIN_CALL_ID : (ushort)(id + 1);
        while (id != callId && wait2.ContainsKey(id));
        if (wait2.Remove(id, out var forgotten))
            forgotten.r(Stream.Null);
        return id;
    }

    public void receivedBattleMessage(object o) => battleMessage?.Invoke(o);

    /// <summary>A stream that sends the written bytes through `vtcp`, or drops them if that is null.</summary>
    public sealed class WriteOnly(IVirtualTCP? vtcp) : OneWayStream
    {
        public override bool CanWrite => true;
        public override long Position { get; set; }
        public override int Read(byte[] buffer, int offset, int count) => 0;
        public override void Write(byte[] buffer, int offset, int count) => vtcp?.Write2(buffer, offset, count);
    }
}
