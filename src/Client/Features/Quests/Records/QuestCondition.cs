using Larkfield;

namespace rk;

public partial class QuestCondition
{
    static QuestDataManager? Quests => MainDataManager.getQuestDataManager();

    public string DP => $"{CONDITION_VALUE} ({NOW_VALUE}/{GOAL})";
    public bool CHECK_CONDITION => NOW_VALUE >= GOAL;

    /// <summary>How much of `GOAL` the player has reached, for example the number of monsters killed.</summary>
    public int NOW_VALUE
    {
        get
        {
            if (Quests?.getUserQuestInfo(QUEST_IDX) is not { } held || held.QUEST_ORDER != QUEST_ORDER
                || held.QUEST_STATUS is "CLOSED" or "GIVEUP" or "REWARD_DONE")
                return 0;
            if (held.QUEST_STATUS == "DONE")
                return GOAL;
            if (CONDITION_TYPE == "INVEN")
                return MainDataManager.getItemDataManager()?.getUserItemCount(CONDITION_IDX) ?? 0;
            return Math.Min(GOAL, Quests.getQuestConditionInfo($"{MainDataManager.getUnitDataManager()?.getMainUnit().HERO_IDX}_{KEY}"));
        }
    }

    /// <summary>Sets the key under which the player's progress is stored. Until then, `NOW_VALUE` is 0.</summary>
    internal void SetKey(Quest step)
        => KEY ??= string.Join('_', step.QUEST_TYPE, step.QUEST_IDX, step.QUEST_ORDER, CONDITION_TYPE, CONDITION_VALUE);

    /// <summary>If the quest requires an item, the monsters that drop it. May contain duplicates.</summary>
    public List<int> MOB_IDX_LIST
    {
        get
        {
            if (item_mob_list != null)
                return item_mob_list;
            item_mob_list = [];
            if (CONDITION_TYPE != "ITEM")
                return item_mob_list;
            foreach (var row in MainDataProvider.getQuestConditionProvider()?.getMonsterQuestCondition(QUEST_IDX, QUEST_ORDER,
                CONDITION_IDX) ?? [])
                if (row.CONDITION_TYPE == "MOB")
                    item_mob_list.Add(row.CONDITION_IDX);
                else if (row.CONDITION_TYPE == "MOB_CATEGORY")
                    item_mob_list.AddRange(MainDataProvider.getMonsterProvider()?.getMonsterListByCategory(row.CONDITION_IDX)
                        .Select(monster => monster.MOB_IDX) ?? []);
            return item_mob_list;
        }
    }
}
