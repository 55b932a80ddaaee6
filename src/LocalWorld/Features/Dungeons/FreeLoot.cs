using Larkfield.LocalWorld.Battle;

namespace Larkfield.LocalWorld;

/// <summary>The story's visits to a stage are free, as often as the player needs them. Who kills the program after a boss has
/// fallen, but before the victory is saved, can visit the stage again. The boss then drops nothing more until the stage is won, or
/// he could be looted without end.</summary>
[Saved("free_loot")]
sealed class FreeLoot : PlayerState
{
    /// <summary>The stages whose boss has already been looted, with the id of the field in which this happened.</summary>
    public Dictionary<int, uint> TakenIn { get; } = [];

    /// <summary>Whether the killed monster still has its loot. If it is a boss in a free visit, notes that the player takes
    /// it.</summary>
    internal static bool Take(Player player, Fact kill)
    {
        if (!PaidEntry.HasTreasure(player.Tx.Tables, kill.MobIdx, kill.StageIdx) || !player.IsSentTo(kill.StageIdx))
            return true;
        var takenIn = player.Get<FreeLoot>().TakenIn;
        return takenIn.TryAdd(kill.StageIdx, kill.Server) || takenIn[kill.StageIdx] == kill.Server;
    }

    [OnDeed]
    static void Forget(Player player, StageEnded ended)
    {
        if (ended.Result.IsWon)
            player.Get<FreeLoot>().TakenIn.Remove(ended.StageIdx);
    }
}
