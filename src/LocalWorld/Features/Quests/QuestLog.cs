using System.Text.Json;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>The quests that a player has begun or finished. A quest is a chain of steps. Each step gives its reward
/// immediately, except the last one: the player must collect that reward, unless the step has AUTO_COMPLETE. Main
/// quests begin automatically one after the other; most others must be accepted.</summary>
[Saved("quests")]
public sealed partial class QuestLog : PlayerState
{
    public const string Open = "OPEN", Done = "DONE", RewardDone = "REWARD_DONE", GivenUp = "GIVEUP";
    const string RepeatCounter = "REPEAT_QUEST", StageQuest = "STAGE";
    const int MostSideQuests = 10;

    /// <summary>The quests that have begun, by QUEST_IDX, except those in `Rewarded`. Includes quests that were given
    /// up, and finished daily ones.</summary>
    public SortedDictionary<int, QuestProgress> Held { get; } = [];

    /// <summary>The QUEST_IDX of all completed quests, except daily, repeatable and stage quests.</summary>
    public SortedSet<int> Rewarded { get; } = [];

    /// <summary>The last step that the player has finished, if it is one that the whole party gets credit
    /// for.</summary>
    public (int Quest, int Order) Shareable { get; set; }

    /// <summary>The quests to send to the client. Excludes repeatable quests that were given up, because the client
    /// would count them as open, and daily quests that can be accepted again, because it would show them as
    /// finished.</summary>
    public IEnumerable<QuestProgress> Listed
        => Held.Values.Where(quest => quest is not { Type: "REPEAT", Status: GivenUp } && !IsOfferedAnew(quest));

    /// <summary>The current steps of all open quests.</summary>
    public IEnumerable<Quest> OpenSteps => Held.Values.Where(quest => quest.Status == Open)
        .Select(quest => StepOf(Tx.Tables, quest.QuestIdx, quest.Order)).OfType<Quest>();

    public static Quest? StepOf(Tables tables, int questIdx, int order)
        => tables.Where((Quest row) => (row.QUEST_IDX, row.QUEST_ORDER), (questIdx, order)).FirstOrDefault();

    static IOrderedEnumerable<Quest> MainQuests(Tables tables)
        => tables.Where((Quest row) => (row.QUEST_TYPE, row.QUEST_ORDER), ("MAIN", 1)).OrderBy(row => row.QUEST_IDX);

    /// <summary>Whether the player has finished a step of a quest. If `order` is 0, whether the whole quest is
    /// finished.</summary>
    public bool HasFinished(int questIdx, int order = 0) => Rewarded.Contains(questIdx)
        || order > 0 && Held.TryGetValue(questIdx, out var held) && held.Status != GivenUp && held.Order > order;

    /// <summary>Begins the next main quest, unless it has already begun.</summary>
    public void OpenNextMain()
    {
        if (MainQuests(Tx.Tables).FirstOrDefault(quest => !Rewarded.Contains(quest.QUEST_IDX)) is { } next
            && !Held.ContainsKey(next.QUEST_IDX))
            Begin(next);
    }

    // Whether only the story's last step is left, which stays open for ever.
    bool IsStoryOver => OpenSteps.Any(step => step.OPEN_CONDITION_TYPE == "END");

    // Begins a randomly selected quest of type RANDOM whose requirements the player meets. Called after each main quest,
    // and when the story's last step begins. After that, one such quest follows the other.
    void BeginRandomQuest()
    {
        if (Held.Values.Any(held => held.Type == "RANDOM"))
            return;
        var fitting = Tx.Tables.Where((Quest row) => (row.QUEST_TYPE, row.QUEST_ORDER), ("RANDOM", 1))
            .Where(row => !Rewarded.Contains(row.QUEST_IDX) && IsFinished(row.PRE_QUEST1_IDX)
                && Player.MainHero?.Level >= row.REQUIRE_LV).ToList();
        if (fitting.Count > 0)
            Begin(Tx.Chance.Pick(fitting));
    }

    // Whoever is at the end of the story without such a quest would never get another: he may have come there before they also
    // followed one another, or have ended the last one with a hero whose level was too low for the next.
    [OnDeed]
    static void BeginRandomQuest(Player player, SignedIn deed)
    {
        if (player.Get<QuestLog>() is { IsStoryOver: true } log)
            log.BeginRandomQuest();
    }

    // Begins the quests of type STAGE when the player enters their dungeon or raid. They are removed when the player
    // leaves it for any reason.
    [OnDeed]
    static void BeginStageQuests(Player player, Admitted entry)
    {
        var (log, tables) = (player.Get<QuestLog>(), player.Tx.Tables);
        if (log.DropStageQuests())
            // Quests of the stage that the player has just left were removed, so the client must reload its quests.
            player.Push(new("STAGE_QUEST_UPDATE"));
        foreach (var row in tables.Where((Quest row) => (row.QUEST_TYPE, row.QUEST_ORDER), (StageQuest, 1))
            .Where(row => row.LOC_TARGET_IDX == entry.StageIdx))
        {
            log.Held[row.QUEST_IDX] = new() { QuestIdx = row.QUEST_IDX, Type = StageQuest, StartedAt = player.Tx.Now };
            log.TellBegin(log.Held[row.QUEST_IDX]);
        }
    }

    // Clears the counts of a step that must be done without leaving its stage when the player enters it again. The monsters that
    // he has beaten are back there, however he has left, and the hero must be led to them.
    [OnDeed]
    static void BeginStepAnew(Player player, Admitted entry)
    {
        var log = player.Get<QuestLog>();
        foreach (var step in log.StepsBoundTo(entry.StageIdx))
            if (log.Held[step.QUEST_IDX] is var held && log.MissingFor(held, step) != null)
                log.GoTo(held, held.Order);
    }

    // Returns the open steps that must be done without leaving this stage.
    List<Quest> StepsBoundTo(int stageIdx)
        => [.. OpenSteps.Where(step => step.RESET_TYPE == "A" && step.LOC_TARGET_IDX == stageIdx)];

    // Removes stage quests at login, because the last session may have ended inside a dungeon.
    [OnDeed]
    static void DropStageQuests(Player player, SignedIn deed)
    {
        if (!player.HasRunningFight())
            player.Get<QuestLog>().DropStageQuests();
    }

    // Removes all stage quests. Returns whether there were any.
    bool DropStageQuests()
    {
        var dropped = Held.Values.Where(held => held.Type == StageQuest).ToList();
        dropped.ForEach(held => Held.Remove(held.QuestIdx));
        return dropped.Count > 0;
    }

    void Begin(Quest first)
    {
        var given = Held.GetValueOrDefault(first.QUEST_IDX);
        Held[first.QUEST_IDX] = new()
        {
            QuestIdx = first.QUEST_IDX, Type = first.QUEST_TYPE ?? "", StartedAt = Tx.Now,
            PaidOrder = given?.Status == GivenUp ? given.PaidOrder : 0,
        };
        Player.Did(new QuestBegun(first.QUEST_IDX));
        foreach (var held in Held.Values.Where(quest => quest.Status == Open))
            foreach (var row in ConditionsOf(Tx.Tables, held.QuestIdx, held.Order)
                .Where(row => row.CONDITION_TYPE is "SUB_QUEST_HAVE" or "DAILY_QUEST_HAVE"))
                Tell(held, row);
        TellBegin(Held[first.QUEST_IDX]);
        Player.RefreshSheet();
    }

    // Moves a quest to a step and resets its counts, except for what the player has already done in advance.
    void GoTo(QuestProgress held, int order)
    {
        (held.Order, held.Status) = (order, Open);
        held.Counts.Clear();
        CreditAhead(held);
        TellBegin(held);
        if (StagesToWin().Any())
            TellEntries();
    }

    // Makes the client reload how often the player may enter each stage. A stage is free while a step of the story requires
    // it.
    void TellEntries() => Player.Push(new("TRY_CNT_UPDATED"), topic: "TRY_CNT_UPDATED");

    /// <summary>Accepts a side, repeatable or daily quest. A quest that was given up starts again. Rejects the call if
    /// the player doesn't meet the requirements.</summary>
    public void Accept(int questIdx)
    {
        var tables = Tx.Tables;
        if (StepOf(tables, questIdx, 1) is not { QUEST_TYPE: "SUB" or "REPEAT" or "DAILY" } first || Rewarded.Contains(questIdx)
            || Held.TryGetValue(questIdx, out var held) && held.Status != GivenUp && !IsOfferedAnew(held)
            || !IsFinished(first.PRE_QUEST1_IDX)
            || !IsFinished(first.PRE_QUEST2_IDX))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        if (Player.MainHero is not { } hero || hero.Level < first.REQUIRE_LV)
            throw new CallError(ERR_CODE_COMMON_ENTER_LEVEL_ERROR);
        // The quest may have to be done in a challenge that is still locked for the player. He must not accept a quest
        // that he can't do.
        if (ConditionsOf(tables, questIdx, 1).Where(row => row.CONDITION_TYPE == "STAGE")
            .Select(row => Challenges.At(Player, row.CONDITION_IDX)).FirstOrDefault(goal => goal != null) is { } challenge
            && !Challenges.IsOpenTo(Player, challenge))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, $"아직 열리지 않은 곳에서 할 일입니다. [{challenge.NAME}]");
        var same = Held.Values.Count(quest => quest.Type == first.QUEST_TYPE && quest.Status != GivenUp);
        if (first.QUEST_TYPE == "REPEAT" && (!Player.HasOpened("REPEAT_QUEST") || same >= tables.Number("MAX_OWN_REPEAT_QUEST_CNT")
            || same >= Player.Entries(RepeatCounter).Left)
            || first.QUEST_TYPE == "SUB" && same >= tables.Number("SUB_QUEST_INVEN_COUNT", MostSideQuests))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, "더 이상 퀘스트를 받을 수 없습니다.");
        Begin(first);
    }

    // Whether a daily quest can be accepted again: it is finished and began before today.
    bool IsOfferedAnew(QuestProgress held) => held.Status == RewardDone && held.StartedAt < Morning.BeginOfDay(Tx);

    // Whether a quest is finished, even if its reward hasn't been collected yet.
    bool IsFinished(int questIdx) => questIdx <= 0 || Rewarded.Contains(questIdx)
        || Held.GetValueOrDefault(questIdx)?.Status is Done or RewardDone;

    public void GiveUp(int questIdx)
    {
        if (!Held.TryGetValue(questIdx, out var held) || held.Status != Open || held.Type is not ("SUB" or "REPEAT" or "DAILY"))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        held.Begin(Tx.Now);
        held.Status = GivenUp;
        Player.RefreshSheet();
    }

    /// <summary>Called when the player leaves a stage. Resets the quests whose steps in this stage must be done without
    /// leaving it.</summary>
    public void Leave(int stageIdx)
    {
        StepsBoundTo(stageIdx).ForEach(FallBack);
        Player.RefreshSheet();
    }

    /// <summary>Moves a quest back from `step` to the first of the successive steps that take place in the same
    /// stage.</summary>
    public void FallBack(Quest step)
    {
        var (held, order) = (Held[step.QUEST_IDX], step.QUEST_ORDER);
        while (StepOf(Tx.Tables, held.QuestIdx, order - 1)?.LOC_TARGET_IDX == step.LOC_TARGET_IDX)
            order--;
        GoTo(held, order);
    }

    /// <summary>Finishes an open step and continues with the next one. Rejects the call if the step's conditions aren't
    /// met.</summary>
    public void Finish(int questIdx, int order)
    {
        if (!Held.TryGetValue(questIdx, out var held) || held.Status != Open || held.Order != order
            || StepOf(Tx.Tables, questIdx, order) is not { } step || step.OPEN_CONDITION_TYPE == "END")
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        if (Player.MainHero is not { } hero || hero.Level < step.REQUIRE_LV)
            throw new CallError(ERR_CODE_COMMON_ENTER_LEVEL_ERROR, $"{step.REQUIRE_LV}레벨부터 할 수 있는 일입니다.");
        if (MissingFor(held, step) is { } missing)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, missing);
        HandOver(step);
        Shareable = step.SHARE_YN == "Y" ? (questIdx, order) : default;
        Player.Push(new("QUEST_DONE", $"{questIdx}") { IntValue = order });
        if (StepOf(Tx.Tables, questIdx, order + 1) is { } next)
        {
            if (order > held.PaidOrder)
            {
                PayFor(step, withNews: true);
                held.PaidOrder = order;
                held.ReplacedOn.Clear();   // The next step may need more of the same items.
            }
            GoTo(held, next.QUEST_ORDER);
            if (next.OPEN_CONDITION_TYPE == "END")
                BeginRandomQuest();
        }
        else if (step.AUTO_COMPLETE == "Y")
            End(held, step, withNews: true);
        else
            held.Status = Done;
        Player.Did(new QuestStepDone(questIdx, order));
        Player.RefreshSheet();
    }

    /// <summary>Marks the conditions of a step as met for the other party members who are at the same step and in the
    /// same stage, if the step takes place there. In a dungeon or raid, they must have fought in the same one.</summary>
    public void Share(int questIdx, int order)
    {
        if (Shareable != (questIdx, order))
            return;
        Shareable = default;
        if (StepOf(Tx.Tables, questIdx, order)?.LOC_TARGET_IDX != Player.Stage)
            return;
        foreach (var other in Player.Companions().Where(IsInSameField))
            if (other.Get<QuestLog>().Held.GetValueOrDefault(questIdx) is { Status: Open } held && held.Order == order)
            {
                foreach (var row in ConditionsOf(Tx.Tables, questIdx, order))
                    held.Counts[KeyOf(row)] = row.GOAL;
                other.Push(new("SHARE_QUEST_DONE") { IntValue = questIdx, IntValue2 = order });
            }
    }

    // Whether another player is in the same stage. Its channels count as one field.
    bool IsInSameField(Player other)
    {
        var (stage, battles) = (Tx.World.Places.Find(Player.Stage), Tx.World.Battles);
        return other.Stage == Player.Stage
            && (stage?.FIELD_TYPE != "ID" || battles.ServerOf(other.UserSeq) == battles.ServerOf(Player.UserSeq));
    }

    /// <summary>Collects the reward for the last step of a finished quest, and ends the quest.</summary>
    public void TakeReward(int questIdx, int order)
    {
        if (!Held.TryGetValue(questIdx, out var held) || held.Status != Done || held.Order != order
            || StepOf(Tx.Tables, questIdx, order) is not { } step)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        // The hero who has done the quest needs its experience for the next one, so another hero must not take it. The first
        // step tells the level, because the last one may have been added since and require more.
        var level = StepOf(Tx.Tables, questIdx, 1)?.REQUIRE_LV;
        if (held.Type == "MAIN" && Player.MainHero?.Level < level)
            throw new CallError(ERR_CODE_COMMON_ENTER_LEVEL_ERROR, $"{level}레벨부터 받을 수 있는 보상입니다. 영웅을 바꿔 주세요.");
        End(held, step, withNews: true);
    }

    void End(QuestProgress held, Quest step, bool withNews)
    {
        PayFor(step, withNews);
        Close(held);
    }

    void Close(QuestProgress held)
    {
        if (held.Type == StageQuest)
        {
            Held.Remove(held.QuestIdx);
            return;
        }
        if (held.Type == "DAILY")
            held.Status = RewardDone;   // Keep the quest in `Held`, because the player can accept it again tomorrow.
        else
            Held.Remove(held.QuestIdx);
        if (held.Type == "REPEAT")
            // The player can accept this quest again, so don't add it to `Rewarded`.
            Player.Entries(RepeatCounter).Use(1);
        else if (held.Type != "DAILY")
            Rewarded.Add(held.QuestIdx);
        Player.Did(new QuestFinished(held.QuestIdx, held.Type));
        if (held.Type == "MAIN" || held.Type == "RANDOM" && IsStoryOver)
            BeginRandomQuest();
        OpenNextMain();
    }

    IEnumerable<Reward> RewardsOf(int questIdx, int order) => Tx.Tables.Where(
        (Reward row) => (row.SYSTEM_TYPE, row.SUB_SYSTEM_TYPE, row.SYSTEM_KEY), ("QUEST", $"{questIdx}", order));

    void PayFor(Quest step, bool withNews) => Pay(RewardsOf(step.QUEST_IDX, step.QUEST_ORDER)
        .Select(row => Gear.Fitted(Player, Player.RewardIn(step.LOC_TARGET_IDX, row))), step, withNews);

    void Pay(IEnumerable<Goods> rewards, Quest step, bool withNews)
    {
        List<Reward> got = [];
        foreach (var goods in rewards)
        {
            // Add story items even if the bag is full, because the next step may need them.
            Player.Grant(goods, new("QUEST_REWARD_RECEIVE", step.QUEST_IDX),
                goods.Type == Goods.ItemType && step.QUEST_TYPE == "MAIN" ? WhenFull.Exceed : WhenFull.Mail);
            got.Add(goods.ToReward());
        }
        // The client shows the rewards one by one. Items come first, because the player may want to equip new gear at
        // once.
        if (withNews && got.Count > 0)
            Player.Push(new("QUEST_REWARD")
            {
                IntValue = step.QUEST_IDX, StringValue = $"{step.QUEST_ORDER}",
                StringValue2 = JsonSerializer.Serialize(
                    got.OrderBy(reward => reward.REWARD_TYPE != Goods.ItemType), Json.Wire),
            });
    }

    /// <summary>Moves an open quest forward to this step, for new players who start later in the game. Grants the
    /// rewards of the skipped steps and the items that they required.</summary>
    public void SkipSteps(int questIdx, int order)
    {
        for (var held = Held[questIdx]; held.Order < order; held.Order++)
        {
            PayFor(StepOf(Tx.Tables, questIdx, held.Order)!, withNews: false);
            held.PaidOrder = held.Order;
            foreach (var row in ConditionsOf(Tx.Tables, questIdx, held.Order).Where(row => row.CONDITION_TYPE == "ITEM"))
                Player.Grant(Goods.Item(row.CONDITION_IDX, row.GOAL), new("START"), WhenFull.Exceed);
        }
        Player.RefreshSheet();
    }

    /// <summary>Marks all main quests before this one as finished, and begins the next unfinished one.</summary>
    public void SkipTo(int questIdx, bool withRewards)
    {
        foreach (var quest in MainQuests(Tx.Tables).Where(quest => quest.QUEST_IDX < questIdx && !Rewarded.Contains(quest.QUEST_IDX)))
        {
            if (withRewards)
                for (var order = 1; StepOf(Tx.Tables, quest.QUEST_IDX, order) is { } step; order++)
                    PayFor(step, withNews: false);
            Held.Remove(quest.QUEST_IDX);
            Rewarded.Add(quest.QUEST_IDX);
        }
        OpenNextMain();
        Player.RefreshSheet();
    }
}

/// <summary>A player's progress in one quest.</summary>
public sealed class QuestProgress
{
    public int QuestIdx { get; init; }
    public string Type { get; init; } = "";

    /// <summary>The number of the quest's current step, starting at 1.</summary>
    public int Order { get; set; } = 1;
    public string Status { get; set; } = QuestLog.Open;

    /// <summary>The last step whose reward was given. If the quest is started again, the rewards up to this step aren't
    /// given a second time.</summary>
    public int PaidOrder { get; set; }

    /// <summary>The counts for the conditions of the current step, by `QuestLog.KeyOf`.</summary>
    public SortedDictionary<string, int> Counts { get; } = new(StringComparer.Ordinal);

    /// <summary>What the player has already done for later steps of the quest, so that he needn't repeat it. The keys
    /// come from `QuestLog.KeyAhead`.</summary>
    public SortedDictionary<string, int> Ahead { get; } = new(StringComparer.Ordinal);

    /// <summary>The last day on which each hero got replacements for story items that the current step needs. Days are
    /// numbered as in `Morning.DayOf`.</summary>
    public SortedDictionary<int, long> ReplacedOn { get; } = [];

    /// <summary>When the quest began, in Unix seconds.</summary>
    public long StartedAt { get; set; }

    /// <summary>Sets the quest back to its first step.</summary>
    internal void Begin(long now)
    {
        (Order, Status, StartedAt) = (1, QuestLog.Open, now);
        Counts.Clear();
        Ahead.Clear();
    }
}

public sealed record QuestBegun(int QuestIdx) : Deed;
public sealed record QuestStepDone(int QuestIdx, int Order) : Deed;

/// <summary>The player has collected the reward for a quest's last step.</summary>
public sealed record QuestFinished(int QuestIdx, string Type) : Deed;
