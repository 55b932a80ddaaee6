namespace Larkfield;

/// <summary>Repositions the sections of the item details whenever another item is shown, because their heights
/// differ.</summary>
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
