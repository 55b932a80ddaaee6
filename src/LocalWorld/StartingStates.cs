using System.Reflection;

namespace Larkfield.LocalWorld;

/// <summary>Marks a `static void Name(StartingPlayer player)` that brings a new player into a named starting state. The
/// method can be in any feature's folder. It must use the world's own operations, so that real players could reach the
/// same state.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class StartingStateAttribute(string name) : Attribute
{
    public string Name => name;
}

/// <summary>The new player that a method marked `[StartingState]` prepares. `Argument` is the text after the state's
/// name, such as "3" in "quest:3".</summary>
public sealed record StartingPlayer(LocalWorldServer World, long UserSeq, string Argument)
{
    /// <summary>Applies another starting state first, as a basis for this one.</summary>
    public void Become(string state) => StartingStates.Apply(World, UserSeq, state);
}

/// <summary>The named starting states for `./play --start` and for tests.</summary>
public static class StartingStates
{
    public const string PlayerName = "종달새";
    const int FirstWorld = 1;

    static readonly Dictionary<string, Action<StartingPlayer>> states = typeof(StartingStates).Assembly.GetTypes()
        .SelectMany(type => type.GetMethods(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic))
        .Where(method => method.IsDefined(typeof(StartingStateAttribute)))
        .ToDictionary(
            method => method.GetCustomAttribute<StartingStateAttribute>()!.Name,
            method => method.CreateDelegate<Action<StartingPlayer>>());

    public static IEnumerable<string> Names => states.Keys.Order(StringComparer.Ordinal);

    public static bool Has(string state) => states.ContainsKey(state.Split(':')[0]);

    /// <summary>Creates a player for the account `pid` and applies the starting state. Returns the player's
    /// `UserSeq`.</summary>
    public static long Make(LocalWorldServer world, string state, string pid, string name = PlayerName)
    {
        var userSeq = world.Store.Use(tx => NewPlayers.Create(tx, pid, FirstWorld, name, choosesHero: state == "new").UserSeq);
        Apply(world, userSeq, state);
        return userSeq;
    }

    internal static void Apply(LocalWorldServer world, long userSeq, string state)
    {
        var parts = state.Split(':', 2);
        states[parts[0]](new(world, userSeq, parts.ElementAtOrDefault(1) ?? ""));
    }

    // Changes nothing: the player starts a new game by choosing the first hero.
    [StartingState("new")]
    static void New(StartingPlayer player) { }

    // The player is in the lobby with the first hero, at the start of the first main quest. The welcome mail is unread.
    [StartingState("fresh")]
    static void Fresh(StartingPlayer player) => player.World.Store.Use(tx
        => tx.GetPlayer(player.UserSeq).Get<BattleState>().LastOpenField = player.World.Places.Lobby);
}
