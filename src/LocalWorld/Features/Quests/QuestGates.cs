using rk;

namespace Larkfield.LocalWorld;

/// <summary>Tells which parts of the game are open. DISPLAY_CONDITION says which quest step or hero level a part of the
/// game waits for.</summary>
public static class QuestGates
{
    /// <summary>Whether a part of the game is open to the player: `player.HasOpened("MAIN_GUILD")`. What has no row is
    /// open.</summary>
    public static bool HasOpened(this Player player, string system, int key = 0)
        => player.Tx.Tables.All<DisplayCondition>().LastOrDefault(row => row.SYSTEM_TYPE == system && row.SYSTEM_KEY == key)
            is not { } condition || player.Meets(condition);

    /// <summary>Refuses the call while the part is closed. The client locks its buttons by the same rows.</summary>
    public static void MustHaveOpened(this Player player, string system)
    {
        if (!player.HasOpened(system))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, "아직 열리지 않은 기능입니다.");
    }

    public static bool Meets(this Player player, DisplayCondition condition)
    {
        if (condition.CHECK_TYPE == "UNITLV")
            return player.MainHero?.Level >= condition.CHECK_VALUE;
        var question = new ConditionAsked(condition);
        player.Did(question);
        return question.IsMet;
    }

    [OnDeed]
    static void Answer(Player player, ConditionAsked question)
    {
        var condition = question.Condition;
        if (condition.CHECK_TYPE != "QUEST")
            return;
        var log = player.Get<QuestLog>();
        var held = log.Held.GetValueOrDefault(condition.CHECK_VALUE);
        question.IsMet |= condition.CHECK_STATUS switch
        {
            "ALL" => true,
            "REWARD_DONE" => log.HasFinished(condition.CHECK_VALUE, condition.CHECK_VALUE_2),
            "DONE" => log.HasFinished(condition.CHECK_VALUE, condition.CHECK_VALUE_2)
                || held?.Status == QuestLog.Done && held.Order >= condition.CHECK_VALUE_2,
            var status => held?.Status == status && (condition.CHECK_VALUE_2 == 0 || condition.CHECK_VALUE_2 == held?.Order),
        };
    }

    /// <summary>Whether the story still wants this stage won. It uses up no entries: nobody has to wait a day to go on
    /// with it.</summary>
    public static bool IsSentTo(this Player player, int stageIdx) => player.Get<QuestLog>().WantsWinOf(stageIdx);

    // Admits a player to the stage to which a quest's step leads: any for a step of the story, for others one that
    // isn't on the map. Dungeons have an entrance of their own.
    [OnDeed]
    static void LeadToStep(Player player, EntryWanted request) => request.IsGranted
        |= request.Stage.STAGE_TYPE is "NORMAL" or "TUTO" or "TUTO_BOSS" or "ESCORT"
            && player.Get<QuestLog>().OpenSteps.Any(step => step.LOC_TARGET_IDX == request.Stage.STAGE_IDX
                && (step.QUEST_TYPE == "MAIN" || !Gates.IsOnMap(player.Tx.Tables, request.Stage.STAGE_IDX)));

    [OnDeed]
    static void BringMonsters(Player player, SheetWanted parts)
    {
        HashSet<(int, int)> steps = [.. player.Get<QuestLog>().OpenSteps.Select(step => (step.QUEST_IDX, step.QUEST_ORDER))];
        parts.Changes.Add(sheet => sheet with { QuestSteps = steps });
    }
}
