namespace Larkfield;

/// <summary>Stands beside the table of an item's sections, which differ in height, and lays it out whenever another
/// item is shown.</summary>
public class ItemDetailsTable : Component
{
    DataMapper? mapper;

    protected override void OnEnabled()
    {
        (mapper = GetComponentAbove<DataMapper>()).OrNull()?.addEvent(LayOut);
        LayOut();
    }

    protected override void OnDisabled() => mapper.OrNull()?.removeEvent(LayOut);

    void LayOut()
    {
        if (GetComponent<Table>() is not { } table)
            return;
        table.Reposition();
        VLUtil.ResetPosition(table);
    }
}
