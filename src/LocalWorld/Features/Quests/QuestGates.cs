using rk;

namespace Larkfield.LocalWorld;

/// <summary>Checks which features a player has unlocked. The table DISPLAY_CONDITION contains the quest step or hero
/// level that unlocks each feature.</summary>
public static class QuestGates
{
    /// <summary>Whether the player has unlocked a feature, as in `player.HasOpened("MAIN_GUILD")`. Features without a
    /// row in DISPLAY_CONDITION are always available.</summary>
    public static bool HasOpened(this Player player, string system, int key = 0)
        => ConditionFor(player.Tx.Tables, system, key) is not { } condition || player.Meets(condition);

    static DisplayCondition? ConditionFor(Tables tables, string system, int key)
        => tables.All<DisplayCondition>().LastOrDefault(row => row.SYSTEM_TYPE == system && row.SYSTEM_KEY == key);

    /// <summary>Refuses the call if the player hasn't unlocked the feature `system`. Says what unlocks it, because in a party, his
    /// leader reads the message.</summary>
    public static void MustHaveOpened(this Player player, string system)
    {
        var tables = player.Tx.Tables;
        if (ConditionFor(tables, system, 0) is not { } condition || player.Meets(condition))
            return;
        var needed = condition.CHECK_TYPE == "QUEST"
            ? QuestLog.StepOf(tables, condition.CHECK_VALUE, condition.CHECK_VALUE_2)?.QUEST_TITLE : $"{condition.CHECK_VALUE}";
        throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, string.IsNullOrEmpty(needed) || string.IsNullOrEmpty(condition.LOCKED_STRING)
            ? "아직 열리지 않은 기능입니다." : condition.LOCKED_STRING.Replace("{0}", needed));
    }

    public static bool Meets(this Player player, DisplayCondition condition) => condition.CHECK_TYPE == "UNITLV"
        ? player.MainHero?.Level >= condition.CHECK_VALUE : player.Ask(new ConditionAsked(condition)).IsMet;

    [Answers]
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

    /// <summary>Whether a current step of the main story requires the player to win this stage. Such a visit doesn't
    /// count towards the daily limit, so that nobody has to wait a day to continue the story.</summary>
    public static bool IsSentTo(this Player player, int stageIdx) => player.Get<QuestLog>().StagesToWin().Contains(stageIdx);

    // Lets the player enter a stage in which an open quest step takes place. If the stage is on the world map, the step
    // must belong to a main quest.
    [Answers]
    static void LeadToStep(Player player, EntryWanted request) => request.IsGranted
        |= request.Stage.STAGE_TYPE is "NORMAL" or "TUTO" or "TUTO_BOSS" or "ESCORT"
            && player.Get<QuestLog>().OpenSteps.Any(step => step.LOC_TARGET_IDX == request.Stage.STAGE_IDX
                && (step.QUEST_TYPE == "MAIN" || !Gates.IsOnMap(player.Tx.Tables, request.Stage.STAGE_IDX)));

    // Adds the open quest steps and their monsters to the data that the field receives about the hero. Some monsters appear
    // only for players with a certain step.
    [Answers]
    static void AddToSheet(Player player, SheetWanted wanted)
    {
        var log = player.Get<QuestLog>();
        HashSet<(int, int)> steps = [.. log.OpenSteps.Select(step => (step.QUEST_IDX, step.QUEST_ORDER))];
        HashSet<int> prey = [.. log.MonstersToDefeat()];
        wanted.Changes.Add(sheet => sheet with { QuestSteps = steps, Prey = prey });
    }
}
