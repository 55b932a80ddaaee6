using RC;

namespace Larkfield.LocalWorld;

/// <summary>Raised when the player has chosen the first hero. It happens once, before the first field.</summary>
public sealed record FirstHeroChosen(Hero Hero) : Deed;

/// <summary>Raised when the player has switched to another hero.</summary>
public sealed record HeroChanged(Hero Hero) : Deed;

/// <summary>Raised when the player has got a further hero after the first.</summary>
public sealed record HeroJoined(Hero Hero) : Deed;

/// <summary>Remembers where a hero was last, so that the player can continue there after changing heroes.</summary>
[Saved("hero_places")]
public sealed class HeroPlace : HeroState
{
    /// <summary>The hero's last open-field stage; 0 if the hero was never played.</summary>
    public int Stage { get; set; }
}

/// <summary>The calls that choose the player's main hero and buy new ones.</summary>
static class LeaderCalls
{
    // Changes the main hero. With `isHere`, the new hero appears in the current field; otherwise where it was last
    // played.
    [Handler]
    static unit.set_leader_unit_res Lead(Call call, long heroSeq, bool isHere, bool isFirst)
    {
        var (player, hero) = (call.Player, call.Player.Hero(heroSeq));
        if (isFirst != (player.MainHero == null))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        if (isFirst)
            player.ChooseFirst(hero);
        else if (hero != player.MainHero)
            Change(player, hero, isHere);
        return new() { _0 = true };
    }

    internal static void ChooseFirst(this Player player, Hero hero)
    {
        hero.IsLeader = true;
        player.Did(new FirstHeroChosen(hero));
    }

    static void Change(Player player, Hero hero, bool isHere)
    {
        player.MustHaveOpened("CHANGE_HERO");
        if (player.IsDead())
            throw new CallError(ERR_CODE_COMMON_IN_BATTLE);
        Gates.MustMayGoHome(player);   // The client leaves the field after the change.
        if (StageOf(player)?.CHANGE_HERO == "N")
            throw new CallError(ERR_CODE_CANNOT_CHANGE_HERO_AREA);
        if (isHere && !MayComeHere(player, hero))
            throw new CallError(ERR_CODE_USER_CURRENT_FIELD_ERROR);
        var (before, battles) = (player.MainHero!, player.Get<BattleState>());
        player.Get<HeroPlace>(before).Stage = battles.LastOpenField;
        (before.IsLeader, hero.IsLeader) = (false, true);
        if (!isHere)
            (battles.LastOpenField, battles.IsOnWayBack) = (player.Get<HeroPlace>(hero).Stage, true);
        player.Did(new HeroChanged(hero));
    }

    /// <summary>Runs an action with the given hero as the main hero. Used for rewards that this hero has earned,
    /// because the player may have switched heroes since.</summary>
    internal static void DoAs(this Player player, long heroSeq, Action action)
    {
        if (player.Heroes.Find(hero => hero.Seq == heroSeq) is not { IsLeader: false } fighter || player.MainHero is not { } main)
        {
            action();
            return;
        }
        (main.IsLeader, fighter.IsLeader) = (false, true);
        action();   // If this throws, the transaction is rolled back, which also restores the main hero.
        (main.IsLeader, fighter.IsLeader) = (true, false);
    }

    static rk.Stage? StageOf(Player player) => player.Tx.World.Places.Find(player.Stage);

    // Whether the player can change to this hero without leaving the stage.
    static bool MayComeHere(Player player, Hero hero) => StageOf(player) is { CHANGE_HERO: not "N" } stage
        && Gates.IsOpen(player, stage.STAGE_IDX) && Realms.MayFight(player, hero, stage);

    [Handler]
    static unit.get_all_hero_recent_stages_and_change_available_res TellPlaces(Call call)
    {
        var player = call.Player;
        return new()
        {
            _0 = [.. player.Heroes.Select(hero => hero.HeroIdx)],
            _1 = [.. player.Heroes.Select(hero => hero.IsLeader ? player.Stage : player.Get<HeroPlace>(hero).Stage)],
            _2 = [.. player.Heroes.Select(hero => MayComeHere(player, hero))],
        };
    }

    [Handler]
    static unit.buy_unit_res Hire(Call call, int heroIdx)
    {
        var (player, row) = (call.Player, call.Tables.Get<rk.Hero>(heroIdx));
        player.MustHaveOpened("CHANGE_HERO");
        if (player.Heroes.Exists(hero => hero.HeroIdx == heroIdx))
            throw new CallError(ERR_CODE_UNIT_BUY_ALREADY_HAVE);
        player.Pay(row.COST_TYPE ?? "", row.COST_VALUE);
        var hero = player.AddHero(heroIdx);
        player.Get<Bag>().Dress(hero);
        player.Did(new HeroJoined(hero));
        return new() { _0 = true, _1 = HeroCalls.Record(player, hero) };
    }
}
