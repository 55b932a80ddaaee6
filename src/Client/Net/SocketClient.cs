using System.Buffers.Binary;
using System.Collections;
using System.Net.Sockets;
using System.Text;

namespace Larkfield;

/// <summary>A plain TCP connection that is processed once per frame by a component's routine. Main thread
/// only.</summary>
[UnusedHere]
public sealed class SocketClient
{
    public enum ConnectStatus { CONNECTED = 0, CONNECT_FAILED = 1, DISCONNECTED = 2 }

    /// <summary>A buffer that reads from and writes to a non-blocking socket.</summary>
    public sealed class Buffer : SessionBuffer
    {
        const int Growth = 128;

        /// <summary>Reads the available bytes. Returns false if the other side has closed the connection.</summary>
        public bool ReadFromSocket2(Socket socket)
        {
            if (end == buf.Length && !Compact())
                More(Growth);
            var count = socket.Receive(buf, end, buf.Length - end, SocketFlags.None);
            Log.Info($"r={count}");
            if (count < 1)
                return false;
            end += count;
            return true;
        }

        public void WriteToSocket(Socket socket) => start += socket.Send(buf, start, availableBytes, SocketFlags.None);
    }

    const int Retries = 3;
    const byte ShortFollows = 254, IntFollows = 255;

    readonly Buffer readBuffer = new(), writeBuffer = new();
    Action<Exception?>? _onReadHandler;
    bool close;

    // --- Opening and closing the connection, and exchanging data with the socket once per frame

    public void Connect(Component component, string host, int port, Action<ConnectStatus, Exception?> onConnected,
        Action<Exception?> onReadHandler)
        => component.StartRoutine(SocketWork(host, port, Retries, onConnected, onReadHandler));

    /// <summary>Called with null when data has arrived, or with the exception when the connection has failed. If data
    /// is already waiting, a new handler is called at once.</summary>
    public Action<Exception?>? onReadHandler
    {
        set
        {
            _onReadHandler = value;
            Log.Info($"AVAIL={availableBytes}");
            if (availableBytes > 0)
                value?.Invoke(null);
        }
    }

    public void Close() => close = true;

    IEnumerator SocketWork(string host, int port, int retries, Action<ConnectStatus, Exception?> onConnected,
        Action<Exception?> handler)
    {
        onReadHandler = handler;
        for (var failures = 0; ; failures++)
        {
            var socket = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
            Exception? error = null;
            var connecting = NetCommon.StartThread("SocketClient", () =>
            {
                try
                {
                    socket.Connect(host, port);
                }
                catch (Exception e)
                {
                    error = e;
                }
            });
            while (connecting.IsAlive)
                yield return null;
            if (error == null)
            {
                onConnected(ConnectStatus.CONNECTED, null);
                socket.Blocking = false;
                while (!close && Work(socket, onConnected))
                    yield return null;
                socket.Dispose();
                yield break;
            }
            socket.Dispose();
            if (failures < retries)
                continue;
            onConnected(ConnectStatus.CONNECT_FAILED, error);
            yield break;
        }
    }

    // Reads and writes what the socket can handle without blocking. Returns false if the connection has ended.
    bool Work(Socket socket, Action<ConnectStatus, Exception?> onConnected)
    {
        try
        {
            if (socket.Poll(0, SelectMode.SelectRead))
            {
                if (!readBuffer.ReadFromSocket2(socket))
                {
                    onConnected(ConnectStatus.DISCONNECTED, null);
                    return false;
                }
                Log.Info($"A={availableBytes}");
                _onReadHandler?.Invoke(null);
            }
            if (writeBuffer.availableBytes > 0 && socket.Poll(0, SelectMode.SelectWrite))
                writeBuffer.WriteToSocket(socket);
            return true;
        }
        catch (Exception e)
        {
            _onReadHandler?.Invoke(e);
            return false;
        }
    }

    // --- Reading. If too few bytes have arrived, these methods throw an exception and consume nothing

    public int availableBytes => readBuffer.availableBytes;
    public byte ReadByte() => readBuffer.ReadByte();
    public short ReadShort() => readBuffer.ReadShort();
    public int ReadInt() => readBuffer.ReadInt();
    public short PeekShort() => readBuffer.PeekShort(0);
    public int PeekInt() => readBuffer.PeekInt(0);
    public void Consume(int n) => readBuffer.Consume(n);
    public byte[] Read(int n) => readBuffer.Read(n);
    public T ToObject<T>(int l) => readBuffer.ToObject<T>(l);

    /// <summary>Returns the length of the text or JSON value at `index`, or -1 if the value hasn't arrived
    /// completely.</summary>
    public int ReadFlexibleLength(int index)
    {
        var first = readBuffer.PeekByte(index);
        Log.Info($"PEEK={first}");
        var header = first switch { IntFollows => 5, ShortFollows => 3, _ => 1 };
        if (availableBytes < header)
            return -1;
        var length = first switch
        {
            IntFollows => readBuffer.PeekInt(index + 1),
            ShortFollows => (ushort)readBuffer.PeekShort(index + 1),
            _ => first,
        };
        if (length < 0)
            throw new InvalidDataException($"A value can't have {length} bytes.");
        if (availableBytes - header < length)
            return -1;
        readBuffer.Consume(header);
        return length;
    }

    public string ReadString()
    {
        var length = ReadFlexibleLength(0);
        return length >= 0 ? readBuffer.ReadString(length) : throw new SocketException((int)SocketError.WouldBlock);
    }

    // --- Writing to a buffer. `Work` sends its content, once per frame

    public void Write(byte[] bytes) => writeBuffer.Write(bytes);

    public void WriteInt16(short value) => WriteInt16((ushort)value);

    public void WriteInt16(ushort value)
    {
        var bytes = new byte[2];
        BinaryPrimitives.WriteUInt16LittleEndian(bytes, value);
        Write(bytes);
    }

    public void WriteInt32(int value)
    {
        var bytes = new byte[4];
        BinaryPrimitives.WriteInt32LittleEndian(bytes, value);
        Write(bytes);
    }

    public void WriteFlexibleLength(int length)
    {
        if (length < ShortFollows)
        {
            writeBuffer.WriteByte((byte)length);
            return;
        }
        writeBuffer.WriteByte(length <= ushort.MaxValue ? ShortFollows : IntFollows);
        if (length <= ushort.MaxValue)
            WriteInt16((ushort)length);
        else
            WriteInt32(length);
    }

    public void WriteString(string text) => WriteSized(Encoding.UTF8.GetBytes(text));

    public void WriteToJson(object o) => WriteSized(VLJson.ToJsonBytes(o));

    void WriteSized(byte[] bytes)
    {
        WriteFlexibleLength(bytes.Length);
        Write(bytes);
    }
}
