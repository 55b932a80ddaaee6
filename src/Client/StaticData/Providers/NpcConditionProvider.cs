namespace Larkfield;

/// <summary>Provides the positions of NPCs, which depend on quest progress. If several rows of an NPC apply in a stage,
/// the last one counts. If none does, the default row is used.</summary>
public class NpcConditionProvider : DataProviderQueryCached<rk.NpcCondition>
{
    public override string RESOURCE_NAME => "NPC_CONDITION";

    public List<rk.NpcCondition> getList() => GetRows("1 = 1");

    /// <summary>Returns any row of the table NPC_CONDITION for this NPC, even if it doesn't apply now.</summary>
    public rk.NpcCondition? GetNpcCondByNpc(int npc_idx) => GetOneRow("NPC_IDX = ?", npc_idx);

    public rk.NpcCondition? getAvailNpcCondition(int npc_idx) => getAvailNpcCondition(Of(npc_idx), true, false);
    public rk.NpcCondition? getAvailFirstNpcCondition(int npc_idx) => getAvailNpcCondition(Of(npc_idx), true, true);

    /// <summary>Returns the positions at which the NPC can currently be, given the player's quest progress. Null if no
    /// position is defined for the NPC.</summary>
    public List<rk.NpcCondition>? getAvailNpcConditionList(int npc_idx)
        => Of(npc_idx) is { Count: > 0 } rows ? getAvailNpcConditionList(rows, true) : null;

    List<rk.NpcCondition> Of(int npc_idx) => npc_idx == 0 ? [] : GetRows("NPC_IDX = ?", npc_idx);

    public rk.NpcCondition? getNowNpcCondition(int stage_idx, int npc_idx, bool check_lv)
        => getAvailNpcCondition(GetRows("STAGE_IDX = ? AND NPC_IDX = ?", stage_idx, npc_idx), check_lv, false);

    /// <summary>Returns the row that tells whether and where the NPC is shown in the current stage. This depends on the
    /// player's quests.</summary>
    public rk.NpcCondition? getNowCondition(int npc_idx, bool check_lv) => getNowNpcCondition(CurrentStage, npc_idx, check_lv);

    /// <summary>Returns the row that currently applies to each NPC of a stage, or null for NPCs that are currently
    /// absent.</summary>
    public Dictionary<int, rk.NpcCondition?> getNowNpcConditionDic(int stage_idx, bool check_lv)
        => ByNpc(GetRows("STAGE_IDX = ?", stage_idx), check_lv);

    /// <summary>Returns the rows that tell whether and where each of these NPCs is shown in the current stage. Ignores
    /// the hero's level.</summary>
    public Dictionary<int, rk.NpcCondition?> getAllNowCondition(List<int> npc_list)
        => npc_list.Count == 0
            ? [] : ByNpc(this.GetRowsIn($"STAGE_IDX = {CurrentStage} AND NPC_IDX", npc_list.Distinct()), false);

    static int CurrentStage => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE?.STAGE_IDX ?? 0;

    Dictionary<int, rk.NpcCondition?> ByNpc(List<rk.NpcCondition> rows, bool check_lv)
        => rows.GroupBy(row => row.NPC_IDX).ToDictionary(npc => npc.Key, npc => getAvailNpcCondition([.. npc], check_lv, false));

    /// <summary>Returns the last row whose conditions are met, or else a default row (DEFAULT_YN). With
    /// `checkFirstCond`, returns whichever of all these rows has the lowest SEQ.</summary>
    public rk.NpcCondition? getAvailNpcCondition(List<rk.NpcCondition> rows, bool check_lv, bool checkFirstCond)
    {
        var level = HeroLevel(check_lv);
        var applying = rows.FindAll(row => row.DEFAULT_YN == "Y" || Applies(row, level));
        return checkFirstCond ? applying.Aggregate((rk.NpcCondition?)null, compareFirstCond)
            : applying.FindLast(row => row.DEFAULT_YN != "Y") ?? applying.LastOrDefault();
    }

    public rk.NpcCondition compareFirstCond(rk.NpcCondition? beforeCond, rk.NpcCondition curCond)
        => beforeCond == null || curCond.SEQ < beforeCond.SEQ ? curCond : beforeCond;

    // Returns the main hero's level. If `check_lv` is false, returns the maximum int, so that every level condition is
    // met.
    static int HeroLevel(bool check_lv)
        => check_lv ? MainDataManager.getUnitDataManager()?.getMainUnit().LEVEL ?? int.MaxValue : int.MaxValue;

    static bool Applies(rk.NpcCondition row, int heroLevel)
    {
        if (row.QUEST_IDX <= 0)
            return row.QUEST_IDX == 0;
        if (Progress(row) is not { } progress)
            return row.QUEST_STATUS == "CLOSED";
        if (MainDataProvider.getQuestProvider()?.GetQuestSimple(progress.QUEST_IDX) is { } quest)
            return IsMet(row, progress, quest.REQUIRE_LV, heroLevel);
        Log.Error($"QUEST_IDX[{progress.QUEST_IDX}] IS NULL");
        return false;
    }

    // Returns the player's progress for the quest step that the row refers to.
    static rk.UserQuest? Progress(rk.NpcCondition row) => row.QUEST_ORDER == 0
        ? MainDataManager.getQuestDataManager()?.getUserQuestInfo(row.QUEST_IDX)
        : MainDataManager.getQuestDataManager()?.getUserQuestInfoByCondition(row.QUEST_IDX, row.QUEST_ORDER);

    static bool IsMet(rk.NpcCondition row, rk.UserQuest progress, int requiredLevel, int heroLevel)
        => requiredLevel <= heroLevel && (row.QUEST_STATUS == "ALL" || row.QUEST_STATUS == progress.CHECK_QUEST_STATUS);

    /// <summary>Returns the rows that apply now. A row for a quest replaces an earlier row for the same
    /// stage.</summary>
    public List<rk.NpcCondition> getAvailNpcConditionList(List<rk.NpcCondition> rows, bool check_lv)
    {
        var level = HeroLevel(check_lv);
        var found = new List<rk.NpcCondition>();
        foreach (var row in rows)
        {
            if (row.DEFAULT_YN != "Y" && row.QUEST_IDX != 0)
            {
                if (row.QUEST_IDX < 0 || !AppliesToStep(row, level))
                    continue;
                if (found.FindIndex(other => other.STAGE_IDX == row.STAGE_IDX) is >= 0 and var before)
                    found.RemoveAt(before);
            }
            found.Add(row);
        }
        return found;
    }

    // Whether the player's progress in the row's quest makes this row apply.
    static bool AppliesToStep(rk.NpcCondition row, int heroLevel)
    {
        if (Progress(row) is not { } progress)
        {
            Log.Error($"UserQuest IS NULL [{row.QUEST_IDX}]");
            return row.QUEST_STATUS == "CLOSED";
        }
        if (progress.QUEST is { } step)
            return IsMet(row, progress, step.REQUIRE_LV, heroLevel);
        Log.Error($"QUEST_IDX[{progress.QUEST_IDX}] IS NULL");
        return false;
    }
}
