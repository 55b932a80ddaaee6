namespace Larkfield.LocalWorld;

/// <summary> Marks a static class whose static field `Rules` says how dolls act. Each feature keeps its own rules in its
/// folder:
/// <code><![CDATA[
///   [DollRules]
///   static class PartyDolls
///   {
///       static readonly DollRule[] Rules =
///       [
///           DollRule.On("PARTY_REQUESTED", seconds: 2, (doll, push) => doll.Call<party.join_party_res>(push.Msg)),
///       ];
///   }
/// ]]></code>
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class DollRulesAttribute : Attribute;

/// <summary>Something that dolls do, either in response to a push message or from time to time.</summary>
public sealed class DollRule
{
    DollRule(string? push, double seconds, Action<DollHand, Push> act) => (Push, Seconds, Act) = (push, seconds, act);

    /// <summary>The type of the push message that triggers this action. Null for an action that is repeated from time
    /// to time.</summary>
    public string? Push { get; }

    /// <summary>For a response to a push message, the delay in seconds. For a repeated action, the average time between
    /// two repetitions.</summary>
    public double Seconds { get; }
    internal Action<DollHand, Push> Act { get; }

    public static DollRule On(string push, double seconds, Action<DollHand, Push> act) => new(push, seconds, act);
    public static DollRule Every(double seconds, Action<DollHand> act) => new(null, seconds, (doll, _) => act(doll));
}

/// <summary>The actions that a rule can perform with its doll.</summary>
public sealed class DollHand(LocalWorldServer world, long userSeq, Random chance)
{
    public long UserSeq => userSeq;
    public Random Chance => chance;

    /// <summary>Makes a server call like a client. Returns null if the call is refused.</summary>
    public TReply? Call<TReply>(params object?[] arguments) where TReply : struct
    {
        try
        {
            return world.Call<TReply>(userSeq, arguments);
        }
        catch (CallError)
        {
            return null;
        }
    }

    /// <summary>Puts the hero of this doll into the field that the server has admitted it to.</summary>
    public void Embody() => world.Battles.Embody(userSeq);

    /// <summary>Runs `use` in a transaction, with the data of this doll.</summary>
    public T Use<T>(Func<Player, T> use) => world.Store.Use(tx => use(tx.GetPlayer(userSeq)));
}
