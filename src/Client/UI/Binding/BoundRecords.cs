namespace Larkfield;

/// <summary>Shorthands for the DataMapper on an object.</summary>
public static class BoundRecords
{
    /// <summary>The record that the component's own object shows; null without a mapper, or when it shows another
    /// class.</summary>
    public static T? Bound<T>(this Component component) where T : class
        => component.GetComponent<DataMapper>().OrNull()?.getData<T>();

    /// <summary>Shows the record on the object, if there is one and it has a mapper.</summary>
    public static void Bind(this SceneObject? target, object record)
        => target.OrNull()?.GetComponent<DataMapper>().OrNull()?.setDataObject(record);
}
