namespace Larkfield;

/// Whose model a visual unit builds. All numbers are 0 for one that only a screen shows.
public record struct ObjectIdInfo
{
    public uint id, playerId;
    public int npcIdx;
    public bool self;
}

/// Tells clicks and zones which field object a collider belongs to.
public sealed class ObjectIdController : Component
{
    /// The server's object id.
    public uint id;
    public uint playerId;
    public int npcIdx;

    /// The player's own unit.
    public bool self;
    public bool herbal;
}
