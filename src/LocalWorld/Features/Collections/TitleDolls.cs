using RC;

namespace Larkfield.LocalWorld;

/// <summary>The townsfolk are proud of what they have done, and wear it over their heads.</summary>
[DollRules]
static class TitleDolls
{
    static readonly DollRule[] Rules =
    [
        DollRule.On("ACHIEVEMENT_DONE", seconds: 20, (doll, push) => doll.Call<quest.receive_achievement_reward_res>(push.IntValue)),
        DollRule.On("ACHV_TITLE_REWARD", seconds: 5, (doll, push) => doll.Call<unit.set_unit_title_res>(push.IntValue)),
    ];
}
