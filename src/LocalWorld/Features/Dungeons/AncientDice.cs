namespace Larkfield.LocalWorld;

/// <summary>What an ancient dungeon has kept goes by dice: at its end the whole party sees the same things and rolls
/// for each.</summary>
[Saved("ancient_dice", UntilRestart = true)]
sealed class AncientDice : PlayerState
{
    /// <summary>The rolls that were opened for the player's party, and in which match. Another member's end may have
    /// come first.</summary>
    public long MatchSeq { get; set; }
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
        player.TellResult("STAGE_DICE_RESULT", settled.Result.Number, settled.Stage.STAGE_TYPE,
            StageStatistics.Text(tx, settled.Result), own.Rolls);
    }
}
