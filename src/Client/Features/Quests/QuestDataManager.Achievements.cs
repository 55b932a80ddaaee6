using RC;

namespace Larkfield;

// Achievements share this manager with quests: their loads run after the quests' at the login.
public partial class QuestDataManager
{
    public event EventManager.VoidDelegate? onAchievementDone, onAchievementListUpdate, onAchievementSelected,
        onGuildAchvRedIconUpdate, onResetMissionUpdate;

    public List<rk.UserAchievement> Achievements { get; private set; } = [];
    public List<rk.UserAchievement> GuildAchievements { get; private set; } = [];

    public void loadUserAchievement(Action? cb, bool is_force)
        => quest.get_user_achievement(Server, OnReply<quest.get_user_achievement_res>(reply =>
    {
        Achievements = [.. reply.list ?? []];
        onAchievementListUpdate.Raise();
        cb?.Invoke();
    }));

    public void loadGuildUserAchievement(Action? cb)
        => quest.get_guild_achievement(Server, OnReply<quest.get_guild_achievement_res>(reply =>
    {
        GuildAchievements = [.. reply.list ?? []];
        cb?.Invoke();
    }));
}
