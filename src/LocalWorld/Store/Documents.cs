using System.Text.Json.Serialization;

namespace Larkfield.LocalWorld;

/// <summary>Sets the name of the table in which a class of documents is saved. The class can be renamed, but this name
/// must stay the same.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class SavedAttribute(string table) : Attribute
{
    public string Table => table;

    /// <summary>Whether the table is emptied when the world starts. For parties, invitations and queues, which only
    /// need transactions, not permanent storage.</summary>
    public bool UntilRestart { get; init; }
}

/// <summary>Lets queries filter and sort entities by these members. List the members compared for equality first, then
/// the one to sort by.</summary>
[AttributeUsage(AttributeTargets.Class, AllowMultiple = true, Inherited = false)]
public sealed class IndexAttribute(params string[] members) : Attribute
{
    public string[] Members => members;
}

/// <summary>An object that the store saves as JSON. Each transaction gets its own copy and saves the changes when it
/// ends.
/// - Public fields and auto-properties are saved, private ones only with `[JsonInclude]`, and computed properties
///   never.
/// - A member that is missing in an older store gets its initial value. Renaming a member needs an `[Upgrade]`.
/// - Changes to a document after its transaction are lost. Load it again in the next transaction.</summary>
public abstract class Document
{
    internal Transaction? Owner;
    internal long Key;

    /// <summary>The transaction that loaded or added this document. Throws an exception if the transaction has
    /// ended.</summary>
    public Transaction Tx => Owner is { IsOpen: true } owner
        ? owner
        : throw new InvalidOperationException($"This {GetType().Name} belongs to no open transaction.");
}

/// <summary>A document with a key of its own: a player, a guild, a listing, a score. See `Transaction.Add`, `Find`
/// and `All`.</summary>
public abstract class Entity : Document
{
    /// <summary>The id under which the document is saved. `Transaction.Add` assigns one if it isn't set.</summary>
    [JsonIgnore]
    public long Seq
    {
        get => Key;
        init => Key = value;
    }
}

/// <summary>Data that a feature saves for each player, read by `player.Get&lt;Bag>()`. If nothing is saved yet, the
/// player gets a new one.</summary>
public abstract class PlayerState : Document
{
    public Player Player => Tx.GetPlayer(Key);
}

/// <summary>Data that a feature saves for each hero, read by `player.Get&lt;Talents>(hero)`.</summary>
public abstract class HeroState : Document;

/// <summary>Data that a feature saves once for the whole world. For example, `tx.Get&lt;FieldBosses>()` returns the
/// data about field bosses.</summary>
public abstract class WorldState : Document;
