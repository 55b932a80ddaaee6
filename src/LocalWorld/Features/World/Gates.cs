using rk;

namespace Larkfield.LocalWorld;

/// <summary>A client asks to enter a stage that is not on the world map. A feature that leads the player there, as an
/// open quest or a challenge does, listens with [OnDeed], takes its price and sets `IsGranted`. `QuestIdx` is what the
/// client claims.</summary>
public sealed record EntryWanted(Stage Stage, int QuestIdx) : Deed
{
    public bool IsGranted { get; set; }

    /// <summary>The field that the player shares with others, and its camp there. With 0 it gets a field of its own.</summary>
    public uint Server { get; set; }
    public uint Camp { get; set; } = 1;
}

/// <summary>Asks whether the player meets a display condition that is no hero level. The feature that knows sets
/// `IsMet`.</summary>
public sealed record ConditionAsked(DisplayCondition Condition) : Deed
{
    public bool IsMet { get; set; }
}

/// <summary>Which stages a client may ask for. `Admit` itself checks only for room, because the server also moves
/// players.</summary>
static class Gates
{
    /// <summary>The stage has no "MAP" condition, or the player meets it.</summary>
    public static bool IsOpen(Player player, int stageIdx) => player.HasOpened("MAP", stageIdx);

    /// <summary>An open stage of the world map, or the one that the player is in now.</summary>
    public static bool MayTravelTo(Player player, int stageIdx)
        => IsIn(player, stageIdx) || IsOnMap(player.Tx.Tables, stageIdx) && IsOpen(player, stageIdx);

    internal static bool IsOnMap(Tables tables, int stageIdx)
        => tables.All<Area>().Any(row => (row.STAGE_IDX ?? "").Split(',').Contains($"{stageIdx}"));

    // `Player.Stage` outlasts a session, but a place in an instance does not.
    static bool IsIn(Player player, int stageIdx) => player.Stage == stageIdx
        && (player.Tx.World.Places.Find(stageIdx)?.FIELD_TYPE != "ID" || player.Tx.World.Battles.ServerOf(player.UserSeq) != 0);

    /// <summary>The way into a stage, if the player may take it.</summary>
    public static EntryWanted Ask(Player player, Stage stage, int questIdx)
    {
        var request = new EntryWanted(stage, questIdx);
        player.Did(request);
        request.IsGranted |= !HasOwnDoor(stage) && MayTravelTo(player, stage.STAGE_IDX);
        return request;
    }

    /// <summary>Refuses to let a hero go whom another hero or a boss has just hit: portals are barred, too.</summary>
    public static void MustMayLeave(Player player)
    {
        if (player.Tx.World.Battles.IsHeld(player.UserSeq))
            throw new CallError(ERR_CODE_COMMON_IN_BATTLE);
    }

    /// <summary>The same for the ways home, which are barred only in the wood of two realms. A match may be given up.</summary>
    public static void MustMayGoHome(Player player)
    {
        if (player.Tx.World.Places.Find(player.Stage)?.STAGE_TYPE == "RVR")
            MustMayLeave(player);
    }

    /// <summary>A fight that is won or lost. Whoever stands there after its end and asks for it again wants another, which
    /// costs an entry and needs opponents.</summary>
    internal static bool HasOwnDoor(Stage stage)
        => stage.FIELD_TYPE == "ID" && stage.STAGE_TYPE is not ("GUILD_TOWN" or "TUTO" or "TUTO_BOSS" or "ESCORT");
}
