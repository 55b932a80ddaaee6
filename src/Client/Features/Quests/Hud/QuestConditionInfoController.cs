namespace Larkfield;

/// <summary>Shows the conditions of a quest step with their progress. Sends messages to its owner when the progress
/// changes.</summary>
public class QuestConditionInfoController : Component
{
    /// <summary>One label for each condition of the quest step. If there are more conditions than labels, only the
    /// first ones are shown.</summary>
    public SceneObject[]? CONDITION_LABELS;

    rk.Quest? quest_info;
    List<rk.QuestCondition> list = [];
    readonly List<int> nowValueList = [];
    bool is_done, is_user_kill_condition;
    int now_done_cnt;
    SceneObject? parentObj;

    static QuestDataManager? Quests => MainDataManager.getQuestDataManager();

    public bool IsUserKillCondition() => is_user_kill_condition;
    public List<rk.QuestCondition> getQuestConditionList() => list;
    public void setController(SceneObject parentObj) => this.parentObj = parentObj;

    public void setUserQuest(rk.Quest qinfo)
    {
        (quest_info, list) = (qinfo, qinfo.CONDITIONS);
        (is_user_kill_condition, is_done, now_done_cnt) = (false, false, 0);
        nowValueList.Clear();
        var player = MainDataProvider.getGuidProvider()?.getPlayerGUID() ?? 0;
        Draw((condition, value) =>
        {
            nowValueList.Add(value);
            now_done_cnt += value >= condition.GOAL ? 1 : 0;
            is_user_kill_condition |= condition.CONDITION_TYPE == "MOB" && condition.CONDITION_IDX == player;
        });
        if (qinfo.USER_QUEST is { } held)
            Quests?.loadQuestCondition(held);
        if (qinfo.COMPLETE_TYPE == "SUMMARY" && list.Exists(condition => condition.CONDITION_TYPE == "SUB_QUEST_HAVE"))
            Quests?.CheckHaveQuest(qinfo);
        setParentOrder(nowValueList.Sum(), isRedrawn: true);
    }

    // Shows the conditions of the step in the labels. Calls `visit` with each condition and its current value.
    void Draw(Action<rk.QuestCondition, int> visit)
    {
        var lines = CONDITION_LABELS ?? [];
        for (var i = 0; i < lines.Length || i < list.Count; i++)
        {
            var isShown = quest_info?.COMPLETE_TYPE == "SUMMARY" && i < list.Count;
            if (i < lines.Length && lines[i].ActiveSelf != isShown)
                lines[i].SetActive(isShown);
            if (!isShown)
                continue;
            var condition = list[i];
            condition.SetKey(quest_info!);
            var value = condition.NOW_VALUE;
            if (i < lines.Length && lines[i].GetComponent<Label>() is { } label && (i >= nowValueList.Count
                || nowValueList[i] != value))
                label.text = condition.DP;
            visit(condition, value);
        }
    }

    /// <summary>Shows how far the player is with each condition of the quest. Called when a count changes, and when the
    /// player returns from another screen.</summary>
    public void refreshCondition()
    {
        if (quest_info == null)
            return;
        var (i, done, sum, changed) = (0, 0, 0, false);
        Draw((condition, value) =>
        {
            changed |= nowValueList[i] != value;
            nowValueList[i++] = value;
            done += value >= condition.GOAL ? 1 : 0;
            sum += value;
        });
        if (done > now_done_cnt && parentObj.Alive())
        {
            now_done_cnt = done;
            Tell("rechaseQuest");
        }
        if (quest_info.COMPLETE_TYPE == "SUMMARY" && done == list.Count && !is_done)
        {
            is_done = true;
            Tell("startCheckQuestDone");
        }
        else if (changed)
        {
            setParentOrder(sum);
            Tell("checkChaseQuestTarget");
        }
    }

    void Tell(string message)
    {
        if (parentObj.Alive())
            parentObj.Send(message);
    }

    public void setParentOrder(int cnt, bool isRedrawn = false)
    {
        if (parentObj.OrNull()?.GetComponent<DefaultQuestController>() is { } slot)
            slot.setOrder(cnt, isRedrawn);
    }

    public bool checkQuestDone() => quest_info != null && (quest_info.PROCESS_TYPE == "SCENE"
        || Quests?.getQuestDone(quest_info.QUEST_IDX) > 0 && list.Count > 0 && list.TrueForAll(condition => condition.CHECK_CONDITION));
}
