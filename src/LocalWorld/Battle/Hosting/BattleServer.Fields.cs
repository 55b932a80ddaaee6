using System.Collections.Concurrent;
using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

// Tracks which player is in which field. The lock `stepping` protects all of this data except for the two concurrent
// dictionaries.
public sealed partial class BattleServer
{
    // Seconds until a private field without players is closed.
    const int EmptyFieldLasts = 60;

    sealed class Running(uint id, Field field)
    {
        public readonly uint Id = id;
        public readonly Field Field = field;
        public readonly List<Presence> Players = [], Companions = [];
        public int EmptySteps;

        /// <summary>The id of the next field, to which the winners of this one move. 0 until somebody has
        /// won.</summary>
        public uint Next;
    }

    // A player with a ticket. `In` is the field where the hero is now, or null. `Hero` keeps its value after the hero
    // has left the field.
    sealed class Presence(Ticket ticket)
    {
        public Ticket Ticket = ticket;
        public Ticket? UsedTicket;
        public Running? In;
        public HeroUnit? Hero;
        public BattleConnection? Connection;
        public readonly Queue<vq.IClientMessage> Commands = [];
        public CompanionBrain? Brain;
    }

    readonly Dictionary<uint, Running> fields = [];

    // The fields that nobody has entered yet, by their id. The function creates the field for its first player.
    readonly Dictionary<uint, Func<Field>> announced = [];

    // Private fields that were cancelled before anybody had entered them, and the step at which the proxy forgets them.
    readonly Queue<(uint Id, long Until)> cancelled = [];
    readonly Dictionary<long, Presence> players = [];
    readonly ConcurrentDictionary<long, Ticket> tickets = [];
    readonly ConcurrentDictionary<long, bool> dead = [];

    /// <summary>Returns the id of the field for which the player has a ticket, or 0 without one.</summary>
    public uint ServerOf(long userSeq) => tickets.GetValueOrDefault(userSeq)?.ServerId ?? 0;

    /// <summary>Whether the player's hero is dead. Stays true if the player disconnects.</summary>
    public bool IsDead(long userSeq) => dead.ContainsKey(userSeq);

    /// <summary>Whether the stage in the field with this id is already won or lost, even if its players haven't been
    /// told yet.</summary>
    internal bool IsDecided(uint serverId)
        => Inspect(() => fields.TryGetValue(serverId, out var running) && running.Field.Rules.IsDecided);

    /// <summary>Whether the field with this id exists, or will when the first player enters it.</summary>
    internal bool HasField(uint serverId) => Inspect(() => fields.ContainsKey(serverId) || announced.ContainsKey(serverId));

    /// <summary>Whether the field is a dungeon or match that isn't won or lost yet. Also true for one that its players
    /// haven't reached yet.</summary>
    internal bool IsUndecided(uint serverId) => serverId >= FirstPrivateId && Inspect(()
        => fields.TryGetValue(serverId, out var running) ? !running.Field.Rules.IsDecided : announced.ContainsKey(serverId));

    /// <summary>Whether another hero or a boss has hit the player's hero recently. The hero can't leave the field
    /// then.</summary>
    internal bool IsHeld(long userSeq) => Inspect(() => HeroOf(userSeq) is { IsHeld: true });

    internal bool MayDrink(long userSeq) => Inspect(() => HeroOf(userSeq) is not { MayDrink: false });

    /// <summary>Returns the player's hero, or null if it isn't in a field. Call it only inside `Inspect`, unless no
    /// other thread is running the fields.</summary>
    public HeroUnit? HeroOf(long userSeq) => players.GetValueOrDefault(userSeq) is { In: not null } player ? player.Hero : null;

    /// <summary>Returns how many rivals the player's hero has killed in the field, and how often he has died there, without
    /// the death from which he hasn't risen yet. Also works for a player who is away.</summary>
    internal (int Kills, int Deaths) RivalRecord(long userSeq, uint serverId) => Inspect(()
        => players.GetValueOrDefault(userSeq)?.Hero is { } hero && fields.GetValueOrDefault(serverId)?.Field == hero.Field
            ? (hero.RivalKills, hero.Hp > 0 ? hero.Deaths : hero.Deaths - 1) : default);

    /// <summary>Returns the player's current ticket, or null without one. Call it only inside `Inspect`.</summary>
    internal Ticket? TicketOf(long userSeq) => players.GetValueOrDefault(userSeq)?.Ticket;

    /// <summary>Calls `order` with the player's hero before the battle server's next simulation step. Does nothing if
    /// the hero isn't in a field then.</summary>
    public void Order(long userSeq, Action<HeroUnit> order) => inbox.Enqueue(() =>
    {
        if (players.GetValueOrDefault(userSeq) is { In: { } running, Hero: { } hero })
            Try(running, () => order(hero));
    });

    /// <summary>Calls `order` with a field before the battle server's next simulation step. Does nothing if the field
    /// doesn't exist then.</summary>
    public void OrderField(uint serverId, Action<Field> order) => inbox.Enqueue(() =>
    {
        if (FindField(serverId) is { } running)
            Try(running, () => order(running.Field));
    });

    // Returns the field with this id. Creates it if a player was sent there, but nobody has needed it yet. Returns null
    // for an unknown id.
    Running? FindField(uint serverId)
    {
        if (!fields.TryGetValue(serverId, out var running) && announced.Remove(serverId, out var make))
            fields[serverId] = running = new(serverId, make());
        return running;
    }

    /// <summary>Gives a player the ticket with which he can enter a field. It replaces his previous ticket. The player
    /// stays in the old field until the client connects to the new one.</summary>
    internal void Issue(Ticket ticket, BattleContent content, int? seed)
    {
        var userSeq = ticket.Sheet.UserSeq;
        tickets[userSeq] = ticket;
        dead.TryRemove(userSeq, out _);
        world.Proxy.Serve(ticket.ServerId, this);
        inbox.Enqueue(() =>
        {
            // After a build, the field gets the new tables only when it is empty: nobody would tell its players that it has ended.
            if (fields.TryGetValue(ticket.ServerId, out var outdated) && outdated.Field.Content != content
                && outdated.Players.Count == 0)
                End(outdated);
            // `End` may have removed the registration of this field's id, so add it again.
            world.Proxy.Serve(ticket.ServerId, this);
            if (fields.TryGetValue(ticket.ServerId, out var running))
                running.EmptySteps = 0;
            else
                announced[ticket.ServerId] = () => new(content, content.Stages[ticket.StageIdx], seed);
            if (players.TryAdd(userSeq, new(ticket)))
                return;
            var before = players[userSeq].Ticket;
            players[userSeq].Ticket = ticket;
            CancelIfUnneeded(before.ServerId);
        });
    }

    // Whether any player has a ticket for the field. Includes new tickets that are still queued in the inbox.
    bool IsAwaited(uint serverId) => tickets.Any(ticket => ticket.Value.ServerId == serverId);

    // Cancels the creation of a private field if no player has a ticket for it any more. Channels stay. The proxy serves the
    // field's id for a while longer: a client that was sent elsewhere at once may still connect to it, and would return to the
    // title if the proxy refused that.
    void CancelIfUnneeded(uint serverId)
    {
        if (serverId >= FirstPrivateId && !IsAwaited(serverId) && announced.Remove(serverId))
            cancelled.Enqueue((serverId, steps + EmptyFieldLasts * 1000 / Field.StepTime));
    }

    void ForgetCancelled()
    {
        while (cancelled.TryPeek(out var field) && field.Until <= steps)
        {
            cancelled.Dequeue();
            if (!IsAwaited(field.Id))
                world.Proxy.StopServing(field.Id);
        }
    }

    /// <summary>Updates the stats, gear and skills of a hero in the field, and in the `Ticket` with which the player
    /// may enter it. Does nothing if the player has switched to another hero.</summary>
    internal void ChangeSheet(HeroSheet sheet)
    {
        ChangeTicket(sheet.UserSeq, ticket => ticket.Sheet.HeroSeq == sheet.HeroSeq ? ticket with { Sheet = sheet } : ticket);
        Order(sheet.UserSeq, hero =>
        {
            if (hero.Sheet.HeroSeq == sheet.HeroSeq)
                hero.ChangeSheet(sheet);
        });
    }

    internal void Revive(long userSeq, bool atStart)
    {
        dead.TryRemove(userSeq, out _);
        inbox.Enqueue(() =>
        {
            if (players.GetValueOrDefault(userSeq) is { In: null } away)
                // The hero isn't in a field. Drop it, so that the player enters the next field with a new hero at full
                // health.
                away.Hero = null;
        });
        Order(userSeq, hero => hero.Revive(atStart));
    }

    /// <summary>Sets the Unix time in seconds at which the penalty for a free revival ends. 0 removes the
    /// penalty.</summary>
    internal void SetPenalty(long userSeq, long until)
    {
        ChangeTicket(userSeq, ticket => ticket with { PenaltyUntil = until });
        Order(userSeq, hero => hero.SetPenalty(MillisecondsUntil(until)));
    }

    /// <summary>Removes a player from the field, and cancels the ticket that allows the player to enter it.</summary>
    internal void Forget(long userSeq)
    {
        tickets.TryRemove(userSeq, out _);
        dead.TryRemove(userSeq, out _);
        inbox.Enqueue(() =>
        {
            // The hero may have died since the call above, which has put him into `dead` again.
            dead.TryRemove(userSeq, out _);
            if (!players.Remove(userSeq, out var player))
                return;
            Dismiss(player);
            CancelIfUnneeded(player.Ticket.ServerId);
            if (fields.TryGetValue(player.Ticket.ServerId, out var left))
                EndIfUnneeded(left);
        });
    }

    /// <summary>Removes the player from the field at once. The ticket stays valid, so the client can connect
    /// again.</summary>
    internal void Expel(long userSeq) => inbox.Enqueue(() =>
    {
        if (players.TryGetValue(userSeq, out var player))
            Dismiss(player);
    });

    /// <summary>Returns the id of the battle server to which the player is connected, and how many bytes this
    /// connection has received and sent. Null without a connection. Not thread-safe.</summary>
    internal (uint Server, long Received, long Sent)? TrafficOf(long userSeq)
        => players.GetValueOrDefault(userSeq)?.Connection is { } open
            ? (open.ServerId, open.BytesReceived, open.BytesSent) : null;

    /// <summary>Puts a player's hero into the connection's field, if the player has a ticket for that field.</summary>
    internal void Connect(BattleConnection connection) => inbox.Enqueue(() =>
    {
        if (!players.TryGetValue(connection.UserSeq, out var player) || player.Ticket.ServerId != connection.ServerId
            || FindField(connection.ServerId) is not { } running)
        {
            connection.Refuse("It has no ticket for this field.");
            return;
        }
        Dismiss(player);
        var arrival = ArrivalOf(player, running.Field);
        if (arrival.Health > 0)
            dead.TryRemove(connection.UserSeq, out _);
        else if (running.Field.Stage.Row.ON_DEAD != "REBIRTH_AUTO")
            dead[connection.UserSeq] = true;
        player.Connection = connection;
        player.In = running;
        player.UsedTicket = player.Ticket;
        running.Players.Add(player);
        Try(running, () => player.Hero = running.Field.Enter(player.Ticket.Sheet, arrival, new()));
    });

    internal void Command(BattleConnection connection, vq.IClientMessage command)
        => inbox.Enqueue(() => PresenceOf(connection)?.Commands.Enqueue(command));

    // Executes the player's waiting commands. Their number per step is limited, so that one player can't slow down the
    // server for all others.
    static void Obey(Presence player)
    {
        for (var left = BattleConnection.CommandsPerStep; left > 0 && player.Commands.TryDequeue(out var command); left--)
            player.Hero!.Obey(command);
    }

    /// <summary>Removes the player of a closed connection from the field. Does nothing if the player already has a
    /// newer connection.</summary>
    internal void Disconnect(BattleConnection connection) => inbox.Enqueue(() =>
    {
        if (PresenceOf(connection) is { } player)
            Dismiss(player);
    });

    Presence? PresenceOf(BattleConnection connection)
        => players.GetValueOrDefault(connection.UserSeq) is { } player && player.Connection == connection ? player : null;

    void ChangeTicket(long userSeq, Func<Ticket, Ticket> change) => inbox.Enqueue(() =>
    {
        if (!players.TryGetValue(userSeq, out var player))
            return;
        var wasUsed = ReferenceEquals(player.Ticket, player.UsedTicket);
        player.Ticket = change(player.Ticket);
        player.UsedTicket = wasUsed ? player.Ticket : player.UsedTicket;
    });

    // Decides where a player's hero arrives in a field, and in which state. A player who reconnects finds the hero
    // unchanged.
    Arrival ArrivalOf(Presence player, Field field)
    {
        var ticket = player.Ticket;
        // A fight may have kept the player's hero here, even if he has been in another field since.
        var kept = field.Heroes.FirstOrDefault(hero => hero.Sheet.UserSeq == ticket.Sheet.UserSeq);
        var last = kept ?? player.Hero;
        var isSameHero = last != null && last.Sheet.HeroIdx == ticket.Sheet.HeroIdx && last.Camp == ticket.Camp;
        var isAgain = ReferenceEquals(ticket, player.UsedTicket)
            || isSameHero && last!.Field == field && (kept != null || !field.Stage.HasChannels);
        var staysHere = last != null && (isAgain || last is { Hp: > 0, Field.Stage.HasChannels: true }
            && last.Field.Stage.Idx == ticket.StageIdx && last.Camp == ticket.Camp);
        var keepsCooldowns = last != null
            && (isAgain || field.Stage.HasChannels && last.Sheet.HeroIdx == ticket.Sheet.HeroIdx);
        var keepsWounds = keepsCooldowns && (isAgain || last is { Hp: > 0, Field.Stage.HasChannels: true });
        var spot = (isAgain ? null : SpotBeside(ticket.Beside, field) ?? ticket.Spot)
            ?? (staysHere ? new Spot(last!.Position, last.Heading) : field.Stage.StartOf(ticket.Camp));
        return new(spot, ticket.Camp)
        {
            Health = keepsWounds ? (float)last!.Hp / Math.Max(1, last.HpMax) : 1,
            Before = isAgain && last?.Field == field ? last : null,
            Cooldowns = keepsCooldowns ? [.. last!.Cooldowns] : [],
            Clock = world.Clock.Now.ToUnixTimeMilliseconds(),
            Penalty = MillisecondsUntil(ticket.PenaltyUntil),
        };
    }

    /// <summary>Returns a free spot next to the player's hero, or null if the hero isn't in the field.</summary>
    internal static Spot? SpotBeside(long userSeq, Field field)
    {
        const int places = 7;
        const float apart = 1.5f;
        if (field.Heroes.FirstOrDefault(hero => hero.Sheet.UserSeq == userSeq) is not { } other)
            return null;
        var around = Enumerable.Range(0, places).Select(place =>
        {
            var turn = Quaternion.CreateFromAxisAngle(Vector3.UnitY, place * MathF.Tau / places);
            return field.Ground.Towards(other.Position, other.Position + Vector3.Transform(Vector3.UnitX * apart, turn));
        }).ToList();
        var free = around.FindIndex(place => field.Heroes.All(hero => hero == other || Flat.Distance(hero.Position, place) > apart / 2));
        return new(around[Math.Max(0, free)], other.Heading);
    }

    internal long MillisecondsUntil(long unixSeconds)
        => Math.Max(0, unixSeconds * 1000 - world.Clock.Now.ToUnixTimeMilliseconds());

    // Removes the player's hero from its field and closes the connection.
    void Dismiss(Presence player)
    {
        var running = player.In;
        player.Connection?.Close();
        player.Connection = null;
        player.Commands.Clear();
        player.In = null;
        if (running == null)
            return;
        player.Brain = null;
        if (!running.Players.Remove(player))
            running.Companions.Remove(player);
        if (!fields.ContainsKey(running.Id))
            return;
        if (player.Hero is { } hero)
            Try(running, () => running.Field.Leave(hero));
        EndIfUnneeded(running);
    }

    // Ends a field that was created for certain players, such as a dungeon, when nobody is in it and nobody may return
    // to it.
    void EndIfUnneeded(Running running)
    {
        if (running.Id < FirstPrivateId || running.Players.Count > 0 || running.Field.Rules.OwesResult || IsAwaited(running.Id))
            return;
        TakeFacts(running);
        End(running);
    }

    void Step(Running running)
    {
        if (running.Players.Count == 0 && !running.Field.Rules.OwesResult)
        {
            StepEmpty(running);
            return;
        }
        running.EmptySteps = running.Players.Count > 0 ? 0 : running.EmptySteps;
        try
        {
            running.Players.ForEach(Obey);
            Think(running);
            running.Field.Step();
        }
        catch (Exception e)
        {
            Fail(running, e);
        }
        TakeFacts(running);
        foreach (var player in running.Players)
        {
            var viewer = player.Hero!.Viewer!;
            if (viewer.IsClosed)
                // The hero has left the match. Still send his client a message in each step, so that it knows that the
                // server is running.
                viewer.EndStep();
            player.Connection!.EndStep(viewer.Packet);
        }
    }

    // Runs in each step instead of the simulation while no player is in the field. Ends the field after a while, unless
    // it is a channel: one of the numbered copies of a stage that is open to everybody.
    void StepEmpty(Running running)
    {
        var isChannel = running.Id < FirstPrivateId;
        if (isChannel)
        {
            // Removes the simulated companions from an empty channel. In a match they stay, because the real players
            // may still be loading.
            DismissCompanions(running);
            running.Field.ReleaseKept();
        }
        TakeFacts(running);
        if (isChannel)
            return;
        running.EmptySteps++;
        var lasts = Gates.HasOwnDoor(running.Field.Stage.Row) ? Absences.Longest : EmptyFieldLasts;
        if (running.EmptySteps > lasts * 1000 / Field.StepTime)
            End(running);
    }

    // Queues the events of a field that must be saved, such as kills. A death is also recorded at once, because the
    // client may request a revival before the death is saved.
    void TakeFacts(Running running)
    {
        var field = running.Field;
        foreach (var fact in field.Facts)
        {
            if (IsCompanion(fact.UserSeq) && !fact.IsOfFieldBoss)
                continue;
            var leadsOn = fact is { Kind: FactKind.Ended, ToStage: not 0 };
            if (leadsOn && running.Next == 0)
                running.Next = NewPrivateId();
            if (fact.Kind == FactKind.Died && field.Stage.Row.ON_DEAD != "REBIRTH_AUTO" && HeroOf(fact.UserSeq) is { Hp: 0 })
                dead[fact.UserSeq] = true;
            facts.Enqueue(fact with { Server = running.Id, ToServer = leadsOn ? running.Next : 0 });
        }
        field.Facts.Clear();
    }

    void Try(Running running, Action action)
    {
        try
        {
            action();
        }
        catch (Exception e)
        {
            Fail(running, e);
        }
    }

    // Handles an exception in a field (a running copy of a stage): ends only this field and sends its players to the
    // lobby.
    void Fail(Running running, Exception e)
    {
        Log.Exception(e);
        TakeFacts(running);
        var stage = running.Field.Stage;
        if (stage.Row.FIELD_TYPE != "LOBBY")
            foreach (var player in running.Players)
                facts.Enqueue(new(FactKind.WantsZone, player.Ticket.Sheet.UserSeq, stage.Idx));
        End(running);
    }

    void End(Running running)
    {
        fields.Remove(running.Id);
        world.Proxy.StopServing(running.Id);
        DismissCompanions(running);
        while (running.Players.Count > 0)
            Dismiss(running.Players[^1]);
    }
}
