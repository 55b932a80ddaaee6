namespace Larkfield.LocalWorld;

/// <summary>Sends a mail to players who lost their connection during a match and didn't return in time. Otherwise they
/// would never learn how the match was counted.</summary>
static class MissedEnds
{
    [OnDeed]
    static void Write(Player player, MatchLeft deed)
    {
        if (player.IsOnline || player.Tx.Find<Doll>(player.UserSeq) != null)
            return;
        var (plan, place) = (deed.Match.Plan, player.Tx.World.Places.Find(deed.Match.Plan.StageIdx)?.STAGE_NAME);
        player.Mailbox().Send(new()
        {
            From = "집배 종달새",
            Text = plan.Type == "PVP"
                ? $"{place}: 끝나기 전에 자리를 비우셔서 진 싸움으로 적혔어요."
                : $"{place}: 끝나기 전에 자리를 비우셨어요. 들어간 횟수는 그대로 세었어요.",
        });
    }
}
