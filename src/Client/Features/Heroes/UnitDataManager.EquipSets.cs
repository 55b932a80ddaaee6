using RC;

namespace Larkfield;

// The items that each hero wears, in several equipment sets. Skins, pets and rides are stored in a set of their own.
public partial class UnitDataManager
{
    public const int EQUIP_PART_MIN = 1, EQUIP_PART_MAx = 8;
    public const int SKIN_PART_MIN = 101, SKIN_PART_MAX = 105, PET_PART = 201, RIDE_PART = 202;
    const int CollectionSetting = -1;
    const string CollectionBag = "COL_";

    // The equipment sets of all heroes, by bag name and set number.
    Dictionary<string, Dictionary<int, List<rk.UnitEquipSet>>> set_dic = [];

    // For each worn item, by its ITEM_SEQ: the numbers of the equipment sets that contain it.
    Dictionary<long, List<int>> set_check_setting_idx = [];

    // The name of the main hero's bag. Allocates nothing, because `ToString` caches the texts of small numbers. An
    // interpolated string would be a new one each time.
    string MainBag => getMainUnit().HERO_IDX.ToString();

    /// <summary>Loads the heroes' equipment sets. Calls `failed` instead of `cb` after an error.</summary>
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

    /// <summary>Switches the hero to another equipment set. Ignores further calls until the server has
    /// replied.</summary>
    public void updateUnitEquipSet(long unit_seq, int set_idx, Action? cb)
    {
        if (isChangingSet)
            return;
        isChangingSet = true;
        var (gain, uncover) = (WornScore(set_idx) - WornScore(0), Cover());
        unit.update_equip_set(Server, unit_seq, set_idx, OnReply<unit.update_equip_set_res>(reply =>
        {
            isChangingSet = false;
            SetBattlePower(reply.newBattlePower, gain, false, 0);
            getMainUnit().EQUIP_SETTING_IDX = set_idx;
            // Discard the cached stats of this equipment set: its items may have changed while the hero wore another
            // one.
            dicEquipSetStat.Remove(set_idx);
            updateUnitList(uncover + (() => TellEquipSetChanged(cb)), uncover);
        }, uncover + (() => isChangingSet = false)));
    }

    // Returns the total score of the items in one of the main hero's equipment sets. 0 is the set that the hero wears
    // now.
    int WornScore(int setting) => MainDataManager.itemMgr?.getAllUnitEquipedItemDic(getMainUnit(), setting).Values
        .Sum(item => item.ITEM_EQUIP_SCORE_SUM) ?? 0;

    List<rk.UnitEquipSet>? Entries(string bag, int setting) => set_dic.GetValueOrDefault(bag)?.GetValueOrDefault(setting);

    /// <summary>Returns the gear in one of a hero's equipment sets, with an empty record for each slot where nothing is
    /// worn. `inven_type` is the hero's `HERO_IDX` as text; null means the main hero.</summary>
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

    // Returns the hero's skins, pet and ride. 0 means the main hero.
    List<rk.UnitEquipSet>? CollectionOf(int hero_idx)
        => Entries(CollectionBag + (hero_idx == 0 ? MainBag : $"{hero_idx}"), CollectionSetting);

    /// <summary>Returns the hero's equipment entries of the type "SKIN", "PET" or "RIDE", with an empty entry for each
    /// slot where nothing is worn. Null if the hero has no entries of any of these types.</summary>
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

    /// <summary>Returns the item that is equipped in one slot of an equipment set, such as the weapon.</summary>
    public rk.UnitEquipSet? getUnitEquipItem(int set_idx, int part_idx, string? inven_type = null)
    {
        var bag = inven_type ?? (part_idx >= SKIN_PART_MIN ? CollectionBag + MainBag : MainBag);
        return Entries(bag, set_idx) is { Count: > 0 } entries ? entries.Find(entry => entry.PART_IDX == part_idx) : new();
    }

    /// <summary>Whether the item belongs to this equipment set of the main hero.</summary>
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
