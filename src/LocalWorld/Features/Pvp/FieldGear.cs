using RC;

namespace Larkfield.LocalWorld;

/// <summary>The levels of a player's equipment during a battlefield match. Each time the player's camp gains a level,
/// the player can raise one piece of equipment by a level. LEVEL_ST contains the stats of each level.</summary>
[Saved("field_gear", UntilRestart = true)]
sealed class FieldGear : PlayerState
{
    const string Track = "PVP_FIELD";
    const int Highest = 4;

    static readonly string[] slots = ["WEAPON", "BODY", "HAND", "LEG"];

    /// <summary>The id of the match to which `CampLevel` and `Levels` belong.</summary>
    public long MatchSeq { get; set; }
    public int CampLevel { get; set; } = 1;
    public int[] Levels { get; set; } = new int[slots.Length];

    rk.PvpUserEquip Record => new() { WEAPON = Levels[0], BODY = Levels[1], HAND = Levels[2], LEG = Levels[3] };

    bool IsInUse => MatchSeq != 0 && Player.Match() is { IsOver: false } match && match.Seq == MatchSeq
        && Player.Stage == match.Plan.StageIdx;

    [OnDeed]
    static void Begin(Player player, MatchEntered deed)
    {
        var gear = player.Get<FieldGear>();
        (gear.MatchSeq, gear.CampLevel, gear.Levels) = (deed.Match.Seq, 1, new int[slots.Length]);
    }

    [OnDeed]
    static void Grow(Player player, TeamGrew deed) => player.Get<FieldGear>().CampLevel = deed.Level;

    [Handler]
    static pvp.pvp_field_upgrade_equip_res Upgrade(Call call, [Between(1, 4)] int slot)
    {
        var gear = call.Player.Get<FieldGear>();
        if (!gear.IsInUse || gear.Levels.Sum() >= gear.CampLevel - 1 || gear.Levels[slot - 1] >= Highest)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        gear.Levels[slot - 1]++;
        call.Player.RefreshSheet();
        return new() { _0 = gear.Record };
    }

    [Answers]
    static void AddToSheet(Player player, SheetWanted wanted)
    {
        var gear = player.Get<FieldGear>();
        if (gear.IsInUse)
            wanted.Sums.AddLevelStats(player.Tx.Tables.Where((rk.LevelSt row) => row.LV_TYPE, Track)
                .Where(row => Array.IndexOf(slots, row.LV_KEY) is >= 0 and var slot && row.LEVEL == gear.Levels[slot]));
    }
}
