using rk;

namespace Larkfield.LocalWorld;

/// <summary>Asked when a client wants to enter a stage. Features such as quests and challenges let players into stages
/// that aren't on the world map: they charge the price and set `IsGranted`. `QuestIdx` comes from the client and must be
/// checked.</summary>
public sealed record EntryWanted(Stage Stage, int QuestIdx) : Question
{
    public bool IsGranted { get; set; }

    /// <summary>The id of the field to enter, if it is a certain one, such as a siege that two guilds share. With 0,
    /// the player enters a public channel of the stage or, if it has none, a field of his own.</summary>
    public uint Server { get; set; }

    /// <summary>The player's camp in the field.</summary>
    public uint Camp { get; set; } = 1;
}

/// <summary>Asks all features whether the player meets a display condition. The one that knows the answer sets
/// `IsMet`.</summary>
public sealed record ConditionAsked(DisplayCondition Condition) : Question
{
    public bool IsMet { get; set; }
}

/// <summary>Determines which stages a client may request to enter. `Player.Admit` doesn't check this, because the
/// server also uses it to move players.</summary>
static class Gates
{
    /// <summary>Whether a stage is unlocked for the player: it has no "MAP" condition, or the player meets
    /// it.</summary>
    public static bool IsOpen(Player player, int stageIdx) => player.HasOpened("MAP", stageIdx);

    /// <summary>Whether the player can travel to a stage: it is unlocked on the world map, or the player is already in
    /// it.</summary>
    public static bool MayTravelTo(Player player, int stageIdx)
        => IsIn(player, stageIdx) || IsOnMap(player.Tx.Tables, stageIdx) && IsOpen(player, stageIdx);

    /// <summary>Whether the player can follow a companion into a stage: he can travel there, or the battle between the
    /// realms is open to him.</summary>
    public static bool MayFollowTo(Player player, int stageIdx) => MayTravelTo(player, stageIdx)
        || player.Tx.World.Places.Find(stageIdx) is { } stage && Realms.IsOpen(player, stage);

    internal static bool IsOnMap(Tables tables, int stageIdx)
        => tables.All<Area>().Any(row => (row.STAGE_IDX ?? "").Split(',').Contains($"{stageIdx}"));

    // Whether the player is in a stage. `Player.Stage` may still name a dungeon whose field has been closed.
    static bool IsIn(Player player, int stageIdx) => player.Stage == stageIdx
        && (player.Tx.World.Places.Find(stageIdx)?.FIELD_TYPE != "ID" || player.Tx.World.Battles.ServerOf(player.UserSeq) != 0);

    /// <summary>Checks whether the player can enter a stage. The answer is `IsGranted` of the result.</summary>
    public static EntryWanted Ask(Player player, Stage stage, int questIdx)
    {
        var request = player.Ask(new EntryWanted(stage, questIdx));
        request.IsGranted |= !HasOwnDoor(stage) && MayTravelTo(player, stage.STAGE_IDX);
        return request;
    }

    /// <summary>Throws an error if another hero or a boss has hit the player's hero recently. Portals are blocked in
    /// that case too.</summary>
    public static void MustMayLeave(Player player)
    {
        if (player.Tx.World.Battles.IsHeld(player.UserSeq))
            throw new CallError(ERR_CODE_COMMON_IN_BATTLE);
    }

    /// <summary>Throws an error if the hero is in a stage where two realms fight (RVR), and another hero or a boss has
    /// hit him recently. Everywhere else, a player can abandon a fight and go home.</summary>
    public static void MustMayGoHome(Player player)
    {
        if (player.Tx.World.Places.Find(player.Stage)?.STAGE_TYPE == "RVR")
            MustMayLeave(player);
    }

    /// <summary>Whether the stage can't be entered by travelling there, but only through a feature, such as the dungeon
    /// screen.</summary>
    internal static bool HasOwnDoor(Stage stage)
        => stage.FIELD_TYPE == "ID" && stage.STAGE_TYPE is not ("GUILD_TOWN" or "TUTO" or "TUTO_BOSS" or "ESCORT");
}
