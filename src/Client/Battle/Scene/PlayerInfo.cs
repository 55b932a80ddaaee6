namespace Larkfield;

/// <summary>A player in the field, with all of the player's living units. Player 0 owns the monsters.</summary>
public class PlayerInfo
{
    public uint playerId;
    public readonly Dictionary<uint, ZUnitObject> units = [];

    /// <summary>The player's current unit. Not cleared when that unit is removed.</summary>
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
