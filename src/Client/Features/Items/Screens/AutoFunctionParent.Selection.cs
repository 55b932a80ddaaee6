namespace Larkfield;

// The slots that are selected for a bulk sale. The selection is static, because all screens share it and the slots'
// properties read it.
public partial class AutoFunctionParent : Component
{
    /// <summary>The slots selected for a bulk sale, in the order of their selection.</summary>
    public static List<rk.InvenSlot> selectList { get; } = [];

    /// <summary>How many items are selected in each slot, by `INVEN_KEY`.</summary>
    public static readonly Dictionary<string, int> countDic = [];

    public static void AddOrUpdate(string key, int value)
    {
        if ((countDic[key] = countDic.GetValueOrDefault(key) + value) < 1)
            countDic.Remove(key);
    }

    /// <summary>Returns the items selected for a bulk sale, as the server expects them: the count of each item, by its
    /// `STACK_TYPE` and `SAVE_KEY`.</summary>
    public static Dictionary<string, Dictionary<long, int>> getDicType() => selectList.Where(slot => slot.IS_AUTO_ITEM)
        .GroupBy(slot => slot.ITEM.STACK_TYPE ?? "")
        .ToDictionary(kind => kind.Key, kind => kind.GroupBy(slot => slot.USER_ITEM.SAVE_KEY)
            .ToDictionary(stack => stack.Key, stack => stack.Sum(slot => slot.AUTO_TMP_INVEN_CNT)));

    [ResetAt(Moment.Title)]
    static void ClearSelection()
    {
        selectList.Clear();
        countDic.Clear();
    }
}
