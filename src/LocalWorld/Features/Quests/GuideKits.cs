using RC;

namespace Larkfield.LocalWorld;

/// <summary>Handles the call that rewards a player for reading a page of the guide.</summary>
static class GuideKits
{
    [Handler]
    static user.get_guide_kit_reward_res Take(Call call, string guideKey)
    {
        var kit = call.Tables.All<rk.GameGuide>().FirstOrDefault(kit => kit.GUIDE_KEY == guideKey)
            ?? throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        var player = call.Player;
        player.Entries(kit.TRY_CNT_IDX).Use();
        foreach (var reward in call.Tables.Where((rk.Reward row) => (row.SYSTEM_TYPE, row.SUB_SYSTEM_TYPE),
            ("GAME_GUIDE", $"{kit.GUIDE_IDX}")))
            player.Grant(Goods.From(reward, player.MainHero?.Level ?? 1), new("GAME_GUIDE", kit.GUIDE_IDX), WhenFull.Mail);
        return new() { _0 = true };
    }
}
