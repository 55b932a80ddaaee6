using rk;

namespace Larkfield.LocalWorld;

/// <summary>A client asks to enter a stage that is not on the world map. A feature that leads the player there, as an
/// open quest or a challenge does, listens with [OnDeed], takes its price and sets `IsGranted`. `QuestIdx` is only what
/// the client says.</summary>
public sealed record EntryWanted(Stage Stage, int QuestIdx) : Deed
{
    public bool IsGranted { get; set; }

    /// <summary>The field that the player shares with others, and its camp there. With 0 it gets a field of its
    /// own.</summary>
    public uint Server { get; set; }
    public uint Camp { get; set; } = 1;
}

/// <summary>Asks whether the player meets a display condition other than a hero level. The feature that knows sets
/// `IsMet`.</summary>
public sealed record ConditionAsked(DisplayCondition Condition) : Deed
{
    public bool IsMet { get; set; }
}

/// <summary>Tells which stages a client may ask for. `Admit` itself checks only for room, because the server also moves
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

    // Whether the player is in a stage. `Player.Stage` outlasts a session, but not the field of an instance.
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

    /// <summary>Refuses to let a hero go whom another hero or a boss has just hit: portals are barred, too.</summary>
    public static void MustMayLeave(Player player)
    {
        if (player.Tx.World.Battles.IsHeld(player.UserSeq))
            throw new CallError(ERR_CODE_COMMON_IN_BATTLE);
    }

    /// <summary>Refuses the way home to such a hero, but only in the wood of two realms: a match may be given
    /// up.</summary>
    public static void MustMayGoHome(Player player)
    {
        if (player.Tx.World.Places.Find(player.Stage)?.STAGE_TYPE == "RVR")
            MustMayLeave(player);
    }

    /// <summary>Whether a stage is a fight that is won or lost. A player who is there after its end and asks for it
    /// again wants another one, which costs an entry and needs opponents.</summary>
    internal static bool HasOwnDoor(Stage stage)
        => stage.FIELD_TYPE == "ID" && stage.STAGE_TYPE is not ("GUILD_TOWN" or "TUTO" or "TUTO_BOSS" or "ESCORT");
}
