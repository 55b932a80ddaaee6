using System.Runtime.InteropServices;

namespace Larkfield;

/// <summary>Shows a record in the layout below its object: each `PropertyMapper` there displays one value of the record
/// in its widget. Layouts can be nested. An inner `DataMapper` gets its own record from the `PropertyMapper` on the
/// same object, and handles everything below itself.</summary>
public class DataMapper : Component
{
    /// <summary>The text by which a list sorts this slot. `GridMapper` sets it.</summary>
    [State] public string sortKey = "";

    /// <summary>The class name of the records shown here.</summary>
    public string class_name = "";

    /// <summary>Raised each time a record has been bound.</summary>
    public event EventManager.VoidDelegate? onDataChanged;

    [State] public int ref_count, qry_count;
    [State] public List<PropertyMapper>? target_list;
    [State] public object? data;
    [State] public IMapperUpdae? last_data;
    string json_data = "";
    bool is_data_changed;
    Action? reload;

    public void setData<T>(T any) => setDataObject(any);

    public void setDataObject(object? o)
    {
        if (o == null)
        {
            Log.Error("setData > data is null " + (ReferenceEquals(Object, null) ? "without an object" : Object.Path));
            return;
        }
        data = o;
        if (target_list == null)
            InitPropertyMapperList();
        var type = o.GetType();
        foreach (var pm in CollectionsMarshal.AsSpan(target_list))
            setFieldValue(pm, pm.Read(o, type), null);
        FollowChanges(o);
        setDataChanged();
    }

    // Updates the display whenever the new record changes, and no longer when the previous one does.
    void FollowChanges(object o)
    {
        reload ??= reloadData;
        var hook = (last_data as HaveMapperUpdate)?.MapperUpdate;
        if (last_data != null && (hook == null || hook == reload))
            last_data.MapperUpdate = null;
        if (o is not IMapperUpdae record)
            return;
        record.MapperUpdate = reload;
        last_data = record;
    }

    /// <summary>Unsubscribes from the shown record, because the record may outlive this object.</summary>
    protected override void OnDestroyed()
    {
        if ((last_data as HaveMapperUpdate)?.MapperUpdate is { } hook && hook == reload)
            last_data!.MapperUpdate = null;
    }

    public T? getData<T>() => data is T shown ? shown : default;

    public void reloadData()
    {
        if (data != null && this.Alive())
            setDataObject(data);
    }

    /// <summary>Parses JSON as a record of `class_name`, and shows it.</summary>
    public void setDataJson(string json_str)
    {
        json_data = json_str;
        var type = VLReflection.getTypeByCName(class_name) ?? throw new InvalidOperationException(
            $"There is no record class \"{class_name}\": see class_name of {Object.Path}");
        using var reader = new StringReader(json_str);
        setDataObject(VLJson.ToObject(type, reader));
    }

    public string getDataJson() => json_data;
    public void setClass(string name) => class_name = name;
    public string getClass() => class_name;

    /// <summary>Adds a listener that is called when this object shows another record, or when its record has
    /// changed.</summary>
    public void addEvent(EventManager.VoidDelegate func)
    {
        onDataChanged += func;
        ref_count++;
        qry_count++;
    }

    public void removeEvent(EventManager.VoidDelegate func)
    {
        onDataChanged -= func;
        ref_count--;
        qry_count--;
    }

    public void setDataChanged()
    {
        is_data_changed = true;
        qry_count = ref_count;
        onDataChanged.Raise();
    }

    /// <summary>Whether the record has changed. The change is forgotten after `ref_count` calls, one for each
    /// listener.</summary>
    public bool getDataChanged()
    {
        var changed = is_data_changed;
        if (qry_count <= 0 || --qry_count == 0)
            is_data_changed = false;
        return changed;
    }

    /// <summary>Collects the `PropertyMapper`s to update. This happens only once, so widgets added later aren't
    /// bound.</summary>
    public void InitPropertyMapperList()
    {
        target_list = [];
        foreach (var child in Object.Children)
            Collect(child, target_list);
    }

    static void Collect(SceneObject o, List<PropertyMapper> into)
    {
        var isNested = false;
        foreach (var component in o.Components)
            if (component is PropertyMapper pm)
                into.Add(pm);
            else
                isNested |= component is DataMapper;
        if (isNested)
            return;
        foreach (var child in o.Children)
            Collect(child, into);
    }

    public virtual void setFieldValue(PropertyMapper? pm, object? v, object? taget)
    {
        // Test only for null, because `setFieldValue` also works for a mapper that was destroyed.
        if (!ReferenceEquals(pm, null))
            pm.setFieldValue(v ?? "");
    }
}
