namespace Larkfield.LocalWorld;

/// The wood for which two realms fight. Each player belongs to one of them for good.
static class Realms
{
    const uint First = 1001;
    const int Count = 2;

    /// Every other player is on the other side. Elsewhere all people are of one camp.
    public static uint CampIn(Player player, rk.Stage stage)
        => stage.STAGE_TYPE == "RVR" ? First + (uint)(player.UserSeq % Count) : 1;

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
