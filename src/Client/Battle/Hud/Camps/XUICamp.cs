namespace Larkfield;

/// <summary>Base class of the widgets that show information about a camp, one of the sides in a battle.</summary>
public abstract class XUICampElement : XUI
{
    public abstract void OnSetCamp(List<PlayerInfo> players);
    public virtual void OnSetCamp(List<PlayerInfo> players, uint campKey) => OnSetCamp(players);

    protected static ZUnitObject? BossOf(uint camp) => KBattleScript.s_instance.OrNull()?.GetCampBoss(camp);
}

/// <summary>The HUD's panel for one camp (team). It passes the camp's players to the widgets below it, and is hidden
/// when there are none.</summary>
public class XUICamp : XUIRoot
{
    /// <summary>Whose data the panel of a camp (team) shows: that of the camp's players, that of the player who owns
    /// the monsters, or none.</summary>
    public enum DP_TYPE { USERS, AI, DUMMY }

    /// <summary>The number of the camp (team) that this panel shows. 0 means the player's own camp.</summary>
    public uint campKey;
    public DP_TYPE dp_type;

    uint _campKey;

    // While the panel is hidden, its lists aren't updated.
    protected override void OnEnabled() => KBattleScript.s_instance.OrNull()?.ShowCamp(this);

    public void SetCamp(Dictionary<uint, List<PlayerInfo>> camps, PlayerInfo myPlayerInfo)
    {
        if (campKey == 0)
            campKey = camps.FirstOrDefault(camp => camp.Value.Contains(myPlayerInfo)).Key;
        if (dp_type == DP_TYPE.DUMMY || camps.ContainsKey(campKey))
            _campKey = campKey;
        var players = dp_type switch
        {
            DP_TYPE.USERS => camps.GetValueOrDefault(campKey),
            DP_TYPE.AI => Monsters(camps),
            _ => [],
        };
        Object.SetActive(players != null);
        if (players == null)
            return;
        foreach (var element in Object.GetComponentsBelow<XUICampElement>())
            if (dp_type == DP_TYPE.USERS)
                element.OnSetCamp(players);
            else
                element.OnSetCamp(players, _campKey);
    }

    // Returns a list with only the player whose id is 0. He stands for all monsters.
    static List<PlayerInfo>? Monsters(Dictionary<uint, List<PlayerInfo>> camps)
        => camps.Values.Select(players => players.Find(player => player.playerId == 0))
            .LastOrDefault(player => player != null) is { } owner
            ? [owner] : null;

    public override void Clear()
    {
        foreach (var element in Object.GetComponentsBelow<XUICampElement>(includeInactive: true))
            element.Clear();
    }
}
