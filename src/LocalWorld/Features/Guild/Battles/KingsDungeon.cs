using Larkfield.LocalWorld.Battle;

namespace Larkfield.LocalWorld;

/// <summary>The dungeons below the castles. They are open for a part of each hour to the guild that owns the castle.
/// All members share one instance until it closes.</summary>
[Saved("kings_dungeons", UntilRestart = true)]
sealed class KingsDungeon : WorldState
{
    const string Kind = "CLASH_ROYAL";

    // How many seconds players may stay after the dungeon has closed. Then the server removes them. The client normally
    // leaves by itself.
    const int TimeToLeave = 30;

    /// <summary>When the current opening hours of the dungeons began, in Unix seconds.</summary>
    public long Window { get; set; }

    /// <summary>The ids of the open dungeon instances, by their STAGE_IDX.</summary>
    public Dictionary<int, uint> Servers { get; private set; } = [];

    /// <summary>When the dungeons below the castles closed and asked their players to leave, in Unix seconds. 0 once
    /// the remaining players have been removed.</summary>
    public long ClosedAt { get; set; }

    // Admits members of the guild that owns a castle to the dungeon below it.
    [Answers]
    static void Lead(Player player, EntryWanted request)
    {
        if (request.Stage.STAGE_TYPE != Kind)
            return;
        var tx = player.Tx;
        if (Castle.Of(player.Guild()) is not { } castle)
            throw new CallError(ERR_CODE_GUILD_NO_CASTLE);
        if (!tx.IsOpen(Kind))
            throw new CallError(ERR_CODE_GUILD_CLASH_ROYAL_NOT_TIME);
        if (StageIdOf(tx, castle.CastleIdx) != request.Stage.STAGE_ID)
            return;
        var (dungeons, window) = (tx.Get<KingsDungeon>(), tx.LastWindow(Kind)!.Value.Start);
        if (dungeons.Window != window)
            (dungeons.Window, dungeons.Servers) = (window, []);
        var key = request.Stage.STAGE_IDX;
        if (!dungeons.Servers.TryGetValue(key, out var server))
            dungeons.Servers[key] = server = tx.World.Battles.NewPrivateId();
        (request.IsGranted, request.Server) = (true, server);
    }

    /// <summary>Returns the stage and server id of the open dungeon instance that the player's guild has entered, or
    /// null.</summary>
    internal static (int StageIdx, uint Server)? OpenFor(Player player)
    {
        var (tx, dungeons) = (player.Tx, player.Tx.Get<KingsDungeon>());
        if (!tx.IsOpen(Kind) || tx.LastWindow(Kind)?.Start != dungeons.Window || Castle.Of(player.Guild()) is not { } castle)
            return null;
        var id = StageIdOf(tx, castle.CastleIdx);
        var stage = tx.Tables.Where((rk.Stage row) => row.STAGE_TYPE, Kind).First(row => row.STAGE_ID == id).STAGE_IDX;
        return dungeons.Servers.TryGetValue(stage, out var server) ? (stage, server) : null;
    }

    // When a player enters the dungeon, tells the battle server when it closes and how long ago the king was killed.
    [OnDeed]
    static void SetClock(Player player, Admitted deed)
    {
        var tx = player.Tx;
        if (CastleAbove(player, deed.StageIdx) is not { } castle || tx.LastWindow(Kind) is not { } window)
            return;
        var server = tx.Get<KingsDungeon>().Servers.GetValueOrDefault(deed.StageIdx);
        var battles = tx.World.Battles;
        castle.KingFelledAt = Math.Min(castle.KingFelledAt, tx.Now);   // the computer's clock may have been ahead then
        var ago = (tx.Now - castle.KingFelledAt) * 1000;
        tx.AfterCommit(() => battles.OrderField(server,
            field => (field.Rules as OpenRules)?.SetClock(battles.MillisecondsUntil(window.End), ago)));
    }

    // The field can't remember the king's death, because it ends when everybody has left it or the server stops.
    [OnDeed]
    static void NoteKill(Player player, Killed deed)
    {
        if (CastleAbove(player, deed.StageIdx) is { } castle && player.Tx.Tables.Find<rk.Monster>(deed.MobIdx)?.MOB_TYPE == "BOSS")
            castle.KingFelledAt = player.Tx.Now;
    }

    // Returns the castle above a king's dungeon, or null for other stages. The player's guild doesn't tell it, because he can
    // leave the guild inside.
    static Castle? CastleAbove(Player player, int stageIdx) => player.Tx.World.Places.Find(stageIdx) is { STAGE_TYPE: Kind } stage
        ? Castle.All(player.Tx).Find(castle => StageIdOf(player.Tx, castle.CastleIdx) == stage.STAGE_ID) : null;

    static void CloseNow(Transaction tx, uint server)
    {
        var battles = tx.World.Battles;
        tx.AfterCommit(() => battles.OrderField(server, field =>
        {
            if (field.Rules is OpenRules rules)
                rules.ClosesAt = field.Now;
        }));
    }

    static string StageIdOf(Transaction tx, int castleIdx)
        => tx.Tables.Find<rk.GuildCastle>(castleIdx)?.REGION == 2 ? "KINGS_DUNGEON_2" : "KINGS_DUNGEON";

    /// <summary>Removes the players when the dungeon's time window has ended. Asks them to leave at first, and later
    /// sends them to the town.</summary>
    internal static void Close(Transaction tx)
    {
        var dungeons = tx.Get<KingsDungeon>();
        if (tx.IsOpen(Kind) || dungeons is { Servers.Count: 0, ClosedAt: 0 })
            return;
        var guests = tx.Tables.Where((rk.Stage row) => row.STAGE_TYPE, Kind).SelectMany(stage => tx.All<Player>()
            .Where(player => player.IsOnline && player.Stage == stage.STAGE_IDX).ToList()).ToList();
        if (dungeons.Servers.Count > 0)
        {
            foreach (var server in dungeons.Servers.Values)
                CloseNow(tx, server);
            dungeons.Servers.Clear();
            dungeons.ClosedAt = tx.Now;
            guests.ForEach(guest => guest.Push(new("CLASH_ROYAL_RESULT")));
        }
        else if (tx.Now >= dungeons.ClosedAt + TimeToLeave)
        {
            dungeons.ClosedAt = 0;
            guests.ForEach(BattleOrders.SendToTown);
        }
    }
}
