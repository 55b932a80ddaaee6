namespace Larkfield.Tests.Scene;

/// <summary>A fake battle connection that records what the client sends.</summary>
sealed class RecordedLink : IVirtualTCP
{
    public List<object> Sent { get; } = [];
    public bool IsClosed { get; private set; }

    public void Write2(byte[] data, int offset, int count)
    {
        var reader = new BinaryReader(new MemoryStream(data, offset, count));
        Sent.Add(vq.ClientPacket.Decode(reader, reader.ReadByte())!);
    }

    public void ConnectAsync2(uint serverId, bool isSession, Action<int, string?, VLPipeStream?> onConnected) { }
    public void Disconnect() => IsClosed = true;
    public void Flush() { }
}
