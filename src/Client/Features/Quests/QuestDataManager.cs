using RC;

namespace Larkfield;

/// The player's quests and achievements.
public partial class QuestDataManager : DataManager
{
    /// The marks of NPCs on maps and in lists.
    public const string SPRITE_NO_QUEST = "", SPRITE_QUEST_OPEN = "ui_lobby_icon_npc_02,AL_Common",
        SPRITE_QUEST_OPEN_BOARD = "Marker_Board_01,AL_Marker", SPRITE_QUEST_DONE = "ui_lobby_icon_npc_04,AL_Common";

    public event EventManager.VoidDelegate? onQuestListUpdate;

    public List<rk.UserQuest> UserQuests { get; private set; } = [];

    public override int getDataCount() => UserQuests.Count;
    public override Type getDataType() => typeof(rk.Quest);

    /// A quest that the player hasn't begun is closed at its first step. None for a quest that doesn't exist.
    public rk.UserQuest? getUserQuestInfo(int quest_idx)
        => UserQuests.Find(held => held.QUEST_IDX == quest_idx)
            ?? (MainDataProvider.getQuestProvider()?.GetQuestSimple(quest_idx) is { } row
                ? new() { QUEST_IDX = quest_idx, QUEST_TYPE = row.QUEST_TYPE, QUEST_ORDER = 1, QUEST_STATUS = "CLOSED" }
                : null);

    /// A new record for that very step: those behind the player are done, those ahead closed.
    public rk.UserQuest? getUserQuestInfoByCondition(int quest_idx, int quest_order)
    {
        if (getUserQuestInfo(quest_idx) is not { } now)
            return null;
        var status = !UserQuests.Contains(now) ? "CLOSED"
            : now.QUEST_STATUS == "REWARD_DONE" || quest_order < now.QUEST_ORDER ? "REWARD_DONE"
            : quest_order > now.QUEST_ORDER ? "CLOSED"
            : now.QUEST_STATUS;
        return new()
        {
            QUEST_IDX = quest_idx, QUEST_TYPE = now.QUEST_TYPE, QUEST_ORDER = quest_order, QUEST_STATUS = status,
            S_AT = now.S_AT, BEF_RS_AT = now.BEF_RS_AT
        };
    }

    public override void InitUser()
        => loadUserQuest(() => loadUserAchievement(() => loadGuildUserAchievement(base.InitUser), false), is_first_request: true,
            update_npc: true);

    public void loadUserQuest(Action? cb, bool is_first_request, bool update_npc)
        => quest.get_user_quest(Server, is_first_request, OnReply<quest.get_user_quest_res>(reply =>
        {
            UserQuests = [.. reply.list ?? []];
            onQuestListUpdate.Raise();
            if (update_npc)
                NPCFactory.UpdateNpc();
            cb?.Invoke();
        }));
}
