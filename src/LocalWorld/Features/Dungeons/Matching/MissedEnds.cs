namespace Larkfield.LocalWorld;

/// <summary>Sends a mail to players who lost their connection during a match and didn't return before its end. Otherwise
/// they would never learn how the match was counted.</summary>
static class MissedEnds
{
    [OnDeed]
    static void TellLeaver(Player player, MatchLeft deed)
    {
        if (player.IsOnline || player.Tx.Find<Doll>(player.UserSeq) != null)
            return;
        var (paid, stageIdx) = (player.Get<PaidEntry>(), deed.Match.Plan.StageIdx);
        if (deed.Match.Plan.Type == "PVP")
        {
            paid.TryCntIdx = 0;
            Write(player, stageIdx, "끝나기 전에 자리를 비우셔서 진 싸움으로 적혔어요.");
            return;
        }
        var isGivenBack = paid.Settle(mayForgive: false);
        TellInterrupted(player, stageIdx, isGivenBack);
    }

    /// <summary>Writes to a player who can't continue in a stage whether he has his entry back. `isGivenBack` is null if
    /// it was free.</summary>
    internal static void TellInterrupted(Player player, int stageIdx, bool? isGivenBack)
        => Write(player, stageIdx, isGivenBack switch
        {
            true => "중간에 끊겨서 입장 횟수를 돌려 드렸어요.",
            false => "중간에 끊겼지만 입장 횟수는 그대로 세었어요.",
            null => "끝나기 전에 자리를 비우셨어요.",
        });

    // The match ended while the player's client was gone, but before the hero was taken out of the match.
    [OnDeed]
    static void TellResult(Player player, SignedIn deed)
    {
        var report = player.Get<StageReport>();
        if (report.Number == 0 || report.IsRead)
            return;
        report.IsRead = true;
        var outcome = report.Result switch { 1 => "승리로", 0 => "무승부로", _ => "패배로" };
        Write(player, report.StageIdx, $"자리를 비우신 사이에 {outcome} 끝났어요.");
    }

    static void Write(Player player, int stageIdx, string text) => player.Mailbox().Send(new()
    {
        From = "집배 종달새",
        Text = $"{player.Tx.World.Places.Find(stageIdx)?.STAGE_NAME}: {text}",
    });
}
