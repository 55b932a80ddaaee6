using System.Text.Json.Serialization;

namespace Larkfield.LocalWorld;

/// <summary>Names the table in which a class of documents is saved. The class may be renamed, this name may
/// not.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class SavedAttribute(string table) : Attribute
{
    public string Table => table;

    /// <summary>Whether the table is emptied when the world starts: for parties, invitations and queues, whose changes
    /// must be transactions all the same.</summary>
    public bool UntilRestart { get; init; }
}

/// <summary>Lets queries filter and sort entities by these members: first those compared for equality, then the one to
/// sort by.</summary>
[AttributeUsage(AttributeTargets.Class, AllowMultiple = true, Inherited = false)]
public sealed class IndexAttribute(params string[] members) : Attribute
{
    public string[] Members => members;
}

/// <summary>
/// Something that the store saves, as JSON. A transaction hands out its own copy and saves what has changed at its end.
/// - Public fields and auto-properties are saved; private ones only with `[JsonInclude]`, and computed properties never.
/// - A member that an older store lacks gets its initial value. Renaming one needs an `[Upgrade]`.
/// - A document is dead after its transaction: changes to it are lost. Keep keys, not documents.
/// </summary>
public abstract class Document
{
    internal Transaction? Owner;
    internal long Key;

    /// <summary>The transaction that this copy belongs to.</summary>
    public Transaction Tx => Owner is { IsOpen: true } owner
        ? owner
        : throw new InvalidOperationException($"This {GetType().Name} belongs to no open transaction.");
}

/// <summary>A document with a key of its own: a player, a guild, a listing, a score. See `Transaction.Add`, `Find`
/// and `All`.</summary>
public abstract class Entity : Document
{
    /// <summary>The key. `Transaction.Add` gives one unless it is set: a score may have its player's.</summary>
    [JsonIgnore]
    public long Seq
    {
        get => Key;
        init => Key = value;
    }
}

/// <summary>What a feature saves for each player: `player.Get&lt;Bag>()`. A player without a saved one gets a new
/// one.</summary>
public abstract class PlayerState : Document
{
    public Player Player => Tx.GetPlayer(Key);
}

/// <summary>What a feature saves for each hero: `player.Get&lt;Talents>(hero)`.</summary>
public abstract class HeroState : Document;

/// <summary>What a feature saves once for the whole world: `tx.Get&lt;Season>()`.</summary>
public abstract class WorldState : Document;
