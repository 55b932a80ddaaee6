using System.Reflection;

namespace Larkfield.LocalWorld;

/// <summary>Marks a `static void Name(StartingPlayer player)` that turns a new player into a named starting state. It
/// may stand in any feature's folder, and must use the world's own operations, so that the state is one a player could
/// reach.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class StartingStateAttribute(string name) : Attribute
{
    public string Name => name;
}

/// <summary>A new player, for a starting state to change. `Argument` is the text after the state's name: the "3" of
/// "quest:3".</summary>
public sealed record StartingPlayer(LocalWorldServer World, long UserSeq, string Argument)
{
    /// <summary>Applies another state first, to build on it.</summary>
    public void Become(string state) => StartingStates.Apply(World, UserSeq, state);
}

/// <summary>The named states that `./play --start` and the tests begin from.</summary>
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

    /// <summary>Creates a player for the account `pid`, brings it into the starting state, and returns its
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

    // The player has yet to choose the first hero, as at the start of every new game.
    [StartingState("new")]
    static void New(StartingPlayer player) { }

    // In the lobby with the first hero, at the beginning of the first main quest and with the welcome mail unread.
    [StartingState("fresh")]
    static void Fresh(StartingPlayer player) => player.World.Store.Use(tx
        => tx.GetPlayer(player.UserSeq).Get<BattleState>().LastOpenField = player.World.Places.Lobby);
}
