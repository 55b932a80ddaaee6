using Larkfield.LocalWorld.Battle;

namespace Larkfield.LocalWorld;

public sealed record Gathered(int MobIdx, int StageIdx) : Deed;

/// <summary>The player's hero has died. `MobIdx` is the monster that killed it, or 0 if it was another hero.</summary>
public sealed record Died(int MobIdx, int StageIdx) : Deed;

/// <summary>The player's client has loaded a stage that can't be entered by travelling there, such as a dungeon or a
/// match.</summary>
public sealed record StageLoaded(int StageIdx) : Deed;

/// <summary>A stage in which the player fought has ended. `Camp` is the side on which he fought.</summary>
public sealed record StageEnded(int StageIdx, StageResult Result) : Deed
{
    public uint Server { get; init; }
    public uint Camp { get; init; }
}

/// <summary>The player's hero has defeated another player's hero.</summary>
public sealed record BeatHero(int StageIdx) : Deed;

/// <summary>The player's team has reached a new level in a match.</summary>
public sealed record TeamGrew(int Level) : Deed;

/// <summary>The score of a match between camps, reported every few seconds. `IsLast` marks the final report.</summary>
public sealed record TeamScored(uint Server, uint Camp, int Own, int Rival, bool IsLast) : Deed;

/// <summary>A set of gates in a castle siege was destroyed. `Step` is the number of the next set, and `Seconds` is the
/// duration of the siege so far.</summary>
public sealed record GateFell(uint Server, int Step, int Seconds) : Deed;

/// <summary>Applies an event from a field to a player: grants rewards, reports achievements, or moves the player to
/// another stage.</summary>
static class BattleFacts
{
    public static void Apply(Transaction tx, Fact fact)
    {
        if (tx.FindPlayer(fact.UserSeq) is not { } player)
            return;
        switch (fact.Kind)
        {
            case FactKind.Killed when tx.Find<Doll>(fact.UserSeq) != null:
                tx.Get<FieldBosses>().RecordKill(player, fact);
                break;
            case FactKind.Killed:
                tx.Get<FieldBosses>().RecordKill(player, fact, Reward(player, fact));
                player.Did(new Killed(fact.MobIdx, fact.StageIdx));
                break;
            case FactKind.Gathered:
                Reward(player, fact);
                player.Did(new Gathered(fact.MobIdx, fact.StageIdx));
                break;
            case FactKind.Died:
                player.Did(new Died(fact.MobIdx, fact.StageIdx));
                break;
            case FactKind.Loaded:
                player.Did(new StageLoaded(fact.StageIdx));
                break;
            case FactKind.BeatHero:
                player.Did(new BeatHero(fact.StageIdx));
                break;
            case FactKind.TeamGrew:
                player.Did(new TeamGrew(fact.Level));
                break;
            case FactKind.WantsZone:
                Move(player, fact);
                break;
            case FactKind.TeamScored:
                player.Did(new TeamScored(fact.Server, fact.Camp, fact.Points.Own, fact.Points.Rival, fact.IsLast));
                break;
            case FactKind.GateFell:
                player.Did(new GateFell(fact.Server, fact.Level, fact.Seconds));
                break;
            case FactKind.Ended when !player.HasGivenUp(fact.Server):
                player.DoAs(fact.HeroSeq,
                    () => player.Did(new StageEnded(fact.StageIdx, fact.Result!) { Server = fact.Server, Camp = fact.Camp }));
                if (player.IsOnline && player.Stage == fact.StageIdx)
                {
                    if (fact.ToStage != 0)
                        Move(player, fact);
                }
                else if (player.Match()?.Server == fact.Server)   // He may be in another match by now.
                    player.LeaveMatch();
                break;
        }
    }

    static void Move(Player player, Fact fact)
    {
        var world = player.Tx.World;
        // The player has signed out or moved to another stage since the battle server recorded this event.
        if (!player.IsOnline || player.Stage != fact.StageIdx)
            return;
        var stageIdx = fact.ToStage != 0 ? fact.ToStage : world.Places.Lobby;
        if (world.Battles.Content?.Stages.GetValueOrDefault(stageIdx) is not { } stage
            || fact.Kind == FactKind.WantsZone && !Gates.IsOpen(player, stageIdx)
            || Places.ChooseChannel(player, stage.Row) is not { } channel)
        {
            player.Order(hero => hero.RefuseZone());
            return;
        }
        var spot = fact.Name == null ? (Spot?)null : stage.SpotOf(fact.Name);
        player.PushZone(player.Admit(stageIdx, channel, spot, server: stage.HasChannels ? 0 : fact.ToServer));
    }

    // Grants experience and, if the hero is entitled to loot, the drops. Returns the drops.
    static List<Goods> Reward(Player player, Fact fact)
    {
        var tables = player.Tx.Tables;
        var origin = new Origin("FIELD", fact.MobIdx) { Corpse = fact.Corpse.ToString(), HeroSeq = fact.HeroSeq };
        var exp = tables.Find<rk.Monster>(fact.MobIdx)?.MOB_EXP ?? 0;
        player.Grant(Goods.Exp(player.Get<Boosters>().Boosted((exp * (long)fact.Share + 99) / 100)), origin, WhenFull.Drop);
        List<Goods> loot = [];
        if (!fact.MayLoot || !FreeLoot.Take(player, fact))
            return loot;
        var rows = tables.Where((rk.DropReward row) => row.DROP_REWARD_IDX, fact.DropIdx);
        foreach (var group in rows.Where(row => row.CONTRIBUTION <= fact.Share).GroupBy(row => row.REWARD_GROUP))
            if (Roll(player.Tx.Chance, group) is { } row)
                loot.Add(Gear.Fitted(player, Goods.From(row.REWARD_TYPE!, row.REWARD_VALUE, row.REWARD_CNT)));
        loot.ForEach(goods => Loot(player, goods, origin));
        return loot;
    }

    // Picks one row of a group at random. Weights are percentages. If their sum is below 100, the remainder is the
    // chance of null.
    static rk.DropReward? Roll(Chance chance, IEnumerable<rk.DropReward> group)
    {
        var roll = chance.Below(Math.Max(100, group.Sum(row => row.WEIGHT)));
        foreach (var row in group)
        {
            roll -= row.WEIGHT;
            if (roll < 0)
                return row;
        }
        return null;
    }

    /// <summary>Grants loot and tells the client about it. Items that don't fit into the bag are sent by
    /// mail.</summary>
    internal static void Loot(Player player, Goods goods, Origin origin)
    {
        var given = player.Grant(goods, origin, goods.Idx == 0 ? WhenFull.Drop : WhenFull.Mail);
        if (goods.Idx != 0 && given.Amount < goods.Amount)
            player.Push(new("INVEN_FULL"), topic: "INVEN_FULL");
        if (given.Amount > 0)
            player.Push(LootNews(given, origin.Corpse));
    }

    /// <summary>Creates the message about loot. The client shows gold above the unit `corpse`.</summary>
    internal static Push LootNews(Goods goods, string? corpse = null)
    {
        var reward = goods.ToReward();
        return new("LOOT_REWARD", goods.Type)
        {
            IntValue = reward.REWARD_VALUE, IntValue2 = reward.REWARD_CNT, StringValue = corpse,
        };
    }
}
