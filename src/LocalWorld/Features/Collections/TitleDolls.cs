using RC;

namespace Larkfield.LocalWorld;

/// <summary>Makes dolls wear the titles that they have earned.</summary>
[DollRules]
static class TitleDolls
{
    static readonly DollRule[] Rules =
    [
        DollRule.On("ACHIEVEMENT_DONE", seconds: 20, (doll, push) => doll.Call<quest.receive_achievement_reward_res>(push.IntValue)),
        DollRule.On("ACHV_TITLE_REWARD", seconds: 5, (doll, push) => doll.Call<unit.set_unit_title_res>(push.IntValue)),
    ];
}
