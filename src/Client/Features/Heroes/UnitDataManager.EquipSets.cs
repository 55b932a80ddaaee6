using RC;

namespace Larkfield;

// The items that each hero wears. Equipment belongs to numbered settings of the bag named by the hero's index; skins,
// pet and ride to setting -1 of the bag "COL_" + index.
public partial class UnitDataManager
{
    public const int EQUIP_PART_MIN = 1, EQUIP_PART_MAx = 8;
    public const int SKIN_PART_MIN = 101, SKIN_PART_MAX = 105, PET_PART = 201, RIDE_PART = 202;
    const int CollectionSetting = -1;
    const string CollectionBag = "COL_";

    // The settings by bag, then by number.
    Dictionary<string, Dictionary<int, List<rk.UnitEquipSet>>> set_dic = [];

    // The settings that hold an item, by its seq.
    Dictionary<long, List<int>> set_check_setting_idx = [];

    // The main hero's bag. Allocates nothing, for ToString keeps the texts of numbers below 300; an interpolated text
    // would be a new one.
    string MainBag => getMainUnit().HERO_IDX.ToString();

    /// <summary>Loads the settings. After an error `failed` runs instead of `cb`.</summary>
    public void loadUnitEquipSetList(Action? cb, int newBattlePower = 0, Action? failed = null)
    {
        if (mainUnitSeq == 0)
        {
            cb?.Invoke();
            return;
        }
        unit.get_unit_equip_set_list(Server, OnReply<unit.get_unit_equip_set_list_res>(reply =>
        {
            IndexEquipSets(reply.list ?? []);
            loadUnitInfo(mainUnitSeq, () =>
            {
                ClearEquipSetStat();
                TellEquipSetChanged(cb);
            }, failed);
        }, failed));
    }

    void IndexEquipSets(rk.UnitEquipSet[] entries)
    {
        set_dic = [];
        set_check_setting_idx = [];
        foreach (var entry in entries)
        {
            if (!set_dic.TryGetValue(entry.INVEN_TYPE ?? "", out var bag))
                set_dic[entry.INVEN_TYPE ?? ""] = bag = [];
            VLUtil.AddDicList(bag, entry.SETTING_IDX, entry);
            VLUtil.AddDicList(set_check_setting_idx, entry.ITEM_SEQ, entry.SETTING_IDX);
        }
    }

    void TellEquipSetChanged(Action? cb)
    {
        onUnitEquipSetChanged.Raise();
        onItemListReloadData.Raise();
        cb?.Invoke();
    }

    bool isChangingSet;

    /// <summary>Makes a setting the active one. A second click before the reply changes nothing.</summary>
    public void updateUnitEquipSet(long unit_seq, int set_idx, Action? cb)
    {
        if (isChangingSet)
            return;
        isChangingSet = true;
        var gain = WornScore(set_idx) - WornScore(0);
        unit.update_equip_set(Server, unit_seq, set_idx, OnReply<unit.update_equip_set_res>(reply =>
        {
            isChangingSet = false;
            SetBattlePower(reply.newBattlePower, gain, false, 0);
            getMainUnit().EQUIP_SETTING_IDX = set_idx;
            dicEquipSetStat.Remove(set_idx);   // its items may have changed while another set was the active one
            updateUnitList(() => TellEquipSetChanged(cb));
        }, () => isChangingSet = false));
    }

    // The score of what the main hero wears in a setting; 0 is the active one.
    int WornScore(int setting) => MainDataManager.itemMgr?.getAllUnitEquipedItemDic(getMainUnit(), setting).Values
        .Sum(item => item.ITEM_EQUIP_SCORE_SUM) ?? 0;

    List<rk.UnitEquipSet>? Entries(string bag, int setting) => set_dic.GetValueOrDefault(bag)?.GetValueOrDefault(setting);

    /// <summary>The items of a setting: the stored list, with an empty entry added for each part that nothing fills.
    /// Without a bag the main hero's is meant.</summary>
    public List<rk.UnitEquipSet> getUnitEquipSet(int set_idx, string? inven_type = null)
    {
        var bag = inven_type ?? MainBag;
        if (Entries(set_idx < 0 ? CollectionBag + bag : bag, set_idx) is not { } entries)
            return [];
        if (set_idx >= 0)
            FillParts(entries, set_idx, EQUIP_PART_MIN, EQUIP_PART_MAx);
        return entries;
    }

    static void FillParts(List<rk.UnitEquipSet> entries, int setting, int first, int last)
    {
        for (var part = first; part <= last; part++)
            if (!entries.Exists(entry => entry.PART_IDX == part))
                entries.Add(new() { SETTING_IDX = setting, PART_IDX = part });
    }

    // The hero's skins, pet and ride; hero 0 is the main hero.
    List<rk.UnitEquipSet>? CollectionOf(int hero_idx)
        => Entries(CollectionBag + (hero_idx == 0 ? MainBag : $"{hero_idx}"), CollectionSetting);

    /// <summary>A new list with an entry for every part of "SKIN", "PET" or "RIDE"; null for a hero without a
    /// collection bag.</summary>
    public List<rk.UnitEquipSet>? getUnitEquipCollection(string? item_type, int hero_idx = 0)
    {
        var (first, last) = item_type switch
        {
            "SKIN" => (SKIN_PART_MIN, SKIN_PART_MAX),
            "PET" => (PET_PART, PET_PART),
            "RIDE" => (RIDE_PART, RIDE_PART),
            _ => (0, 0),
        };
        var entries = CollectionOf(hero_idx)?.FindAll(entry => entry.PART_IDX >= first && entry.PART_IDX <= last);
        if (entries != null)
            FillParts(entries, CollectionSetting, first, last);
        return entries;
    }

    public bool HasRide(int hero_idx = 0) => CollectionOf(hero_idx)?.Find(entry => entry.PART_IDX == RIDE_PART)?.ITEM_SEQ > 0;

    /// <summary>The entry for one part: an empty one when the setting is unknown or empty, null when it only lacks this
    /// part.</summary>
    public rk.UnitEquipSet? getUnitEquipItem(int set_idx, int part_idx, string? inven_type = null)
    {
        var bag = inven_type ?? (part_idx >= SKIN_PART_MIN ? CollectionBag + MainBag : MainBag);
        return Entries(bag, set_idx) is { Count: > 0 } entries ? entries.Find(entry => entry.PART_IDX == part_idx) : new();
    }

    /// <summary>Whether the main hero wears the item in a setting. Allocates nothing for gear.</summary>
    internal bool IsWornByMainHero(long item_seq, int set_idx)
    {
        foreach (var entry in Entries(set_idx < 0 ? CollectionBag + MainBag : MainBag, set_idx) ?? [])
            if (entry.ITEM_SEQ == item_seq)
                return true;
        return false;
    }

    public int getUnitEquipSetCnt(string? inven_type = null) => set_dic.GetValueOrDefault(inven_type ?? MainBag)?.Count ?? 0;
    public bool IsInUnitEquipSet(long item_seq) => set_check_setting_idx.ContainsKey(item_seq);
    public List<int>? getSettingIdxByItemSeq(long item_seq) => set_check_setting_idx.GetValueOrDefault(item_seq);

    public bool IsInMainEquipSet(long item_seq)
        => getSettingIdxByItemSeq(item_seq)?.Contains(getMainUnit().EQUIP_SETTING_IDX) == true;
}
