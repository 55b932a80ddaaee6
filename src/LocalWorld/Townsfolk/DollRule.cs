namespace Larkfield.LocalWorld;

/// <summary>
/// Marks a static class whose static field `Rules` holds `DollRule`s. Each feature keeps its own in its folder:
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

/// <summary>One thing that dolls do: upon a push, or every now and then. They act by calls, as clients do.</summary>
public sealed class DollRule
{
    DollRule(string? push, double seconds, Action<DollHand, Push> act) => (Push, Seconds, Act) = (push, seconds, act);

    /// <summary>The type of the push that the rule answers; null for a habit, which the doll repeats.</summary>
    public string? Push { get; }

    /// <summary>Seconds between the push and the doll's answer. For a habit, the average time from one repetition to
    /// the next.</summary>
    public double Seconds { get; }
    internal Action<DollHand, Push> Act { get; }

    public static DollRule On(string push, double seconds, Action<DollHand, Push> act) => new(push, seconds, act);
    public static DollRule Every(double seconds, Action<DollHand> act) => new(null, seconds, (doll, _) => act(doll));
}

/// <summary>What the code of a rule can do with the doll that follows it.</summary>
public sealed class DollHand(LocalWorldServer world, long userSeq, Random chance)
{
    public long UserSeq => userSeq;
    public Random Chance => chance;

    /// <summary>Makes a call as a client would. Returns null when the world refuses it.</summary>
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

    /// <summary>Puts the doll's hero into the field for which it has a ticket.</summary>
    public void Embody() => world.Battles.Embody(userSeq);

    /// <summary>Runs a transaction on the doll's player.</summary>
    public T Use<T>(Func<Player, T> use) => world.Store.Use(tx => use(tx.GetPlayer(userSeq)));
}
