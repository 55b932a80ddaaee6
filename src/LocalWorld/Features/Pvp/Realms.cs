using System.Numerics;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>The wood in which two realms fight each other. Each player always belongs to the same realm, but in a party
/// fights for that of its founder.</summary>
static class Realms
{
    const string Kind = "RVR";
    const uint First = 1001;

    /// <summary>Returns the player's camp in a stage. In the wood each realm is one; elsewhere all players are in camp
    /// 1.</summary>
    public static uint CampIn(Player player, Stage stage)
        => stage.STAGE_TYPE == Kind ? RealmOf(player.Party()?.Founder ?? player.UserSeq) : 1;

    // Returns a player's realm. It depends on how many bits of the player's key are set, so about half of the players
    // are in each, even if all keys are odd.
    static uint RealmOf(long userSeq) => First + (uint)(BitOperations.PopCount((ulong)userSeq) % 2);

    // Admits players of the required level to the wood, which isn't on the map: they enter it from a screen.
    [OnDeed]
    static void LetIn(Player player, EntryWanted request)
    {
        if (request.Stage.STAGE_TYPE != Kind)
            return;
        request.Camp = CampIn(player, request.Stage);
        request.IsGranted = player.HasOpened("MAIN_CONFLICT", 0)
            && player.MainHero?.Level >= Math.Max(player.Tx.Tables.Number("RVR_ENTER_LEVEL"), request.Stage.RECOMMENDED_LEVEL);
    }

    // When a player in the wood joins a party of the other realm, sends the player into the wood again, on that realm's
    // side. Refuses the call during a fight, which also bars the portals.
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
