using System.Numerics;

namespace Larkfield.LocalWorld;

/// The wood for which two realms fight. Each player belongs to one of them for good.
static class Realms
{
    const uint First = 1001;

    /// About half of the players are on each side: their numbers may all be odd, but they differ in how many bits are set.
    /// Elsewhere all people are of one camp.
    public static uint CampIn(Player player, rk.Stage stage)
        => stage.STAGE_TYPE == "RVR" ? First + (uint)(BitOperations.PopCount((ulong)player.UserSeq) % 2) : 1;

    /// The way there is a screen, not the map.
    [OnDeed]
    static void LetIn(Player player, EntryWanted request)
    {
        if (request.Stage.STAGE_TYPE != "RVR")
            return;
        request.Camp = CampIn(player, request.Stage);
        request.IsGranted = player.HasOpened("MAIN_CONFLICT", 0)
            && player.MainHero?.Level >= Math.Max(player.Tx.Tables.Number("RVR_ENTER_LEVEL"), request.Stage.RECOMMENDED_LEVEL);
    }
}
