namespace Larkfield;

/// <summary>Repositions the sections of the item details whenever an item is shown or has changed, because their heights
/// differ. The details of another item begin at their top.</summary>
public class ItemDetailsTable : Component
{
    DataMapper? mapper;
    long shownSeq;

    protected override void OnEnabled()
    {
        shownSeq = 0;
        (mapper = GetComponentAbove<DataMapper>()).OrNull()?.addEvent(LayOut);
        LayOut();
    }

    protected override void OnDisabled() => mapper.OrNull()?.removeEvent(LayOut);

    void LayOut()
    {
        if (GetComponent<Table>() is not { } table)
            return;
        table.Reposition();
        var seq = mapper.OrNull()?.getData<rk.UserItem>()?.ITEM_SEQ ?? 0;
        if (seq == 0 || seq != shownSeq)
            VLUtil.ResetPosition(table);
        else
            GetComponentAbove<ScrollView>().OrNull()?.RestrictWithinBounds(instant: true);
        shownSeq = seq;
    }
}
