namespace Larkfield;

/// <summary>Whose model a visual unit builds. All numbers are 0 for one that only a screen shows.</summary>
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
