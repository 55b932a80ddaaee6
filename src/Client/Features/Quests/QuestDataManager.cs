using RC;

namespace Larkfield;

/// <summary>The player's quests; other files of this class add achievements and collections. The server keeps the
/// progress: after each change all lists are reloaded, never edited here. They are null before the first
/// load.</summary>
public partial class QuestDataManager : DataManager
{
    /// <summary>The icons that mark an NPC's quest status on maps and in lists.</summary>
    public const string SPRITE_NO_QUEST = "", SPRITE_QUEST_OPEN = "ui_lobby_icon_npc_02,AL_Common",
        SPRITE_QUEST_OPEN_BOARD = "Marker_Board_01,AL_Marker", SPRITE_QUEST_DOING = "",
        SPRITE_QUEST_DONE = "ui_lobby_icon_npc_04,AL_Common", SPRITE_QUEST_REQUIRE = "";

    static readonly rk.UserQuest empty = new();
    static bool IsOnEnableLoad;

    /// <summary>Events about the quests. The first load raises `onLoadQuestList`, all later ones
    /// `onQuestListUpdate`.</summary>
    public event EventManager.VoidDelegate? onQuestListUpdate, onLoadQuestList, onQuestSelected, onQuestConditionUpdate,
        onQuestDone, onMoveQuestDone, onStageQuestDone, onCollectMobSelected, onDisplayConditionUpdate;

    List<rk.UserQuest>? userQuestList, sub_quest_list, stage_quest_list, open_quest_list, repeat_list;
    List<rk.Quest>? open_sub_list;
    Dictionary<int, rk.UserQuest> userQuestDic = [];

    // The stages where open quests take place, with the type of the quest.
    Dictionary<int, string> userQuestStageDic = [];

    // The open quests that the player completes by talking to an NPC, by NPC_IDX.
    Dictionary<int, List<rk.UserQuest>> dialog_npc_dic = [];

    // The progress of quest conditions, and the finished quest steps. Both come only from push messages.
    readonly Dictionary<string, int> userQuestConditionDic = [];
    readonly Dictionary<int, int> doneQuest = [];

    // The cached number of side quests that the player can accept, by chapter.
    readonly Dictionary<int, int> dicAvailSubQuestCount = [];

    rk.UserQuest? max_main_quest, max_hero_quest;
    rk.Quest? selected_quest_info, detail_quest;

    List<rk.UserQuest>? otherHeroQuestList, other_open_quest_list;
    Dictionary<int, rk.UserQuest> otherHeroQuestDic = [];

    public static rk.UserQuest EMPTY => empty;
    public static void CheckOnEnableLoad() => IsOnEnableLoad = true;
    public static bool getOnEnableLoad() => IsOnEnableLoad;

    public override Type getDataType() => typeof(rk.Quest);

    static QuestProvider? Rows => MainDataProvider.getQuestProvider();

    /// <summary>Loads quests and achievements during login. If a load fails, the login doesn't continue.</summary>
    public override void InitUser() => loadUserQuest(() => loadUserAchievement(() => loadGuildUserAchievement(base.InitUser),
        false), is_first_request: true, update_npc: true);

    public void loadUserQuest(Action? cb, bool is_first_request, bool update_npc)
        => loadUserQuest(cb, is_first_request, update_npc, failed: null);

    void loadUserQuest(Action? cb, bool is_first_request, bool update_npc, Action? failed)
        => quest.get_user_quest(Server, is_first_request, OnReply<quest.get_user_quest_res>(reply =>
        {
            Take(reply, is_first_request);
            if (update_npc)
                NPCFactory.UpdateNpc();
            if (is_first_request)
                onLoadQuestList.Raise();
            else
                onQuestListUpdate.Raise();
            CheckStageQuest();
            cb?.Invoke();
        }, failed));

    /// <summary>Replaces all quest lists with those of the server's reply.</summary>
    internal void Take(quest.get_user_quest_res reply, bool isFirst)
    {
        (max_main_quest, max_hero_quest, selected_quest_info) = (null, null, null);
        dicAvailSubQuestCount.Clear();
        userQuestList = [.. reply.list ?? []];
        (userQuestDic, userQuestStageDic, dialog_npc_dic) = ([], [], []);
        (sub_quest_list, stage_quest_list, open_quest_list, repeat_list, open_sub_list) = ([], [], [], [], []);
        AddRewarded(userQuestList, userQuestDic, reply.reward_done_list, withRepeat: false);
        foreach (var held in userQuestList)
            if (Rows?.GetQuestSimple2(held.QUEST_IDX, held.QUEST_ORDER) is { } step)
                Sort(held, step, isFirst);
    }

    // Adds records of finished quests, for which the server only sends the quest numbers.
    static void AddRewarded(List<rk.UserQuest> list, Dictionary<int, rk.UserQuest> dic, int[]? rewarded, bool withRepeat)
    {
        var known = list.Select(held => held.QUEST_IDX).ToHashSet();
        foreach (var idx in rewarded ?? [])
        {
            if (Rows?.GetQuestSimple(idx) is not { } row || row.QUEST_TYPE == "REPEAT" && !withRepeat || !known.Add(idx))
                continue;
            list.Add(dic[idx] = new()
            {
                QUEST_IDX = idx, QUEST_ORDER = row.MAX_QUEST_ORDER, QUEST_STATUS = "REWARD_DONE", QUEST_TYPE = row.QUEST_TYPE,
            });
        }
    }

    void Sort(rk.UserQuest held, QuestProvider.QuestSimple2 step, bool isFirst)
    {
        userQuestDic[held.QUEST_IDX] = held;
        if (held.IS_LIST_SHOWABLE)
            SortShown(held);
        if (held.QUEST_TYPE == "REPEAT" && held.QUEST_STATUS != "REWARD_DONE")
            repeat_list!.Add(held);
        if (held.QUEST_STATUS != "OPEN")
            return;
        if (held is { QUEST_TYPE: "SUB", QUEST: { } current })
            open_sub_list!.Add(current);
        if (step.PROCESS_TYPE == "STAGE" && MainDataProvider.getStageProvider()?.getInfo(step.PROCESS_TARGET_IDX) is { } stage
            && userQuestStageDic.GetValueOrDefault(stage.STAGE_IDX) is null or "SUB" or "REPEAT")
            userQuestStageDic[stage.STAGE_IDX] = held.QUEST_TYPE ?? "";
        if (step.PROCESS_TYPE == "NPC")
            VLUtil.AddDicList(dialog_npc_dic, step.PROCESS_TARGET_IDX, held);
        if (isFirst && held.QUEST?.COMPLETE_TYPE == "SUMMARY")
            loadQuestCondition(held);
    }

    void SortShown(rk.UserQuest held)
    {
        open_quest_list!.Add(held);
        switch (held.QUEST_TYPE)
        {
            case "MAIN":
                if (max_main_quest == null || held.QUEST?.QUEST_SEQ >= 1)
                    max_main_quest = held;
                selected_quest_info = held.QUEST;
                break;
            case "HERO" when max_hero_quest == null || held.QUEST?.QUEST_SEQ >= 1:
                max_hero_quest = held;
                break;
            case "SUB" or "DAILY" or "REPEAT":
                sub_quest_list!.Add(held);
                break;
            case "STAGE":
                stage_quest_list!.Add(held);
                break;
        }
    }

    // Raises `onStageQuestDone` if no quest is left to do in the current stage.
    void CheckStageQuest()
    {
        if (MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE is not { IS_QUEST_STAGE: true } here)
            return;
        var isOpen = stage_quest_list!.Any(held => held.QUEST is { } step
            && MainDataProvider.getStageProvider()?.getInfo(step.LOC_TARGET_IDX) is { } stage
            && (stage.STAGE_IDX == here.STAGE_IDX || stage.BASE_STAGE_IDX == here.BASE_STAGE_IDX));
        if (!isOpen)
            onStageQuestDone.Raise();
    }

    /// <summary>Loads another hero's quests for the hero screen. Errors are only logged.</summary>
    public void loadOtherHeroQuest(int hero_idx, Action? cb)
        => quest.get_user_quest_by_hero_idx(Server, hero_idx, (reply, error) =>
        {
            if (error != null)
            {
                Log.Info($"Quests of hero {hero_idx}: {error.ErrorMsg}");
                return;
            }
            otherHeroQuestList = [.. reply.list ?? []];
            otherHeroQuestDic = [];
            AddRewarded(otherHeroQuestList, otherHeroQuestDic, reply.reward_done_list, withRepeat: true);
            other_open_quest_list = otherHeroQuestList.FindAll(held => held.IS_LIST_SHOWABLE);
            foreach (var held in otherHeroQuestList)
                otherHeroQuestDic[held.QUEST_IDX] = held;
            cb?.Invoke();
        });

    public List<rk.UserQuest>? getAllQuestList() => userQuestList;
    public List<rk.UserQuest>? getOtherAllQuestList() => otherHeroQuestList;

    // --- The current selection on the quest screens

    public rk.Quest SELECTED_QUEST { get => QuestProvider.GetEmptyIfNull(selected_quest_info); set => selected_quest_info = value; }

    /// <summary>The quest that the hero is currently following in the field.</summary>
    public rk.UserQuest? SELECTED_USER_QUEST { get; set; }
    public int SELECTED_CHAPTER { get; set; }

    public void setSelectedQuest(rk.Quest? q)
    {
        selected_quest_info = q;
        onQuestSelected.Raise();
    }

    /// <summary>Selects the first open quest of this type, or the first of any status if none is open.</summary>
    public void setQuestSelectedByType(string type)
    {
        var held = (userQuestList ?? []).FindAll(held => string.Equals(held.QUEST_TYPE, type, StringComparison.OrdinalIgnoreCase));
        if (held.Count > 0)
            setSelectedQuest((held.Find(quest => quest.QUEST_STATUS == "OPEN") ?? held[0]).QUEST);
    }

    public void setSelectedChapter(rk.Quest? q) => SELECTED_CHAPTER = QuestProvider.IsNullOrEmpty(q) ? 0 : q!.CHAPTER_IDX;
    public void setDetailQuest(rk.Quest? q) => detail_quest = q;
    public rk.Quest? getDetailQuest() => detail_quest;

    public void Invoke2(Action function, float delay) => VLUtil.Invoke2(MainDataManager.instance!, function, delay, "");
}
