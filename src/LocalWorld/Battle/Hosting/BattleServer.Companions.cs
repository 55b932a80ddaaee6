namespace Larkfield.LocalWorld.Battle;

// Companions are players without a client, whose heroes the server controls. A field is paused while it contains only
// companions. Their kills and other events aren't saved, except those about field bosses.
public sealed partial class BattleServer
{
    /// <summary>Returns the channels that contain real players, and how many dolls are in each.</summary>
    internal List<(uint Server, rk.Stage Stage, int Companions)> PeopledChannels() => Inspect(() => fields.Values
        .Where(running => running.Players.Count > 0 && running.Id < FirstPrivateId && running.Field.Stage.HasChannels)
        .Select(running => (running.Id, running.Field.Stage.Row, running.Companions.Count)).ToList());

    /// <summary>Returns whether a field has any real players, and how many heroes of a camp are in it or on their way
    /// to it.</summary>
    internal (bool HasPeople, int Heroes) CrowdOf(uint server, uint camp) => Inspect(() => fields.TryGetValue(server, out var running)
        ? (running.Players.Count > 0, tickets.Values.Count(ticket => (ticket.ServerId, ticket.Camp) == (server, camp)))
        : (false, 0));

    /// <summary>Whether the player isn't in any field now.</summary>
    internal bool IsFree(long userSeq) => Inspect(() => players.GetValueOrDefault(userSeq) is not { In: not null });

    /// <summary>Lets the hero of a doll enter the field for which the player has a `Ticket`.</summary>
    internal void Embody(long userSeq) => inbox.Enqueue(() =>
    {
        if (!players.TryGetValue(userSeq, out var player) || FindField(player.Ticket.ServerId) is not { } running)
            return;
        Dismiss(player);
        var arrival = ArrivalOf(player, running.Field);
        (player.In, player.UsedTicket) = (running, player.Ticket);
        running.Companions.Add(player);
        Try(running, () =>
        {
            player.Hero = running.Field.Enter(player.Ticket.Sheet, arrival, null);
            player.Brain = new(player.Hero);
        });
    });

    bool IsCompanion(long userSeq) => players.GetValueOrDefault(userSeq) is { In: not null, Brain: not null };

    static void Think(Running running)
    {
        foreach (var companion in running.Companions)
            companion.Brain?.Step();
    }

    void DismissCompanions(Running running)
    {
        while (running.Companions.Count > 0)
            Dismiss(running.Companions[^1]);
    }
}
