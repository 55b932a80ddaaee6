namespace Larkfield.LocalWorld.Battle;

/// <summary>Converts the names in the server's tables to the numbers used in messages. `find` returns the number for a
/// type and a name, or null if there is none. In the content builder, `find` assigns new numbers to unknown assets and
/// texts instead.</summary>
public sealed class BattleNames(Func<string, string, int?> find)
{
    public const string Asset = "ASSET", Text = "TEXT", State = "STATE", Trigger = "TRIGGER", Stat = "STAT";
    public const string Float = "FLOAT", Bool = "BOOL";

    public Dictionary<string, LookRow> Looks { get; } = [];

    public int? Find(string kind, string name) => find(kind, name);

    /// <summary>Returns the number by which the battle tables refer to a name, such as that of a stat. `kind` is one of
    /// this class's constants. Throws a FormatException if the name is unknown.</summary>
    public int Number(string kind, string name)
        => find(kind, name) ?? throw new FormatException(kind == Stat ? "a stat of STAT_DEF" : $"a {kind} of B_A");
}
