using System.Collections.Concurrent;
using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

// Which player is in which field. The lock `stepping` guards all of this data, except for the two concurrent
// dictionaries.
public sealed partial class BattleServer
{
    // Seconds after which a private field without a player ends.
    const int EmptyFieldLasts = 60;

    sealed class Running(uint id, Field field)
    {
        public readonly uint Id = id;
        public readonly Field Field = field;
        public readonly List<Presence> Players = [], Companions = [];
        public int EmptySteps;

        /// <summary>The id of the next stage's field, to which the winners go; 0 until somebody has won.</summary>
        public uint Next;
    }

    // A player with a ticket. `In` is the field where its hero is now, or null; `Hero` is still the last one after it
    // has left.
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

    // Make the fields for which there are tickets but which nothing has needed yet, by the field's id.
    readonly Dictionary<uint, Func<Field>> announced = [];
    readonly Dictionary<long, Presence> players = [];
    readonly ConcurrentDictionary<long, Ticket> tickets = [];
    readonly ConcurrentDictionary<long, bool> dead = [];

    /// <summary>The id of the field for which the player has a ticket; 0 without one.</summary>
    public uint ServerOf(long userSeq) => tickets.GetValueOrDefault(userSeq)?.ServerId ?? 0;

    /// <summary>Whether the player's hero has died, and was neither revived nor given a new ticket since. Closing the
    /// connection doesn't change it.</summary>
    public bool IsDead(long userSeq) => dead.ContainsKey(userSeq);

    /// <summary>Whether the field's stage is won or lost, though its players may not know the result yet.</summary>
    internal bool IsDecided(uint serverId)
        => Inspect(() => fields.TryGetValue(serverId, out var running) && running.Field.Rules.IsDecided);

    /// <summary>Whether the field is neither a channel nor over, nor its stage won or lost.</summary>
    internal bool IsUndecided(uint serverId) => serverId >= FirstPrivateId
        && Inspect(() => fields.TryGetValue(serverId, out var running) && !running.Field.Rules.IsDecided);

    /// <summary>Whether another hero or a boss has hit the player's hero a moment ago. It can't leave the field
    /// then.</summary>
    internal bool IsHeld(long userSeq) => Inspect(() => HeroOf(userSeq) is { IsHeld: true });

    internal bool MayDrink(long userSeq) => Inspect(() => HeroOf(userSeq) is not { MayDrink: false });

    /// <summary>The player's hero; null while it is in no field. Call it in `Inspect`, or when stepping by
    /// hand.</summary>
    public HeroUnit? HeroOf(long userSeq) => players.GetValueOrDefault(userSeq) is { In: not null } player ? player.Hero : null;

    /// <summary>The player's present ticket; null without one. Call it in `Inspect`.</summary>
    internal Ticket? TicketOf(long userSeq) => players.GetValueOrDefault(userSeq)?.Ticket;

    /// <summary>Calls `order` before the next step with the player's hero, if it is in a field by then.</summary>
    public void Order(long userSeq, Action<HeroUnit> order) => inbox.Enqueue(() =>
    {
        if (players.GetValueOrDefault(userSeq) is { In: { } running, Hero: { } hero })
            Try(running, () => order(hero));
    });

    /// <summary>Calls `order` before the next step with a field, if it exists by then.</summary>
    public void OrderField(uint serverId, Action<Field> order) => inbox.Enqueue(() =>
    {
        if (FindField(serverId) is { } running)
            Try(running, () => order(running.Field));
    });

    // Finds a field. Makes it if there are tickets for it but nothing has needed it yet.
    Running? FindField(uint serverId)
    {
        if (!fields.TryGetValue(serverId, out var running) && announced.Remove(serverId, out var make))
            fields[serverId] = running = new(serverId, make());
        return running;
    }

    /// <summary>Gives a player a ticket in place of the former one. Its field is made when it is needed. The player
    /// stays in the old field until its client connects to the new one.</summary>
    internal void Issue(Ticket ticket, BattleContent content, int seed)
    {
        var userSeq = ticket.Sheet.UserSeq;
        tickets[userSeq] = ticket;
        dead.TryRemove(userSeq, out _);
        world.Proxy.Serve(ticket.ServerId, this);
        inbox.Enqueue(() =>
        {
            if (fields.TryGetValue(ticket.ServerId, out var outdated) && outdated.Field.Content != content)
                End(outdated);
            world.Proxy.Serve(ticket.ServerId, this);   // the field may have ended since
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

    // Whether somebody has a ticket for the field, or has just got one whose order still waits in the inbox.
    bool IsAwaited(uint serverId) => tickets.Any(ticket => ticket.Value.ServerId == serverId);

    // Gives up a field that was never made, if nobody has a ticket for it any more.
    void CancelIfUnneeded(uint serverId)
    {
        if (announced.ContainsKey(serverId) && !IsAwaited(serverId))
        {
            announced.Remove(serverId);
            world.Proxy.StopServing(serverId);
        }
    }

    /// <summary>Replaces a hero's sheet, both in its field and in the player's ticket. A sheet of another hero is
    /// ignored: a player who has changed heroes gets a new ticket soon.</summary>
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
                away.Hero = null;   // it will come back whole, at the start
        });
        Order(userSeq, hero => hero.Revive(atStart));
    }

    /// <summary>Sets when the penalty of a free revival ends, in Unix seconds; 0 lifts it.</summary>
    internal void SetPenalty(long userSeq, long until)
    {
        ChangeTicket(userSeq, ticket => ticket with { PenaltyUntil = until });
        Order(userSeq, hero => hero.SetPenalty(MillisecondsUntil(until)));
    }

    /// <summary>Takes a player out of its field and cancels its ticket.</summary>
    internal void Forget(long userSeq)
    {
        tickets.TryRemove(userSeq, out _);
        dead.TryRemove(userSeq, out _);
        inbox.Enqueue(() =>
        {
            dead.TryRemove(userSeq, out _);   // it may have died meanwhile
            if (!players.Remove(userSeq, out var player))
                return;
            Dismiss(player);
            CancelIfUnneeded(player.Ticket.ServerId);
            if (fields.TryGetValue(player.Ticket.ServerId, out var left))
                EndIfUnneeded(left);
        });
    }

    /// <summary>Takes the player out of its field at once. It keeps its ticket, with which its client can go
    /// on.</summary>
    internal void Expel(long userSeq) => inbox.Enqueue(() =>
    {
        if (players.TryGetValue(userSeq, out var player))
            Dismiss(player);
    });

    /// <summary>How many bytes the player's connection has received and sent; null without one. Only call it when
    /// stepping by hand.</summary>
    internal (uint Server, long Received, long Sent)? TrafficOf(long userSeq)
        => players.GetValueOrDefault(userSeq)?.Connection is { } open
            ? (open.ServerId, open.BytesReceived, open.BytesSent) : null;

    /// <summary>Brings a player's hero into the field of the connection, if its ticket is for that field.</summary>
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

    // Does the player's waiting commands, but only some in each step: all fields share the step's time.
    static void Obey(Presence player)
    {
        for (var left = BattleConnection.CommandsPerStep; left > 0 && player.Commands.TryDequeue(out var command); left--)
            player.Hero!.Obey(command);
    }

    /// <summary>Takes the player of a closed connection out of its field. Does nothing when the player has a newer
    /// connection.</summary>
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

    // Where and how a player's hero arrives. It keeps its wounds and cooldowns from one open field to the next.
    // Connecting anew on an old ticket, or on a new one for the same match, neither heals nor moves it, nor ends a
    // death or a cooldown.
    Arrival ArrivalOf(Presence player, Field field)
    {
        var (ticket, last) = (player.Ticket, player.Hero);
        var isSameHero = last != null && last.Sheet.HeroIdx == ticket.Sheet.HeroIdx && last.Camp == ticket.Camp;
        var isAgain = ReferenceEquals(ticket, player.UsedTicket)
            || isSameHero && last!.Field == field && !field.Stage.HasChannels;
        var staysHere = last != null && (isAgain || last is { Hp: > 0, Field.Stage.HasChannels: true }
            && last.Field.Stage.Idx == ticket.StageIdx && last.Camp == ticket.Camp);
        var keepsCooldowns = last != null
            && (isAgain || field.Stage.HasChannels && last.Sheet.HeroIdx == ticket.Sheet.HeroIdx);
        var keepsWounds = keepsCooldowns && (isAgain || last!.Hp > 0);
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

    /// <summary>A free spot beside the player's hero; null when it isn't in the field.</summary>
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

    // Takes the player's hero out of its field, and closes its connection.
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

    // Ends a private field that nobody is in and nobody has a ticket for: nobody can come back to it.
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
                viewer.EndStep();   // its hero has left the match: time marks tell its client that the link is alive
            player.Connection!.EndStep(viewer.Packet);
        }
    }

    // Called in place of a field's step while no player is in it. Unless the field is a channel, it ends after a while.
    void StepEmpty(Running running)
    {
        var isChannel = running.Id < FirstPrivateId;
        if (isChannel)
            DismissCompanions(running);   // in a match they wait for its people, whose clients may be slower
        TakeFacts(running);
        if (isChannel)
            return;
        running.EmptySteps++;
        var lasts = Gates.HasOwnDoor(running.Field.Stage.Row) ? Absences.Longest : EmptyFieldLasts;
        if (running.EmptySteps > lasts * 1000 / Field.StepTime)
            End(running);
    }

    // Queues what the field reports, to be saved. A death is also noted at once: the client may ask for a revival
    // before the death is saved.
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

    // An exception ends that field only, and its players are sent to the lobby.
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
