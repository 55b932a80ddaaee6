using System.Numerics;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>The battle between two realms. Each player belongs to one of them but, while in a party, fights for the
/// realm of the party's founder.</summary>
static class Realms
{
    const string Kind = "RVR";
    const uint First = 1001;

    /// <summary>Returns the player's camp in a stage: his realm in the battle between the realms, otherwise
    /// 1.</summary>
    public static uint CampIn(Player player, Stage stage)
        => stage.STAGE_TYPE == Kind ? RealmOf(player.Party()?.Founder ?? player.UserSeq) : 1;

    // Assigns a player to one of the two realms by the number of set bits in his id. This splits the players about
    // evenly, even if all ids are odd.
    static uint RealmOf(long userSeq) => First + (uint)(BitOperations.PopCount((ulong)userSeq) % 2);

    // Lets players of the required level enter the stage in which the two realms fight.
    [Answers]
    static void LetIn(Player player, EntryWanted request)
    {
        if (request.Stage.STAGE_TYPE != Kind)
            return;
        request.Camp = CampIn(player, request.Stage);
        request.IsGranted = IsOpen(player, request.Stage);
    }

    /// <summary>Whether the two realms fight in the stage, and the player may join them.</summary>
    public static bool IsOpen(Player player, Stage stage) => stage.STAGE_TYPE == Kind
        && player.HasOpened("MAIN_CONFLICT", 0) && player.MainHero is { } hero && MayFight(player, hero, stage);

    /// <summary>Whether the hero has the level that a stage requires if the two realms fight in it.</summary>
    public static bool MayFight(Player player, Hero hero, Stage stage) => stage.STAGE_TYPE != Kind
        || hero.Level >= Math.Max(player.Tx.Tables.Number("RVR_ENTER_LEVEL"), stage.RECOMMENDED_LEVEL);

    // When a player joins a party of the other realm, lets him enter the stage again on its side.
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
