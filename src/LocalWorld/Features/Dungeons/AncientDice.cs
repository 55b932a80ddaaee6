namespace Larkfield.LocalWorld;

/// <summary>The dice rolls at the end of an ancient dungeon. After a victory, all party members roll for the same
/// prizes.</summary>
[Saved("ancient_dice", UntilRestart = true)]
sealed class AncientDice : PlayerState
{
    /// <summary>The match whose dice rolls are stored here.</summary>
    public long MatchSeq { get; set; }

    /// <summary>The dice rolls of this match as JSON, in the form that the client's result popup reads. Empty if there
    /// are none.</summary>
    public string Rolls { get; set; } = "";

    [OnDeed]
    static void Share(Player player, StageSettled settled)
    {
        if (!settled.IsWon || settled.Stage.STAGE_TYPE != "ANCIENT" || player.Match() is not { } match)
            return;
        var (tx, own) = (player.Tx, player.Get<AncientDice>());
        if (own.MatchSeq != match.Seq)
        {
            var party = match.Players.ToList();
            var rolls = DiceRolls.OpenAtStageEnd(tx, party, DiceRolls.PrizesOf(tx, settled.Stage.STAGE_IDX));
            foreach (var member in party.Select(member => tx.GetPlayer(member).Get<AncientDice>()))
                (member.MatchSeq, member.Rolls) = (match.Seq, rolls);
        }
        settled.TellsItself = true;
        player.TellResult("STAGE_DICE_RESULT", settled.Result.Number, settled.Result.Ending,
            StageStatistics.Text(tx, settled.Result), own.Rolls);
    }
}
