namespace Larkfield;

// The forge's selection: the mode, the target, and how many of each item are picked. It is static, because all forge
// screens share it and the properties of items read it.
public partial class MakeComposeParent : Component
{
    /// <summary>The current forge mode. Empty while no forge screen is open.</summary>
    public static string tabName = "";

    /// <summary>How many pieces of each item the player has chosen for the forge, by the item's `STACK_TYPE` and
    /// `SAVE_KEY`.</summary>
    public static readonly Dictionary<string, Dictionary<long, int>> countDic = [];

    protected static rk.UserItem target = ItemDataManager.EMPTY;

    /// <summary>The item to be forged, or the empty item if none is selected.</summary>
    public static rk.UserItem mainTarget => target;

    /// <summary>Selects the item that the forge works on, in place of the previous one.</summary>
    public static void setMainTarget(rk.UserItem? t)
    {
        if (target.ITEM_SEQ != 0)
            AddOrUpdate(target.STACK_TYPE, target.SAVE_KEY, -1);
        target = t ?? ItemDataManager.EMPTY;
        if (target.ITEM_SEQ != 0)
            AddOrUpdate(target.STACK_TYPE, target.SAVE_KEY, 1);
    }

    public static int getCnt(string? key1, long key2) => countDic.GetValueOrDefault(key1 ?? "")?.GetValueOrDefault(key2) ?? 0;

    public static void AddOrUpdate(string? stack_type, long key, int value)
    {
        var count = getCnt(stack_type, key) + value;
        if (countDic.TryGetValue(stack_type ?? "", out var counts))
        {
            if (count < 1)
                counts.Remove(key);
            else
                counts[key] = count;
        }
        else if (count > 0)
            countDic[stack_type ?? ""] = new() { [key] = count };
    }

    [ResetAt(Moment.Title)]
    static void ClearSelection()
    {
        (tabName, target) = ("", ItemDataManager.EMPTY);
        countDic.Clear();
    }
}
