using System.Collections.Concurrent;
using System.Text.Json;
using rk;

namespace Larkfield.LocalWorld;

// Conditions of quest steps, which count the player's actions. CONDITION_TYPE defines what is counted:
// - MOB, MOB_CATEGORY: killed monsters and gathered objects, by MOB_IDX or category;
// - ITEM: items dropped by the monsters in the step's other rows. They count when they drop, because players may use or
//   sell some before they hand in the rest;
// - STAGE: winning a stage;
// - FORGED_ and the name of a forge mode, such as FORGED_CHANGE: using the forge in this mode;
// - all others: the class name of a `Deed` in capitals, such as FORGED, SOLD or GAVE_GIFTS. If CONDITION_IDX is 0, all
//   deeds of this class count. Otherwise, the first property named "…Idx" must have this value.
//
// Most actions, but not kills, already count for later steps of an open quest, because the first step often unlocks a
// feature that players try at once.
public sealed partial class QuestLog
{
    static readonly ConcurrentDictionary<Type, (string Name, System.Reflection.PropertyInfo? Idx)> DeedNames = new();

    // Returns the key of a condition within its step. The client uses the same key.
    static string KeyOf(QuestCondition row) => $"{row.CONDITION_TYPE}_{row.CONDITION_VALUE}";

    static IEnumerable<QuestCondition> RowsOf(Tables tables, int questIdx, int order)
        => tables.Where((QuestCondition row) => (row.QUEST_IDX, row.QUEST_ORDER), (questIdx, order));

    // Returns the conditions that must be met to finish a step. The step's other rows only define which monsters drop
    // an item.
    static IEnumerable<QuestCondition> ConditionsOf(Tables tables, int questIdx, int order)
        => RowsOf(tables, questIdx, order)
            .Where(row => row.CHECK_TYPE is "CHECK" or "RAID" or "HERO_RAID" or "DUNGEON" or "HERO_DUNGEON");

    // Returns the progress of a condition. It is met when this reaches GOAL.
    int CountOf(QuestProgress held, QuestCondition row) => Math.Max(Counted(held, row), row.CONDITION_TYPE switch
    {
        // Finished side quests count as well.
        "SUB_QUEST_HAVE" => Held.Values.Count(quest => quest.Type == "SUB" && quest.Status != GivenUp)
            + Rewarded.Count(quest => StepOf(Tx.Tables, quest, 1)?.QUEST_TYPE == "SUB"),
        "BECAME_FRIENDS" => Player.Get<FriendBook>().With(FriendBook.Friends).Count(),
        // A hero who is too weak for the step may only lack what it needs, such as gear to improve.
        _ => IsStrongEnough(held) && HasAlready(row) ? row.GOAL : 0,
    });

    // Whether the main hero has the level that the quest's current step requires.
    bool IsStrongEnough(QuestProgress held)
        => Player.MainHero?.Level >= StepOf(Tx.Tables, held.QuestIdx, held.Order)?.REQUIRE_LV;

    static int Counted(QuestProgress held, QuestCondition row) => held.Counts.GetValueOrDefault(KeyOf(row));

    // Whether the player can work towards this condition before its step begins. Kills before that don't count, for
    // example.
    static bool CountsAhead(QuestCondition row)
        => row.CONDITION_TYPE is not ("CHANGED_SET" or "MOB" or "MOB_CATEGORY" or "ITEM" or "SUB_QUEST_HAVE"
            or "DAILY_QUEST_HAVE" or null);

    static string KeyAhead(QuestCondition row) => $"{row.QUEST_ORDER}_{KeyOf(row)}";

    // Counts an action for later steps too, so that the player needn't repeat it.
    void CountAhead(QuestProgress held, Deed deed)
    {
        for (var order = held.Order + 1; StepOf(Tx.Tables, held.QuestIdx, order) != null; order++)
            foreach (var row in ConditionsOf(Tx.Tables, held.QuestIdx, order).Where(CountsAhead))
                if (AmountOf(row, deed) is > 0 and var amount)
                    held.Ahead[KeyAhead(row)] = Math.Min(row.GOAL, held.Ahead.GetValueOrDefault(KeyAhead(row)) + amount);
    }

    // When a step begins, counts what the player has already done for it.
    void CreditAhead(QuestProgress held)
    {
        foreach (var row in ConditionsOf(Tx.Tables, held.QuestIdx, held.Order))
            if (held.Ahead.Remove(KeyAhead(row), out var done))
                held.Counts[KeyOf(row)] = done;
    }

    // Returns a message about what is missing to finish a step, or null if it can be finished.
    string? MissingFor(QuestProgress held, Quest step)
    {
        if (!IsForMainHero(held))
            return $"{Tx.Tables.Find<rk.Hero>(step.NPC_IDX)?.HERO_NAME_S} 혼자만의 일입니다. 영웅을 바꿔 주세요.";
        foreach (var row in ConditionsOf(Tx.Tables, held.QuestIdx, held.Order))
            if (CountOf(held, row) is var count && count < row.GOAL)
                return $"아직 남은 일이 있습니다. {row.CONDITION_VALUE} ({count}/{row.GOAL})";
        // The server can't check whether the player has seen a dialogue or scene, but he must be in the right stage.
        var place = step.COMPLETE_TYPE == "MOVE" ? step.PROCESS_TARGET_IDX
            : step.PROCESS_TYPE is "NPC" or "SCENE" ? step.LOC_TARGET_IDX : 0;
        return place <= 0 || place == Player.Stage ? null
            : $"여기서 할 일이 아닙니다. 갈 곳: {Tx.World.Places.Find(place)?.STAGE_NAME}";
    }

    /// <summary>Returns the stages that the player must win for the current steps of the main story.</summary>
    public IEnumerable<int> StagesToWin() => Held.Values.Where(IsOpenStory)
        .SelectMany(held => ConditionsOf(Tx.Tables, held.QuestIdx, held.Order)
            .Where(row => row.CONDITION_TYPE == "STAGE" && CountOf(held, row) < row.GOAL)).Select(row => row.CONDITION_IDX);

    /// <summary>Returns the MOB_IDX of all monsters that the player must still defeat for his current steps, also for what
    /// they drop. Leaves out the steps for which the main hero's level is too low.</summary>
    public IEnumerable<int> MonstersToDefeat()
        => from held in Held.Values
           where held.Status == Open && IsForMainHero(held) && IsStrongEnough(held)
           from row in RowsOf(Tx.Tables, held.QuestIdx, held.Order)
           let goal = GoalOf(row)
           where goal != null && Counted(held, goal) < goal.GOAL
           from mob in MonstersOf(row)
           select mob;

    IEnumerable<int> MonstersOf(QuestCondition row) => row.CONDITION_TYPE switch
    {
        "MOB" => [row.CONDITION_IDX],
        "MOB_CATEGORY" => Tx.Tables.Where((Monster mob) => mob.MOB_CATEGORY_IDX, row.CONDITION_IDX).Select(mob => mob.MOB_IDX),
        _ => [],
    };

    // Gives the step's NPC the items that the player has collected for him.
    void HandOver(Quest step)
    {
        if (step.PROCESS_TYPE != "NPC")
            return;
        // The player may have sold some of these items since they were counted, so take no more than are left.
        foreach (var row in ConditionsOf(Tx.Tables, step.QUEST_IDX, step.QUEST_ORDER - 1).Where(row => row.CONDITION_TYPE == "ITEM"))
            Player.Pay(Goods.Item(row.CONDITION_IDX, Math.Min(row.GOAL, Player.Get<Bag>().CountOf(row.CONDITION_IDX))));
    }

    /// <summary>Sends all counts of a quest step to the client, which shows 0 until it receives them.</summary>
    public void TellCounts(int questIdx, int order)
    {
        if (Held.TryGetValue(questIdx, out var held) && held.Order == order)
            foreach (var row in ConditionsOf(Tx.Tables, questIdx, order))
                Tell(held, row);
    }

    // Sends the player's progress on the conditions of a new quest step. Resets it first, because the client ignores a
    // count that is lower than its own.
    void TellBegin(QuestProgress held)
    {
        foreach (var row in ConditionsOf(Tx.Tables, held.QuestIdx, held.Order))
            foreach (var hero in Player.Heroes)
                Player.Push(new("QUEST_CONDITION_UPDATE", KeyFor(hero, held, row)));
        TellCounts(held.QuestIdx, held.Order);
    }

    static string KeyFor(Hero? hero, QuestProgress held, QuestCondition row)
        => $"{hero?.HeroIdx}_{held.Type}_{held.QuestIdx}_{held.Order}_{KeyOf(row)}";

    // Stores the player's progress on a quest condition, and sends it to the client.
    void Tell(QuestProgress held, QuestCondition row)
    {
        var count = CountOf(held, row);
        if (count > 0)
            held.Counts[KeyOf(row)] = count;
        var key = KeyFor(Player.MainHero, held, row);
        Player.Push(new("QUEST_CONDITION_UPDATE", key) { IntValue = count }, topic: key);
    }

    [OnDeed]
    static void Count(Player player, Deed deed)
    {
        if (deed is PlayerCreated)
            return;
        var log = player.Get<QuestLog>();
        foreach (var held in log.Held.Values.ToList())
            if (held.Status == Open && log.IsForMainHero(held))
            {
                log.Count(held, deed);
                log.CountAhead(held, deed);
                if (deed is not (Killed or Gathered))
                    log.TellNews(held);
            }
    }

    // Tells the client which conditions of the quest are newly met.
    void TellNews(QuestProgress held)
    {
        foreach (var row in ConditionsOf(Tx.Tables, held.QuestIdx, held.Order))
            if (Counted(held, row) < row.GOAL && CountOf(held, row) >= row.GOAL)
                Tell(held, row);
    }

    void Count(QuestProgress held, Deed deed)
    {
        foreach (var row in RowsOf(Tx.Tables, held.QuestIdx, held.Order))
        {
            var amount = AmountOf(row, deed);
            if (amount <= 0)
                continue;
            if (GoalOf(row) is not { } counted)
                continue;
            var before = Counted(held, counted);
            if (before >= counted.GOAL)
                continue;
            if (counted != row)
                Player.Grant(Goods.Item(counted.CONDITION_IDX), new("QUEST", held.QuestIdx), WhenFull.Exceed);
            held.Counts[KeyOf(counted)] = Math.Min(counted.GOAL, before + amount);
            Tell(held, counted);
            if (before + amount < counted.GOAL)
                continue;
            Player.RefreshSheet();   // The hero needn't hunt these monsters any more.
            if (counted.CONDITION_TYPE == "STAGE")
                TellEntries();
        }
    }

    // Returns the condition that an event counts for if it matches this row: the row itself or, if it only names a monster
    // that drops an item, the condition to collect that item.
    QuestCondition? GoalOf(QuestCondition row) => row.CHECK_TYPE == "CHG" ? ItemConditionOf(row) : row;

    // `monster` is a quest condition that names a monster. Returns the condition of the same quest step to collect an
    // item that this monster drops, or null if there is none.
    QuestCondition? ItemConditionOf(QuestCondition monster)
    {
        var drops = Tx.Tables.Where((DropReward row) => row.DROP_REWARD_IDX, monster.CHG_IDX);
        return ConditionsOf(Tx.Tables, monster.QUEST_IDX, monster.QUEST_ORDER)
            .FirstOrDefault(row => row.CONDITION_TYPE == "ITEM" && drops.Any(drop => drop.REWARD_VALUE == row.CONDITION_IDX));
    }

    // Returns by how much the event advances the quest condition: 1 if it counts, otherwise 0.
    int AmountOf(QuestCondition row, Deed deed)
    {
        var mob = deed switch { Killed killed => killed.MobIdx, Gathered gathered => gathered.MobIdx, _ => 0 };
        switch (row.CONDITION_TYPE)
        {
            case "MOB" or "MOB_CATEGORY":
                return mob != 0 && MonstersOf(row).Contains(mob) ? 1 : 0;
            case "STAGE":
                return deed is StageEnded { Result.IsWon: true } ended && ended.StageIdx == row.CONDITION_IDX ? 1 : 0;
            case "ADMITTED" when deed is Admitted entry && IsKingsDungeon(row.CONDITION_IDX):
                // Each castle has its own, and the player can only enter the one below his guild's castle.
                return IsKingsDungeon(entry.StageIdx) ? 1 : 0;
            case "FOUNDED_GUILD":
                // Joining a guild is enough. Founding one also counts, because it raises `JoinedGuild` too.
                return deed is JoinedGuild ? 1 : 0;
            case "ITEM" or "SUB_QUEST_HAVE" or null:
                return 0;
        }
        var (name, idx) = DeedNames.GetOrAdd(deed.GetType(), type => (JsonNamingPolicy.SnakeCaseUpper.ConvertName(type.Name),
            type.GetProperties().FirstOrDefault(property => property.Name.EndsWith("Idx", StringComparison.Ordinal))));
        if (deed is Forged forged && row.CONDITION_TYPE == $"{name}_{forged.Mode}")
            name = row.CONDITION_TYPE;
        return name == row.CONDITION_TYPE && (row.CONDITION_IDX == 0 || idx?.GetValue(deed) is int value && value == row.CONDITION_IDX)
            ? 1 : 0;
    }

    bool IsKingsDungeon(int stageIdx) => Tx.World.Places.Find(stageIdx)?.STAGE_TYPE == "CLASH_ROYAL";
}
