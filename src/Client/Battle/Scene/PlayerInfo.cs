namespace Larkfield;

/// <summary>One player of a field with the player's live units. Player 0 owns the monsters.</summary>
public class PlayerInfo
{
    public uint playerId;
    public readonly Dictionary<uint, ZUnitObject> units = [];

    /// <summary>Stays set when that unit has ended.</summary>
    public ZUnitObject? currentUnitObject;

    public void Add(ZUnitObject o)
    {
        var id = o.x.ObjId;
        units.Add(id, o);
        o.onEnd(() => units.Remove(id));
    }

    public void SetSelected(ZUnitObject o)
    {
        if (o.playerInfo == this)
            currentUnitObject = o;
        else
            Log.Error("Invalid Set");
    }
}
