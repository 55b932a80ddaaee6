namespace Larkfield;

/// <summary>A method of a state manager that a layout names: lists and texts come from there without a screen's
/// code.</summary>
readonly record struct ManagerMethod(DataManager Manager, MemberTable.Method Method)
{
    public int ParameterCount => Method.Parameters.Length;

    /// <summary>Finds a method of a state manager, the first of that name; null when there is none.</summary>
    public static ManagerMethod? Find(string manager, string method)
    {
        if (MainDataManager.getDataManager(manager) is not { } found)
        {
            Log.Error($"There is no state manager \"{manager}\" for the method \"{method}\"");
            return null;
        }
        foreach (var candidate in MemberTable.Of(found.GetType()).Methods(method))
            if (candidate.Info.IsPublic)
                return new(found, candidate);
        return null;
    }

    /// <summary>Calls the method. Throws when the method throws, or when it can't take these arguments.</summary>
    public object? Call(List<object?> arguments) => Method.Invoker.Invoke(Manager, arguments.ToArray().AsSpan());

    /// <summary>Whether the method takes this number of arguments. Logs it when it doesn't.</summary>
    public bool Takes(List<object?> arguments, string name)
    {
        if (arguments.Count == ParameterCount)
            return true;
        Log.Error($"List method {name} - param not match req: {ParameterCount} / passed: {arguments.Count}");
        return false;
    }

    /// <summary>The record class of what the manager gives; `named` overrides it.</summary>
    public Type? ElementType(string named) => named.Length == 0 ? Manager.getDataType() : VLReflection.getTypeByCName(named);
}
