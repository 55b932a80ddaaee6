namespace Larkfield;

/// <summary>A method of a data manager that a layout refers to by name. Layouts can thus show lists and texts without
/// any code for the screen.</summary>
readonly record struct ManagerMethod(DataManager Manager, MemberTable.Method Method)
{
    public int ParameterCount => Method.Parameters.Length;

    /// <summary>Finds a public method of a data manager by name, the first one if there are several. Returns null if
    /// there is none.</summary>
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

    /// <summary>Calls the method. Throws an exception if the method does, or if the arguments don't match its
    /// parameters.</summary>
    public object? Call(List<object?> arguments) => Method.Invoker.Invoke(Manager, arguments.ToArray().AsSpan());

    /// <summary>Whether the method takes this number of arguments. Logs an error if it doesn't.</summary>
    public bool Takes(List<object?> arguments, string name)
    {
        if (arguments.Count == ParameterCount)
            return true;
        Log.Error($"List method {name} - param not match req: {ParameterCount} / passed: {arguments.Count}");
        return false;
    }

    /// <summary>Returns the record class with this name, or the manager's default class if the name is empty.</summary>
    public Type? ElementType(string named) => named.Length == 0 ? Manager.getDataType() : VLReflection.getTypeByCName(named);
}
