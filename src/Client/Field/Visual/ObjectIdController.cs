namespace Larkfield;

/// <summary>Identifies the field object that a visual unit belongs to. All numbers are 0 for one that is only shown on
/// a screen.</summary>
public record struct ObjectIdInfo
{
    public uint id, playerId;
    public int npcIdx;
    public bool self;
}

/// <summary>Tells clicks and zones which field object a collider belongs to.</summary>
public sealed class ObjectIdController : Component
{
    /// <summary>The server's object id.</summary>
    public uint id;
    public uint playerId;
    public int npcIdx;

    /// <summary>The player's own unit.</summary>
    public bool self;
    public bool herbal;
}
