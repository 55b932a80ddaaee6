using rk;

namespace Larkfield.LocalWorld;

/// <summary>Tells which features are open to a player. DISPLAY_CONDITION has the quest step or hero level that opens
/// each.</summary>
public static class QuestGates
{
    /// <summary>Whether a feature is open to the player: `player.HasOpened("MAIN_GUILD")`. One without a row is always
    /// open.</summary>
    public static bool HasOpened(this Player player, string system, int key = 0)
        => player.Tx.Tables.All<DisplayCondition>().LastOrDefault(row => row.SYSTEM_TYPE == system && row.SYSTEM_KEY == key)
            is not { } condition || player.Meets(condition);

    /// <summary>Refuses the call while the feature is closed. The client locks its buttons by the same rows.</summary>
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

    /// <summary>Whether an open step of the story asks the player to win this stage. Such a visit uses no entry, so
    /// that nobody has to wait a day to go on with the story.</summary>
    public static bool IsSentTo(this Player player, int stageIdx) => player.Get<QuestLog>().StagesToWin().Contains(stageIdx);

    // Admits a player to the stage of an open quest step, if that isn't on the map. A step of the story also admits to
    // a stage of the map that isn't open yet. Stages of other types belong to features, which admit players by
    // themselves.
    [OnDeed]
    static void LeadToStep(Player player, EntryWanted request) => request.IsGranted
        |= request.Stage.STAGE_TYPE is "NORMAL" or "TUTO" or "TUTO_BOSS" or "ESCORT"
            && player.Get<QuestLog>().OpenSteps.Any(step => step.LOC_TARGET_IDX == request.Stage.STAGE_IDX
                && (step.QUEST_TYPE == "MAIN" || !Gates.IsOnMap(player.Tx.Tables, request.Stage.STAGE_IDX)));

    // Adds the open quest steps to the hero's sheet: some monsters only appear for them.
    [OnDeed]
    static void AddToSheet(Player player, SheetWanted wanted)
    {
        HashSet<(int, int)> steps = [.. player.Get<QuestLog>().OpenSteps.Select(step => (step.QUEST_IDX, step.QUEST_ORDER))];
        wanted.Changes.Add(sheet => sheet with { QuestSteps = steps });
    }
}
