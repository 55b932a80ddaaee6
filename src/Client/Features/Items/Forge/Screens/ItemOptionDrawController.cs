namespace Larkfield;

public enum OPTION_TYPE { ALL, ORIGINAL, EXTRA, RAND, ORIGINAL_EXTRA, NONE }

/// <summary>Shows an item's options in a table, with one slot for each. Also works while its object is
/// hidden.</summary>
public class ItemOptionDrawController : Component
{
    public OPTION_TYPE option_type = OPTION_TYPE.ORIGINAL;
    public Table? OptionGrid;
    public string OptionSlotName = "ItemOptionSlotR", ExtraOptionSlotName = "ItemExtraOptionSlotR",
        RandomOptionSlotName = "ItemRandOptSlotR";

    public void setData(rk.UserItem? userItem)
    {
        if (userItem != null)
            GetComponent<DataMapper>().OrNull()?.setData(userItem);
        Draw(userItem);
    }

    public void setData2(rk.UserItem? userItem, bool setOnEnable) => setData(userItem);
    public void setItem() => Draw(this.Bound<rk.UserItem>());

    void Draw(rk.UserItem? userItem)
    {
        if (userItem is not { ITEM_SEQ: not 0 } || !OptionGrid.Alive())
            return;
        VLUtil.DestroyAllChildren(OptionGrid);
        if (option_type is OPTION_TYPE.ALL or OPTION_TYPE.ORIGINAL_EXTRA or OPTION_TYPE.ORIGINAL)
            AddSlots(OptionSlotName, userItem.ORIGINAL_OPTIONS);
        if (option_type is OPTION_TYPE.ALL or OPTION_TYPE.ORIGINAL_EXTRA or OPTION_TYPE.EXTRA)
            AddSlots(ExtraOptionSlotName, userItem.EXTRA_OPTIONS);
        if (option_type is OPTION_TYPE.ALL or OPTION_TYPE.RAND)
            AddSlots(RandomOptionSlotName, userItem.RAND_OPTIONS ?? []);
        LayOut(OptionGrid);
        if (OptionGrid.Object.Parent.OrNull()?.GetComponent<Table>() is { } outer)
            LayOut(outer);
    }

    void AddSlots(string template, IEnumerable<object> options)
    {
        foreach (var option in options)
            PrefabMananger.SlotInstantiateToParentLocalZero(template, OptionGrid!.Transform).Bind(option);
    }

    static void LayOut(Table table)
    {
        table.Reposition();
        VLUtil.ResetPosition(table);
    }
}
