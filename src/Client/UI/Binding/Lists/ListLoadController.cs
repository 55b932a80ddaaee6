namespace Larkfield;

/// <summary>Calls a load method of a data manager when the object is created, started or shown. Draws
/// nothing.</summary>
public class ListLoadController : Component
{
    public enum ActionPoint { AWAKE, START, ENABLE }

    public string dataManager = "", dataMethod = "";
    public ActionPoint actionType = ActionPoint.ENABLE;

    public string DataManagerName { get => dataManager; set => dataManager = value; }
    public string GetLoadMethod { get => dataMethod; set => dataMethod = value; }

    protected override void OnCreated() => LoadAt(ActionPoint.AWAKE);
    protected override void OnStarted() => LoadAt(ActionPoint.START);
    protected override void OnEnabled() => LoadAt(ActionPoint.ENABLE);

    void LoadAt(ActionPoint point)
    {
        if (actionType == point)
            loadList();
    }

    public virtual List<object?> getListParam() => [];

    /// <summary>Makes the data manager load its data, by calling the method `dataMethod`. If the method expects a
    /// callback, passes an empty one.</summary>
    public void loadList()
    {
        if (ManagerMethod.Find(dataManager, dataMethod) is not { } method)
        {
            Log.Warning("pre method is null");
            return;
        }
        var arguments = getListParam();
        if (method.ParameterCount == arguments.Count + 1)
            arguments.Add((Action)cbDraw);
        if (method.Takes(arguments, dataMethod))
            method.Call(arguments);
    }

    public void cbDraw() { }
}
