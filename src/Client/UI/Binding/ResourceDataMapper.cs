namespace Larkfield;

/// <summary>An older variant of `DataMapper`. It supports only fields, binds all widgets below it (even those of inner
/// mappers), and caches nothing.</summary>
[UnusedHere]
public class ResourceDataMapper : DataMapper
{
    public string key_property_name = "";
    public DataMapper? parentMapper;
    List<PropertyMapper>? targets;

    protected override void OnCreated() => Log.Error("ResourceDataMapper - " + Name);

    /// <summary>Shows a record. Widgets whose value is null aren't changed. If the record itself is null, all widgets
    /// show their default values.</summary>
    public new void setData<T>(T any)
    {
        targets ??= Object.GetComponentsBelow<PropertyMapper>(includeInactive: true);
        foreach (var pm in targets)
            if (any == null)
                setFieldValue(pm, "", parentMapper.Alive() ? parentMapper.Object : null);
            else if (PropertyMapper.GetReflectGet(any.GetType(), pm.getPropertyName()) is { IsField: true } field
                && field.Get(any) is { } value)
                setFieldValue(pm, value, null);
    }

    public void setResourceKeyValue(DataMapper pdm, string key) => parentMapper = pdm;

    public void setPropertyName(string name)
    {
        if (Object.ActiveSelf)
            key_property_name = name;
    }

    public string getPropertyName() => key_property_name;
    public string getClassName()
        => Object.Parent.Alive() && Object.Parent.GetComponentAbove<DataMapper>() is { } above ? above.class_name : "";
}
