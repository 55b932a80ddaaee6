using Larkfield.LocalWorld.Battle;

namespace Larkfield.LocalWorld;

/// <summary>The dungeon below a castle, which its lords may enter for a part of each hour. They share one field until
/// it closes.</summary>
[Saved("kings_dungeons", UntilRestart = true)]
sealed class KingsDungeon : WorldState
{
    const string Kind = "CLASH_ROYAL";

    // How long a client has to lead its player out by itself, in seconds.
    const int Courtesy = 30;

    /// <summary>The start of the time window for which `Servers` are open.</summary>
    public long Window { get; set; }

    /// <summary>The dungeon's fields, by world and stage.</summary>
    public Dictionary<string, uint> Servers { get; private set; } = [];

    /// <summary>When everybody was told to leave; 0 while nobody can be there.</summary>
    public long ClosedAt { get; set; }

    [OnDeed]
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
        var key = KeyOf(player, request.Stage.STAGE_IDX);
        if (!dungeons.Servers.TryGetValue(key, out var server))
            dungeons.Servers[key] = server = tx.World.Battles.NewPrivateId();
        (request.IsGranted, request.Server) = (true, server);
    }

    // Sets the field's clock when somebody gets a ticket for it.
    [OnDeed]
    static void SetClock(Player player, Admitted deed)
    {
        var tx = player.Tx;
        if (tx.World.Places.Find(deed.StageIdx)?.STAGE_TYPE != Kind || tx.LastWindow(Kind) is not { } window)
            return;
        CloseAt(tx, tx.Get<KingsDungeon>().Servers.GetValueOrDefault(KeyOf(player, deed.StageIdx)), window.End);
    }

    static void CloseAt(Transaction tx, uint server, long time)
    {
        var battles = tx.World.Battles;
        tx.AfterCommit(() => battles.OrderField(server, field =>
        {
            if (field.Rules is OpenRules rules)
                rules.ClosesAt = field.Now + battles.MillisecondsUntil(time);
        }));
    }

    static string KeyOf(Player player, int stageIdx) => $"{player.WorldId}:{stageIdx}";

    static string StageIdOf(Transaction tx, int castleIdx)
        => tx.Tables.Find<rk.GuildCastle>(castleIdx)?.REGION == 2 ? "KINGS_DUNGEON_2" : "KINGS_DUNGEON";

    /// <summary>Sends everybody out when the time is up.</summary>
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
                CloseAt(tx, server, tx.Now);
            dungeons.Servers.Clear();
            dungeons.ClosedAt = tx.Now;
            guests.ForEach(guest => guest.Push(new("CLASH_ROYAL_RESULT")));
        }
        else if (tx.Now >= dungeons.ClosedAt + Courtesy)
        {
            dungeons.ClosedAt = 0;
            guests.ForEach(BattleOrders.SendToTown);
        }
    }
}
