namespace Larkfield.LocalWorld;

/// <summary>The player has made a friend. Raised for both players.</summary>
public sealed record BecameFriends : Deed;

/// <summary>A player's friendship with another player, or the request for one.</summary>
public sealed class Relation
{
    /// <summary>One of the constants of `FriendBook`, or how it ended, such as "CANCEL", "REJECTED" or
    /// "DELETED".</summary>
    public string Status { get; set; } = "";
    public long BegunAt { get; init; }
    public long ChangedAt { get; set; }

    /// <summary>When the player may send this friend a point again, in Unix seconds.</summary>
    public long GreetAt { get; set; }
}

/// <summary>A player's friends, and the requests for friendship by and to the player. Each entry has its counterpart in
/// the other player's book.</summary>
[Saved("friends")]
public sealed class FriendBook : PlayerState
{
    public const string Friends = "BOTH", Asked = "REQUEST", WasAsked = "REQUESTED";

    // How many ended friendships and requests are kept. The oldest are removed first.
    const int MostEnded = 30;

    public Dictionary<long, Relation> Relations { get; } = [];

    public string? StatusOf(long userSeq) => Relations.GetValueOrDefault(userSeq)?.Status;

    /// <summary>Whether the players are friends, or one has asked the other.</summary>
    public bool IsOpen(long userSeq) => StatusOf(userSeq) is Friends or Asked or WasAsked;
    public IEnumerable<long> With(string status) => Relations.Where(entry => entry.Value.Status == status).Select(entry => entry.Key);

    public void Set(long userSeq, string status)
    {
        if (!Relations.TryGetValue(userSeq, out var relation))
            Relations[userSeq] = relation = new() { BegunAt = Tx.Now };
        (relation.Status, relation.ChangedAt) = (status, Tx.Now);
        var ended = Relations.Where(entry => !IsOpen(entry.Key)).OrderBy(entry => entry.Value.ChangedAt).ToList();
        foreach (var (old, _) in ended.Take(ended.Count - MostEnded))
            Relations.Remove(old);
    }
}
