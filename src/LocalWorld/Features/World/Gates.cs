using rk;

namespace Larkfield.LocalWorld;

/// <summary>A client asks to enter a stage. A feature that leads players into stages off the world map, as quests and
/// challenges do, listens with [OnDeed], takes its price and sets `IsGranted`. `QuestIdx` is only what the client
/// says.</summary>
public sealed record EntryWanted(Stage Stage, int QuestIdx) : Deed
{
    public bool IsGranted { get; set; }

    /// <summary>The id of a field that the player shares with others. With 0 the player enters a channel or, in a stage
    /// without channels, a field of its own.</summary>
    public uint Server { get; set; }

    /// <summary>The player's camp in the field.</summary>
    public uint Camp { get; set; } = 1;
}

/// <summary>Asks whether the player meets a display condition other than a hero level. The feature that knows sets
/// `IsMet`.</summary>
public sealed record ConditionAsked(DisplayCondition Condition) : Deed
{
    public bool IsMet { get; set; }
}

/// <summary>Tells which stages a client may ask for. `Admit` itself doesn't ask, because the server also moves
/// players.</summary>
static class Gates
{
    /// <summary>Whether a stage has no "MAP" condition, or the player meets it.</summary>
    public static bool IsOpen(Player player, int stageIdx) => player.HasOpened("MAP", stageIdx);

    /// <summary>Whether a stage is open on the world map, or is the one that the player is in now.</summary>
    public static bool MayTravelTo(Player player, int stageIdx)
        => IsIn(player, stageIdx) || IsOnMap(player.Tx.Tables, stageIdx) && IsOpen(player, stageIdx);

    internal static bool IsOnMap(Tables tables, int stageIdx)
        => tables.All<Area>().Any(row => (row.STAGE_IDX ?? "").Split(',').Contains($"{stageIdx}"));

    // Whether the player is in a stage. `Player.Stage` outlasts a session, but the field of a stage without channels
    // doesn't.
    static bool IsIn(Player player, int stageIdx) => player.Stage == stageIdx
        && (player.Tx.World.Places.Find(stageIdx)?.FIELD_TYPE != "ID" || player.Tx.World.Battles.ServerOf(player.UserSeq) != 0);

    /// <summary>Asks the features whether the player may enter a stage. `IsGranted` of the result is the
    /// answer.</summary>
    public static EntryWanted Ask(Player player, Stage stage, int questIdx)
    {
        var request = new EntryWanted(stage, questIdx);
        player.Did(request);
        request.IsGranted |= !HasOwnDoor(stage) && MayTravelTo(player, stage.STAGE_IDX);
        return request;
    }

    /// <summary>Refuses the call when another hero or a boss has just hit the player's hero. Portals don't let it go
    /// then, either.</summary>
    public static void MustMayLeave(Player player)
    {
        if (player.Tx.World.Battles.IsHeld(player.UserSeq))
            throw new CallError(ERR_CODE_COMMON_IN_BATTLE);
    }

    /// <summary>Calls `MustMayLeave` in the wood where two realms fight. Elsewhere a player may give up a fight and go
    /// home.</summary>
    public static void MustMayGoHome(Player player)
    {
        if (player.Tx.World.Places.Find(player.Stage)?.STAGE_TYPE == "RVR")
            MustMayLeave(player);
    }

    /// <summary>Whether only a feature admits players to a stage, as to a dungeon, even those who are in it: a player
    /// who asks for it again after its end wants another fight, which costs an entry or needs opponents.</summary>
    internal static bool HasOwnDoor(Stage stage)
        => stage.FIELD_TYPE == "ID" && stage.STAGE_TYPE is not ("GUILD_TOWN" or "TUTO" or "TUTO_BOSS" or "ESCORT");
}
