namespace Larkfield;

/// <summary>Identifies the field object that a visual unit represents. All numbers are 0 for a unit that is only shown
/// on a screen.</summary>
public record struct ObjectIdInfo
{
    public uint id, playerId;
    public int npcIdx;
    public bool self;
}

/// <summary>Identifies the field object of a collider, for clicks and trigger zones.</summary>
public sealed class ObjectIdController : Component
{
    /// <summary>The id that the server has given to the field object.</summary>
    public uint id;
    public uint playerId;
    public int npcIdx;

    /// <summary>Whether this is the player's own unit.</summary>
    public bool self;
    public bool herbal;
}
