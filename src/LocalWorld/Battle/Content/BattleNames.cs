namespace Larkfield.LocalWorld.Battle;

/// <summary>Turns the names in the server's tables into the numbers that messages carry. `find` gives the number for a
/// kind and a name, or null. The content builder's `find` never gives null for assets and texts: it numbers them at
/// their first use.</summary>
public sealed class BattleNames(Func<string, string, int?> find)
{
    public const string Asset = "ASSET", Text = "TEXT", State = "STATE", Trigger = "TRIGGER", Stat = "STAT";
    public const string Float = "FLOAT", Bool = "BOOL";

    public Dictionary<string, LookRow> Looks { get; } = [];

    public int? Find(string kind, string name) => find(kind, name);

    /// <summary>Throws a FormatException that says what the name should be.</summary>
    public int Number(string kind, string name)
        => find(kind, name) ?? throw new FormatException(kind == Stat ? "a stat of STAT_DEF" : $"a {kind} of B_A");
}
