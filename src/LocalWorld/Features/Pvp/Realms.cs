using System.Numerics;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>The wood for which two realms fight. Each player belongs to one of them for good, and in a party goes with
/// its founder.</summary>
static class Realms
{
    const string Kind = "RVR";
    const uint First = 1001;

    /// <summary>Returns the camp of a player in a stage: that of the realm in the wood, and one camp for all
    /// elsewhere.</summary>
    public static uint CampIn(Player player, Stage stage)
        => stage.STAGE_TYPE == Kind ? RealmOf(player.Party()?.Founder ?? player.UserSeq) : 1;

    // Returns a player's realm. It depends on how many bits of the number are set, which puts about half of the players
    // on each side even if all numbers are odd.
    static uint RealmOf(long userSeq) => First + (uint)(BitOperations.PopCount((ulong)userSeq) % 2);

    // Admits players to the wood: its entrance is a screen, not the map.
    [OnDeed]
    static void LetIn(Player player, EntryWanted request)
    {
        if (request.Stage.STAGE_TYPE != Kind)
            return;
        request.Camp = CampIn(player, request.Stage);
        request.IsGranted = player.HasOpened("MAIN_CONFLICT", 0)
            && player.MainHero?.Level >= Math.Max(player.Tx.Tables.Number("RVR_ENTER_LEVEL"), request.Stage.RECOMMENDED_LEVEL);
    }

    // Brings a player in anew, on the other side, who joins a party of the other realm inside the wood. A fight
    // bars that way, too.
    [OnDeed]
    static void ChangeSides(Player player, JoinedParty deed)
    {
        if (player.Party() is not { } party || party.Members[^1] != player.UserSeq
            || RealmOf(party.Founder) == RealmOf(player.UserSeq) || player.Tx.World.Battles.ServerOf(player.UserSeq) == 0
            || player.Tx.World.Places.Find(player.Stage)?.STAGE_TYPE != Kind)
            return;
        Gates.MustMayLeave(player);
        player.PushZone(player.Admit(player.Stage, player.Channel));
    }
}
