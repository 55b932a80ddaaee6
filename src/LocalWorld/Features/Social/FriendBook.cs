namespace Larkfield.LocalWorld;

/// <summary>Two players have become friends; each of them hears it.</summary>
public sealed record BecameFriends : Deed;

public sealed class Relation
{
    /// <summary>One of the constants of `FriendBook`, or how it ended: "CANCEL", "REJECTED", "DELETED" …</summary>
    public string Status { get; set; } = "";
    public long BegunAt { get; init; }
    public long ChangedAt { get; set; }

    /// <summary>When the player may send this friend a point again, in Unix seconds.</summary>
    public long GreetAt { get; set; }
}

/// <summary>A player's friends and requests. The other player's book has the same from the other side.</summary>
[Saved("friends")]
public sealed class FriendBook : PlayerState
{
    public const string Friends = "BOTH", Asked = "REQUEST", WasAsked = "REQUESTED";

    // The most ended friendships and requests that are kept. The oldest are forgotten.
    const int MostEnded = 30;

    public Dictionary<long, Relation> Relations { get; } = [];

    public string? StatusOf(long userSeq) => Relations.GetValueOrDefault(userSeq)?.Status;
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
