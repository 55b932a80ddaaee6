namespace Larkfield;

/// <summary>Provides the bonuses of item sets. A set has several steps, depending on how many of its pieces are
/// worn.</summary>
public class ItemSetEffectProvider : DataProviderDicInt<rk.ItemSetEffect>
{
    Dictionary<int, List<rk.ItemSetEffect>> set_dic = [];

    public override string RESOURCE_NAME => "ITEM_SET_EFFECT";

    public override void ThreadInit()
    {
        base.ThreadInit();
        set_dic = list.GroupBy(step => step.ITEM_SET_EFFECT_IDX).ToDictionary(set => set.Key,
            set => set.OrderBy(step => step.CNT).ToList());
    }

    /// <summary>Returns the bonuses of an item set, sorted by the number of worn pieces that each requires. Returns
    /// null if the set has none.</summary>
    public List<rk.ItemSetEffect>? getItemSetEffectList(int item_set_effect_idx)
        => set_dic.GetValueOrDefault(item_set_effect_idx);

    /// <summary>Returns the bonuses for wearing `cnt` items of a set: the highest one reached, and those lower ones
    /// that are added to it.</summary>
    public List<rk.ItemSetEffect> getItemSetEffect(int item_set_effect_idx, int cnt)
    {
        var reached = (getItemSetEffectList(item_set_effect_idx) ?? []).FindAll(step => step.CNT >= 0 && step.CNT <= cnt);
        return [.. reached.SkipLast(1).Where(step => step.ACCUMULATE_YN == "Y"), .. reached.TakeLast(1)];
    }

    public List<rk.ItemSetEffect> getItemSetEffectList(IEnumerable<rk.UserItem> itemList)
        => [.. itemList.GroupBy(worn => worn.ITEM?.ITEM_SET_EFFECT_IDX ?? 0)
            .SelectMany(set => getItemSetEffect(set.Key, set.Count()))];

    public int getItemSetEffectScore(IEnumerable<rk.UserItem> itemList)
        => getItemSetEffectList(itemList).Sum(step => step.EQUIP_SCORE);
}
