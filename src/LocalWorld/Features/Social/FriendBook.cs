namespace Larkfield.LocalWorld;

/// <summary>The player has made a friend. Raised for both players.</summary>
public sealed record BecameFriends : Deed;

/// <summary>A friendship with another player, or a request for one.</summary>
public sealed class Relation
{
    /// <summary>The state of the relation, as a constant of `FriendBook`. After its end, the reason, such as
    /// "REJECTED".</summary>
    public string Status { get; set; } = "";
    public long BegunAt { get; init; }
    public long ChangedAt { get; set; }

    /// <summary>The time from which the player may send this friend a friendship point again, in Unix
    /// seconds.</summary>
    public long GreetAt { get; set; }
}

/// <summary>A player's friends, and the sent and received friend requests. Each entry has a matching one in the other
/// player's book.</summary>
[Saved("friends")]
public sealed class FriendBook : PlayerState
{
    public const string Friends = "BOTH", Asked = "REQUEST", WasAsked = "REQUESTED";

    // Ended friendships and requests stay in the book. If there are more than this, the oldest are removed, except those
    // of players whom the owner of the book has greeted today: as friends again, they could be greeted twice.
    const int MostEnded = 30;

    public Dictionary<long, Relation> Relations { get; } = [];

    public string? StatusOf(long userSeq) => Relations.GetValueOrDefault(userSeq)?.Status;

    /// <summary>Whether the players are friends or one of them has sent a request.</summary>
    public bool IsOpen(long userSeq) => StatusOf(userSeq) is Friends or Asked or WasAsked;
    public IEnumerable<long> With(string status) => Relations.Where(entry => entry.Value.Status == status).Select(entry => entry.Key);

    public void Set(long userSeq, string status)
    {
        if (!Relations.TryGetValue(userSeq, out var relation))
            Relations[userSeq] = relation = new() { BegunAt = Tx.Now };
        (relation.Status, relation.ChangedAt) = (status, Tx.Now);
        var ended = Relations.Where(entry => !IsOpen(entry.Key) && entry.Value.GreetAt <= Tx.Now)
            .OrderBy(entry => entry.Value.ChangedAt).ToList();
        foreach (var (old, _) in ended.Take(ended.Count - MostEnded))
            Relations.Remove(old);
    }
}
