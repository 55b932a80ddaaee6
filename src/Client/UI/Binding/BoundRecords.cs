namespace Larkfield;

/// <summary>Extension methods to read or set the record of an object's `DataMapper`.</summary>
static class BoundRecords
{
    /// <summary>Returns the record shown by the component's own object. Returns null if the object has no `DataMapper`
    /// or shows a record of another class.</summary>
    public static T? Bound<T>(this Component component) where T : class
        => component.GetComponent<DataMapper>().OrNull()?.getData<T>();

    /// <summary>Shows the record on the object. Does nothing if the object is null or has no `DataMapper`.</summary>
    public static void Bind(this SceneObject? target, object record)
        => target.OrNull()?.GetComponent<DataMapper>().OrNull()?.setDataObject(record);
}
