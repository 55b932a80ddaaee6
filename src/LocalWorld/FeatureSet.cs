using System.Collections.Frozen;
using System.Reflection;

namespace Larkfield.LocalWorld;

/// <summary>Everything that the world's features declare: saved documents, handlers for clients' calls, methods that
/// grant goods, rules for dolls, listeners and upgrades. Found by reflection, so a new feature doesn't have to be
/// registered. Throws at the start of the world if a declaration is invalid.</summary>
sealed class FeatureSet
{
    const int FirstVersion = 1;
    const BindingFlags Statics = BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    static readonly Lazy<FeatureSet> BuiltIn = new(() => new([]));

    readonly (Type Type, Action<Player, object> Hear)[] listeners;
    readonly (int Version, Action<Transaction> Run)[] upgrades;

    FeatureSet(Type[] extra)
    {
        var types = typeof(FeatureSet).Assembly.GetTypes().OrderBy(type => type.FullName, StringComparer.Ordinal)
            .Concat(extra.SelectMany(type => type.GetNestedTypes(Statics).Prepend(type))).ToArray();
        var methods = types.SelectMany(type => type.GetMethods(Statics)).ToArray();
        IEnumerable<(MethodInfo Method, T Mark)> Marked<T>() where T : Attribute
            => methods.SelectMany(method => method.GetCustomAttributes<T>().Select(mark => (method, mark)));

        Documents = [.. types.Where(type => type.IsSubclassOf(typeof(Document)) && !type.IsAbstract).Select(DocumentKind.Of)];
        Unique(Documents, kind => kind.Table, "classes are saved as");
        Handlers = Unique(Marked<HandlerAttribute>().Select(found => new Handler(found.Method, found.Mark)),
            handler => handler.Name, "handlers answer");
        Givers = Unique(Marked<GrantsAttribute>(), found => found.Mark.Type, "methods grant")
            .ToFrozenDictionary(pair => pair.Key, pair => pair.Value.Method.CreateDelegate<Giver>());
        DollRules = [.. types.Where(type => type.IsDefined(typeof(DollRulesAttribute)))
            .SelectMany(type => (DollRule[])type.GetField("Rules", Statics)!.GetValue(null)!)];
        listeners = [.. Marked<OnDeedAttribute>().Select(found => Listener(found.Method, typeof(Deed))),
            .. Marked<AnswersAttribute>().Select(found => Listener(found.Method, typeof(Question)))];
        if (ListenerSeed is { } seed)
            new Random(seed).Shuffle(listeners);
        upgrades = [.. Marked<UpgradeAttribute>().OrderBy(found => found.Mark.Version)
            .Select(found => (found.Mark.Version, found.Method.CreateDelegate<Action<Transaction>>()))];
    }

    /// <summary>For tests: a seed to shuffle the listeners, because no feature may rely on their order.</summary>
    internal static int? ListenerSeed { get; set; }

    public static FeatureSet With(Type[] extra) => extra.Length == 0 ? BuiltIn.Value : new(extra);

    public DocumentKind[] Documents { get; }
    public FrozenDictionary<string, Handler> Handlers { get; }
    public FrozenDictionary<string, Giver> Givers { get; }
    public DollRule[] DollRules { get; }
    public int Version => upgrades.Select(upgrade => upgrade.Version).Append(FirstVersion).Max();

    public void Upgrade(Transaction tx, int from)
    {
        foreach (var upgrade in upgrades.Where(upgrade => upgrade.Version > from))
            upgrade.Run(tx);
    }

    /// <summary>Calls all listeners for a `Deed` or a `Question`.</summary>
    public void Tell(Player player, object news)
    {
        foreach (var listener in listeners)
            if (listener.Type.IsInstanceOfType(news))
                listener.Hear(player, news);
    }

    static (Type, Action<Player, object>) Listener(MethodInfo method, Type kind)
    {
        if (method.GetParameters() is not [var first, { ParameterType: var type }]
            || first.ParameterType != typeof(Player) || !type.IsAssignableTo(kind))
            throw new InvalidOperationException($"{method.DeclaringType}.{method.Name} must take a player and a {kind.Name}.");
        var invoker = MethodInvoker.Create(method);
        return (type, (player, said) => invoker.Invoke(null, player, said));
    }

    static FrozenDictionary<string, T> Unique<T>(IEnumerable<T> all, Func<T, string> name, string what)
        => all.GroupBy(name).ToFrozenDictionary(same => same.Key, same => same.Count() == 1
            ? same.First()
            : throw new InvalidOperationException($"Two {what} \"{same.Key}\"."));
}
