using RC;

namespace Larkfield;

/// The player's quests and achievements.
public partial class QuestDataManager : DataManager
{
    public event EventManager.VoidDelegate? onQuestListUpdate, onAchievementListUpdate, onAchievementDone;

    public List<rk.UserQuest> UserQuests { get; private set; } = [];
    public List<rk.UserAchievement> Achievements { get; private set; } = [];
    public List<rk.UserAchievement> GuildAchievements { get; private set; } = [];

    public override int getDataCount() => UserQuests.Count;
    public override Type getDataType() => typeof(rk.UserQuest);

    public override void InitUser()
        => loadUserQuest(() => LoadAchievements(() => LoadGuildAchievements(base.InitUser)), is_first_request: true, update_npc: true);

    public void loadUserQuest(Action? cb, bool is_first_request, bool update_npc)
        => quest.get_user_quest(Server, is_first_request, OnReply<quest.get_user_quest_res>(reply =>
        {
            UserQuests = [.. reply.list ?? []];
            onQuestListUpdate.Raise();
            cb?.Invoke();
        }));

    void LoadAchievements(Action then) => quest.get_user_achievement(Server, OnReply<quest.get_user_achievement_res>(reply =>
    {
        Achievements = [.. reply.list ?? []];
        onAchievementListUpdate.Raise();
        then();
    }));

    void LoadGuildAchievements(Action then) => quest.get_guild_achievement(Server, OnReply<quest.get_guild_achievement_res>(reply =>
    {
        GuildAchievements = [.. reply.list ?? []];
        then();
    }));
}
