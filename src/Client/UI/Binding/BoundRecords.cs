namespace Larkfield;

/// Shorthands for the DataMapper on an object.
public static class BoundRecords
{
    /// The record that the component's own object shows; null without a mapper, or when it shows another class.
    public static T? Bound<T>(this Component component) where T : class
        => component.GetComponent<DataMapper>().OrNull()?.getData<T>();

    /// Shows the record on the object, if there is one and it has a mapper.
    public static void Bind(this SceneObject? target, object record)
        => target.OrNull()?.GetComponent<DataMapper>().OrNull()?.setDataObject(record);
}
