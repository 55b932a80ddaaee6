using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>A hero's progress in the infinite tower.</summary>
[Saved("tower")]
sealed class TowerClimb : HeroState
{
    /// <summary>The next floor of the tower to play, or 0 before the first win.</summary>
    public int Floor { get; set; }
}

static class Tower
{
    const string Sweeps = "INFINITE_TOWER_SWEEP";

    static int StartFloor(Tables tables) => tables.Number("UNIT_INFINITE_TOWER_START_FLOOR", 1);

    /// <summary>Returns the floor that the main hero plays next.</summary>
    public static int TowerFloor(this Player player)
        => player.MainHero is { } hero ? FloorOf(player, hero) : StartFloor(player.Tx.Tables);

    static int FloorOf(Player player, Hero hero)
        => player.Get<TowerClimb>(hero).Floor is not 0 and var floor ? floor : StartFloor(player.Tx.Tables);

    /// <summary>Advances the main hero to the next floor of the tower. Returns false if `floor` isn't the hero's
    /// current floor, for example because it was won before.</summary>
    public static bool Climb(this Player player, int floor)
    {
        if (player.MainHero is not { } hero || player.TowerFloor() != floor)
            return false;
        player.Get<TowerClimb>(hero).Floor = floor + 1;
        Boards.Add(player, new("TOWER", floor, IsBest: true));
        return true;
    }

    static UserInfiniteTowerRecord Record(Player player, Hero hero) => new()
    {
        USER_SEQ = player.UserSeq, UNIT_SEQ = hero.Seq, HERO_IDX = hero.HeroIdx, FLOOR = FloorOf(player, hero),
    };

    [Handler]
    static dungeon.get_all_unit_infinite_tower_info_res All(Call call)
        => new() { _0 = call.Player.Heroes.Select(hero => Record(call.Player, hero)).ToDictionary(record => record.UNIT_SEQ) };

    [Handler]
    static dungeon.get_infinite_tower_info_res One(Call call)
        => new() { _0 = call.Player.MainHero is { } hero ? Record(call.Player, hero) : null };

    // Sweeps the tower: grants the sweep rewards of all floors won so far, without a fight.
    [Handler]
    static dungeon.infinite_tower_sweep_res Sweep(Call call)
    {
        var player = call.Player;
        if (player.TowerFloor() <= StartFloor(call.Tables))
            throw new CallError(ERR_CODE_INFINITE_SWEEP_ERROR);
        player.Entries(Sweeps).Use(1, ERR_CODE_INFINITE_SWEEP_TRY_CNT_ERROR);
        GiveSweep(player);
        return default;
    }

    /// <summary>Sweeps the tower: grants rewards for all floors that the main hero has already won, without another
    /// fight.</summary>
    public static void GiveSweep(Player player)
    {
        foreach (var reward in player.Tx.Tables.Where((Reward row) => row.SYSTEM_TYPE, "INFINITE")
            .Where(row => row.SYSTEM_KEY > 0 && row.SYSTEM_KEY < player.TowerFloor()))
            Challenges.Give(player, reward, new("TOWER_SWEEP"), exceeds: true);
    }
}
