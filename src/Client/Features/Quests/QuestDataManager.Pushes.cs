namespace Larkfield;

// Handles the server's push messages about quests.
public partial class QuestDataManager
{
    Dictionary<string, List<Action>>? npc_move_event_dic;

    /// <summary>Stores the progress of a quest condition. Ignores lower values, except a reset to 0.</summary>
    public void setQuestConditionInfo(string? key, int prs_val)
    {
        if (key != null && (prs_val == 0 || prs_val > getQuestConditionInfo(key)))
            userQuestConditionDic[key] = prs_val;
        onQuestConditionUpdate.Raise();
    }

    public void setQuestConditionDone(string? quest_idx, int quest_order)
    {
        if (!int.TryParse(quest_idx, out var idx))
            return;
        doneQuest[idx] = quest_order;
        onQuestDone.Raise();
        TellOpened(idx, quest_order);
    }

    /// <summary>Shows the rewards of a quest. A separate push message updates the bag.</summary>
    public void showQuestReward(int quest_idx, string? quest_order_str, string? reward_str)
    {
        var rewards = VLJson.ToObject<rk.Reward[]>(reward_str ?? "") ?? [];
        if (Array.Exists(rewards, reward => reward.REWARD_TYPE == "NPC_EXP"))
            MainDataManager.getUserInfoDataManager()?.LoadAllUserNpc(null);   // Screens show the affinity that was loaded before.
        foreach (var reward in rewards)
        {
            if (reward.CHGED_REWARD_VALUE > 0)
                reward.REWARD_VALUE = reward.CHGED_REWARD_VALUE;
            var worked = MainDataProvider.getRewardProvider()?.GetCalcedReward(reward);
            var shown = worked == null || worked.REWARD_VALUE < reward.REWARD_VALUE ? reward : worked;
            MainDataManager.getItemDataManager()?.AddQuestRewardLootItem(shown.REWARD_TYPE, shown.REWARD_VALUE, shown.REWARD_CNT,
                1, 0, 0, "QUEST", quest_idx);
        }
    }

    public void checkShareQuestDone(int quest_idx, int quest_order)
    {
        if (QuestManagerObj.Alive())
            GetNewQuestManager().OrNull()?.CheckShareQuestDone(quest_idx, quest_order);
    }

    /// <summary>Called when the player has failed a quest. The quest returns to an earlier step, and the player to the
    /// stage of that step.</summary>
    public void QuestFail(int quest_idx)
    {
        KBattleScript.s_instance.OrNull()?.SetCutScene(true);
        var (order, lostAt) = (getUserQuestInfo(quest_idx)?.QUEST_ORDER, MainDataManager.areaNpcMgr?.CURRENT_STAGE?.STAGE_IDX);
        PopupManager.TellThen(L.T("퀘스트 실패"), L.T("퀘스트를 실패하여 입장 지역으로 이동합니다."), () =>
        {
            CancelQuest(false);
            loadUserQuest(() =>
            {
                LeaveCutScene();
                // Move the player only if he is still in the stage in which the quest failed.
                if (MainDataManager.areaNpcMgr?.CURRENT_STAGE?.STAGE_IDX == lostAt
                    && getUserQuestInfo(quest_idx) is { } held && held.QUEST_ORDER != order && held.QUEST is { } step
                    && MainDataProvider.getStageProvider()?.getInfo(step.LOC_TARGET_IDX) is { } stage)
                {
                    var user = MainDataManager.getUserInfoDataManager();
                    user?.InitLastBg();
                    // A request for the stage that was entered last would be ignored. Here, the player must enter the
                    // same one again.
                    user?.ClearEnterFieldStageIdx();
                    user?.EnterField(stage, null, false, 0);
                }
            }, is_first_request: false, update_npc: true, failed: LeaveCutScene);
        }, isForce: true);
    }

    static void LeaveCutScene() => KBattleScript.s_instance.OrNull()?.SetCutScene(false);

    // --- NPCs that a quest scene has sent to a position

    public void AddNpcMoveDone(string npc_key, Action ev) => VLUtil.AddDicList(npc_move_event_dic ??= [], npc_key, ev);
    public void RemoveNpcMoveDone(string npc_key) => npc_move_event_dic?.Remove(npc_key);

    /// <summary>Runs the actions that wait for this NPC to arrive, and removes them.</summary>
    public void NpcMoveDone(string? npc_key)
    {
        if (npc_key == null || npc_move_event_dic?.Remove(npc_key, out var waiting) != true)
            return;
        foreach (var ev in waiting!)
            Guard.Run(ev);
    }
}
