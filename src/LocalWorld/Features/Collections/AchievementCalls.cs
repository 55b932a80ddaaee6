using RC;

namespace Larkfield.LocalWorld;

static class AchievementCalls
{
    static AchievementLog LogOf(Call call) => call.Player.Get<AchievementLog>();

    [Handler]
    static quest.get_user_achievement_res List(Call call) => new() { _0 = LogOf(call).Records(since: 0) };

    [Handler]
    static quest.get_update_user_achievement_res ListChanged(Call call, long last) => new() { _0 = LogOf(call).Records(last) };

    [Handler]
    static quest.get_user_reset_update_achievement_res Renew(Call call) => new() { _0 = LogOf(call).HasBegunAnew() };

    // The server always sends progress notifications, even if the client switches them off. They are few, because each
    // transaction sends only the final value of a goal.
    [Handler]
    static quest.set_achieve_push_status_res SwitchPushes(Call call, bool isOn) => new() { _0 = true };

    [Handler]
    static quest.receive_achievement_reward_res TakeReward(Call call, int achievementIdx)
    {
        if (GuildGoals.TakeReward(call.Player, achievementIdx) is { } shared)
            return shared;
        var log = LogOf(call);
        var goal = log.TakeReward(achievementIdx);
        return new()
        {
            _0 = true, _1 = goal.Status, _2 = goal.Order, _3 = HeroCalls.Power(call.Player, call.Player.MainHero),
            _4 = goal.Value, _5 = log.CountInCategory(achievementIdx),
        };
    }
}
