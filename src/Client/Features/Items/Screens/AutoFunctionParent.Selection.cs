namespace Larkfield;

// The slots that are picked for a bulk sale. There is one selection for all screens, and the slots' properties read it.
public partial class AutoFunctionParent : Component
{
    /// <summary>The picked slots, in the order of picking.</summary>
    public static List<rk.InvenSlot> selectList { get; } = [];

    /// <summary>How many are picked of each slot, by INVEN_KEY; at least 1.</summary>
    public static readonly Dictionary<string, int> countDic = [];

    public static void AddOrUpdate(string key, int value)
    {
        if ((countDic[key] = countDic.GetValueOrDefault(key) + value) < 1)
            countDic.Remove(key);
    }

    /// <summary>The selection for the server: counts by stack type and save key.</summary>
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
