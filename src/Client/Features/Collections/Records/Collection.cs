using Larkfield;

namespace rk;

public partial class Collection
{
    List<int>? item_idx_list;
    List<Item>? collect_item_list;

    public List<int> ITEM_IDX_LIST => item_idx_list ??= [.. COL_ITEM_IDX_LIST ?? []];
    public List<Item>? COLLECT_ITEM_LIST
    {
        get => collect_item_list ??= MainDataProvider.getItemProvider()?.getItemListByIdx(ITEM_IDX_LIST);
        set => collect_item_list = value;
    }

    public Item? SORT_ITEM { get => field ??= COLLECT_ITEM_LIST?.FirstOrDefault(); set; }

    /// The kind of the first item, then its grade.
    public int SORT_IDX => SORT_ITEM is not { } first ? 0 : first.GRADE + first.ITEM_TYPE switch
    {
        "PET" => 200,
        "RIDE" => 300,
        { } type when type.StartsWith("SKIN_", StringComparison.Ordinal) => 100,
        _ => 0,
    };
}
