using Larkfield.LocalWorld.Battle;
using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>One appearance of a field boss in one channel.</summary>
public sealed class BossVisit
{
    public int StageIdx { get; init; }
    public int MobIdx { get; init; }
    public int Channel { get; init; }

    /// <summary>The battle server's id for the boss of a realm battle. 0 for all other bosses, because their battle
    /// server follows from `StageIdx` and `Channel`.</summary>
    public uint Server { get; init; }

    /// <summary>When the boss disappears, in Unix seconds.</summary>
    public long Until { get; init; }

    /// <summary>Whether the scheduled time of this appearance is over. Killing the boss doesn't end it early.</summary>
    public bool IsOver { get; set; }

    /// <summary>When the boss was killed, in Unix seconds; 0 while it is alive.</summary>
    public long FelledAt { get; set; }

    /// <summary>The heroes who killed the boss. Empty while it is alive.</summary>
    public List<BossHunter> Hunters { get; } = [];
}

public sealed record BossHunter(long UserSeq, long Damage, List<Goods> Loot)
{
    /// <summary>What the player gets for his rank among those who damaged the boss.</summary>
    public List<Goods> RankLoot { get; init; } = [];

    /// <summary>The rewards for the killing blow.</summary>
    public List<Goods> FinishLoot { get; init; } = [];
}

/// <summary>Spawns field bosses at the times given in the table FIELDBOSS, by the world's clock. CHANNEL 0 in a row
/// means every channel. A boss that was killed stays away until its next scheduled time, even after a
/// restart.</summary>
[Saved("field_bosses")]
public sealed class FieldBosses : WorldState
{
    const int Day = 24 * 3600;

    /// <summary>The latest appearance of each boss in each channel, and those in realm battles. Kept after the
    /// scheduled end, because the fight may last longer.</summary>
    public List<BossVisit> Visits { get; } = [];

    /// <summary>Removes the bosses whose time has ended. Spawns and announces those whose time has begun.</summary>
    public void Update()
    {
        foreach (var over in Visits.FindAll(visit => !visit.IsOver && visit.Until <= Tx.Now))
        {
            over.IsOver = true;
            Order(over, spawns => spawns.DismissFieldBoss(over.MobIdx));
        }
        foreach (var row in Tx.Tables.All<FieldBossSetting>())
        {
            bool IsOfRow(BossVisit visit) => visit.StageIdx == row.STAGE_IDX && visit.MobIdx == row.MOB_IDX;
            if (EndOfStay(row) is not { } until || Visits.Exists(visit => IsOfRow(visit) && !visit.IsOver))
                continue;
            Visits.RemoveAll(IsOfRow);
            var channels = Tx.Tables.Find<Stage>(row.STAGE_IDX)?.DEFAULT_CHANNEL_COUNT ?? 0;
            foreach (var channel in Enumerable.Range(1, channels).Where(n => row.CHANNEL == 0 || row.CHANNEL == n))
            {
                Visits.Add(new() { StageIdx = row.STAGE_IDX, MobIdx = row.MOB_IDX, Channel = channel, Until = until });
                Wake(Visits[^1]);
            }
            Tx.PushToAll(Announcement(row.STAGE_IDX, row.MOB_IDX));
        }
    }

    // Returns when the current appearance of a row's boss ends, or null if the boss isn't scheduled now. SPAWN_AT has
    // the format HHMM, in the server's time zone.
    long? EndOfStay(FieldBossSetting row)
    {
        if (!int.TryParse(row.SPAWN_AT, out var time))
            return null;
        var since = (Tx.Now + Tx.Tables.Number("SERVER_TIME_ZONE") - time / 100 * 3600 - time % 100 * 60) % Day;
        var stay = Tx.Tables.Where((StageMonster spawn) => spawn.STAGE_IDX, row.STAGE_IDX)
            .FirstOrDefault(spawn => spawn.MOB_IDX == row.MOB_IDX)?.STAY ?? 0;
        return since < stay ? Tx.Now - since + stay : null;
    }

    static Push Announcement(int stageIdx, int mobIdx) => new("FIELD_BOSS") { IntValue = stageIdx, IntValue2 = mobIdx };

    void Wake(BossVisit visit)
    {
        var (mobIdx, until) = (visit.MobIdx, visit.Until);
        Order(visit, spawns => spawns.WakeFieldBoss(mobIdx, until));
    }

    void Order(BossVisit visit, Action<Spawns> order)
    {
        var (battles, server) = (Tx.World.Battles, ServerOf(visit));
        Tx.AfterCommit(() => battles.OrderField(server, field => order(field.Spawns)));
    }

    // Tells a player who enters a stage about the current bosses, and makes sure that the stage's own boss has spawned.
    [OnDeed]
    static void CatchUp(Player player, Admitted deed)
    {
        var (world, userSeq, bosses) = (player.Tx.World, player.UserSeq, player.Tx.Get<FieldBosses>());
        foreach (var visit in bosses.Visits.Where(visit => visit.Until > player.Tx.Now && visit.Hunters.Count == 0
            && visit.Channel == player.Channel))
        {
            if (visit.StageIdx == deed.StageIdx)
                bosses.Wake(visit);
            // Send the announcement after the reply, because the client doesn't know its stage before that and would
            // ignore it.
            var news = Announcement(visit.StageIdx, visit.MobIdx);
            (player.Tx as Call)?.AfterReply(() => world.Push(news, userSeq));
        }
    }

    /// <summary>Records that a player has helped to kill a boss. Clients are told of the kill only after it has been
    /// saved, because they then request the ranking. `loot` is null for dolls, who get no reward.</summary>
    internal void RecordKill(Player hunter, Fact fact, List<Goods>? loot = null)
    {
        if (!fact.IsOfFieldBoss)
            return;
        var visit = Find(fact.Server, fact.StageIdx, fact.MobIdx) ?? AddOfBattle(fact);
        if (visit.Hunters.Count == 0)
        {
            visit.FelledAt = Tx.Now;
            Order(visit, spawns => spawns.TellFieldBossKilled(fact.MobIdx));
            if (visit.Server == 0)
                TellElsewhere(visit);
        }
        visit.Hunters.Add(new(hunter.UserSeq, fact.Damage, loot ?? [])
        {
            RankLoot = loot != null ? Pay(hunter, "FIELDBOSS_RANK", fact.MobIdx, fact.Rank) : [],
            FinishLoot = loot != null && fact.IsLastBlow ? Pay(hunter, "FIELDBOSS_FINISH", fact.MobIdx, 0) : [],
        });
    }

    // Adds a record for the boss of a realm battle when he is killed. Field bosses already have one from their
    // appearance.
    BossVisit AddOfBattle(Fact fact)
    {
        Visits.RemoveAll(visit => visit.Server != 0 && visit.Until < Tx.Now - Day);
        Visits.Add(new()
        {
            StageIdx = fact.StageIdx, MobIdx = fact.MobIdx, Server = fact.Server, Until = Tx.Now, IsOver = true,
        });
        return Visits[^1];
    }

    // Notifies players in other stages that the boss is dead, because its arrival was announced to them as well.
    void TellElsewhere(BossVisit visit)
    {
        var (battles, channel) = (Tx.World.Battles, visit.Channel);
        var others = Tx.All<Player>().Where(player => player.IsOnline && player.Channel == channel).ToList()
            .FindAll(player => player.Stage != visit.StageIdx).ConvertAll(player => player.UserSeq);
        Tx.AfterCommit(() =>
        {
            foreach (var userSeq in others)
                battles.Order(userSeq, hero => hero.TellOwner(hero.Field.Wire.Rare(new vq.VMsgFieldBoss
                {
                    StageIdx = visit.StageIdx, BossIdx = visit.MobIdx, IsKilled = true,
                })));
        });
    }

    // Grants a hunter the rewards for this boss from the table REWARD. `type` is their SYSTEM_TYPE, and `key` their
    // SYSTEM_KEY, such as the hunter's rank.
    static List<Goods> Pay(Player hunter, string type, int mobIdx, int key)
    {
        var rows = hunter.Tx.Tables.Where((Reward row) => (row.SYSTEM_TYPE, row.SUB_SYSTEM_TYPE), (type, $"{mobIdx}"));
        List<Goods> won = [.. rows.Where(row => row.SYSTEM_KEY == key).Select(row => Goods.From(row, hunter.MainHero?.Level ?? 1))];
        foreach (var goods in won)
            BattleFacts.Loot(hunter, goods, new("FIELD", mobIdx));
        return won;
    }

    BossVisit? Find(uint server, int stageIdx, int mobIdx)
        => Visits.Find(visit => visit.StageIdx == stageIdx && visit.MobIdx == mobIdx && ServerOf(visit) == server);

    static uint ServerOf(BossVisit visit)
        => visit.Server != 0 ? visit.Server : Places.BattleServer(visit.StageIdx, visit.Channel);

    // Returns the boss fight whose ranking the client requests. The fight may have just ended, and the player may
    // already be in another stage.
    BossVisit? FindFor(Player player, int mobIdx)
    {
        const int justNow = 60;
        return Visits.Find(visit => visit.MobIdx == mobIdx && visit.FelledAt > Tx.Now - justNow
            && visit.Hunters.Exists(hunter => hunter.UserSeq == player.UserSeq))
            ?? Find(Tx.World.Battles.ServerOf(player.UserSeq), player.Stage, mobIdx);
    }

    [Handler]
    static raid.get_field_boss_result_res TellResult(Call call, int bossIdx)
    {
        var hunters = call.Get<FieldBosses>().FindFor(call.Player, bossIdx)?.Hunters ?? [];
        var own = hunters.Find(hunter => hunter.UserSeq == call.UserSeq);
        return new()
        {
            _0 = [.. hunters.OrderByDescending(hunter => hunter.Damage).Select(hunter => Record(call, hunter))],
            _1 = new()
            {
                ["DEFAULT_REWARD"] = Records(own?.Loot), ["RANK_REWARD"] = Records(own?.RankLoot),
                ["FINISH_REWARD"] = Records(own?.FinishLoot),
            },
        };
    }

    static DiceReward[] Records(List<Goods>? won) => [.. (won ?? []).GroupBy(goods => (goods.Type, goods.Idx))
        .Select(same => (same.First() with { Amount = same.Sum(goods => goods.Amount) }).ToReward())
        .Select(won => new DiceReward
        {
            REWARD_TYPE = won.REWARD_TYPE, REWARD_VALUE = won.REWARD_VALUE, REWARD_CNT = won.REWARD_CNT,
        })];

    static UserDamageInfo Record(Call call, BossHunter hunter)
        => StageStatistics.Record(call, hunter.UserSeq, new() { ApplyDamage = hunter.Damage });
}
