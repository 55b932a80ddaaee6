namespace vq;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public interface IPacketEncoder;

public partial class CMsgMoveZone : IPacketEncoder
{
    public int X, Y, Z;
    public string? LEVEL_NAME, SPOT_NAME;
}
