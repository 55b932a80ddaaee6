namespace Larkfield;

public static class ShownRecords
{
    /// Binds a record to the object's DataMapper, when the object is there and has one.
    public static void Show(this SceneObject? view, object? record)
        => view.OrNull()?.GetComponent<DataMapper>().OrNull()?.setDataObject(record);
}
