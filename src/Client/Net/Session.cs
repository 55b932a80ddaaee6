namespace Larkfield;

/// The API session on the game socket: sends calls and brings each reply back to the main thread.
public partial class Session
{
    public enum PacketType { NORMAL = 0, CIPHER = 1, COMPRESS = 2 }

    /// The current session of the signed-in player.
    public static Session? vsession;

    public virtual void CallAsList<T>(string methodName, PacketType packetType, Action<T, APIError?> onResponse, params object?[] args)
        => throw new NotImplementedException("The transport is being built beside this.");
}
