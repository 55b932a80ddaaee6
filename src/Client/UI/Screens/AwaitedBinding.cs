/*
 * Links screens to shared data and named events. MainDataManager holds two static tables, one of
 * data managers by type name and one of combined delegates by event name, and both last as long as
 * the process. Fire looks up a delegate and passes it to Raise, which accepts null, so firing a
 * name without listeners does nothing. The event methods of DataManager do nothing unless a
 * subclass overrides them.
 */
namespace Larkfield;

// Data binding, which is being built beside this. Goes when it arrives.

public static class L
{
    public static string? T(string? t) => t;
}

public abstract class DataManager
{
    public virtual void setVoidDelegate(string? name, Action ev) { }
    public virtual void removeVoidDelegate(string? name, Action ev) { }
    public virtual void Fire(string? name) { }
}

public static class Raising
{
    public static void Raise(this EventManager.VoidDelegate? listeners) => listeners?.Invoke();
}

public class UIButtonHandler : Control
{
    public Action? handler;

    public void OnClick()
    {
        if (Enabled)
            handler?.Invoke();
    }
}

public class DataMapper : Component
{
    public string class_name = "";
    object? data;
    public void setData<T>(T any) => data = any;
    /// <summary>
    /// Returns default when the data is null or of another type: after setData("5"),
    /// getData&lt;int&gt;() gives 0, just as for a stored 0.
    /// </summary>
    public T? getData<T>() => data is T shown ? shown : default;
}

public class LabelAnimation : Component
{
    /// <summary>
    /// Shows cv at once and ignores ov. The component needs a Label to be found.
    /// </summary>
    public void Set(string ov, string cv) => GetComponent<Label>()!.text = cv;
}

[LayoutData]
public class ShortCutAtItem
{
    public string atName = "";
    public Transform? tr;
}

public class ShortCutListPreset : Component
{
    public ShortCutAtItem[]? items;
    public IEnumerable<ShortCutAtItem> GetItems() => items ?? [];
}

[LayoutData]
public class TabConfig
{
    public string TabGroup = "", TabKey = "";
}

public class VLTabManager : Component
{
    public static void setTabMenu(string group, string key) { }
}

public partial class MainDataManager
{
    public static readonly Dictionary<string, DataManager> DataManagers = [];
    public static DataManager? getDataManager(string type) => DataManagers.GetValueOrDefault(type);

    static readonly Dictionary<string, EventManager.VoidDelegate?> eventTable = [];
    public static void AddEvent(string name, EventManager.VoidDelegate ac) => eventTable[name] = eventTable.GetValueOrDefault(name) + ac;
    /// <summary>
    /// Removes one matching entry, so a listener added twice still runs once. The key stays with a
    /// null value after the last one.
    /// </summary>
    public static void RemoveEvent(string name, EventManager.VoidDelegate ac) => eventTable[name] = eventTable.GetValueOrDefault(name) - ac;
    public static void Fire(string name) => eventTable.GetValueOrDefault(name).Raise();
}
