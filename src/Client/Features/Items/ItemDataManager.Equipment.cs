using RC;

namespace Larkfield;

// The items that the heroes wear: putting them on, taking them off, and choosing those to draw on a hero's model.
public partial class ItemDataManager
{
    /// <summary>The number of the equipment set that contains the skins, the pet and the mount.</summary>
    public const int CollectionSetting = -1;

    /// <summary>The types of gear that a hero can wear, one item of each, in the order of their slots.</summary>
    public static readonly string[] PartTypes =
        ["WEAPON", "BODY", "ACC_NECKRACE", "LEG", "ACC_EARRING", "HAND", "ACC_RING", "ACC_BRACELET"];

    static int SettingOf(rk.UnitInfo unit, int setting_idx) => setting_idx == 0 ? unit.EQUIP_SETTING_IDX : setting_idx;

    List<rk.UserItem> WornIn(int hero_idx, int setting_idx)
        => [.. Owned((Heroes?.getUnitEquipSet(setting_idx, $"{hero_idx}") ?? []).Select(entry => entry.ITEM_SEQ))];

    public Dictionary<long, rk.UserItem> getAllUnitEquipedItemDic(rk.UnitInfo unit, int setting_idx)
        => WornIn(unit.HERO_IDX, SettingOf(unit, setting_idx)).DistinctBy(worn => worn.ITEM_SEQ).ToDictionary(worn => worn.ITEM_SEQ);

    /// <summary>Returns the item of a type that the main hero wears: in the equipment set on display or, with
    /// `isCollection`, among the collection items, such as skins. Allocates nothing, because slots call it while their
    /// list scrolls.</summary>
    public rk.UserItem? getEquipedItemByItemType(int item_type_idx, bool isCollection)
    {
        var setting = isCollection ? CollectionSetting : ViewedSetting;
        foreach (var owned in userItemList)
            if (owned.ITEM_TYPE_IDX == item_type_idx && owned.SETTING_IDX_LIST?.Contains(setting) == true
                && Heroes?.IsWornByMainHero(owned.ITEM_SEQ, setting) == true)
                return owned;
        return null;
    }

    internal static int ViewedSetting
        => MainHero is { } hero ? hero.TEMP_EQUIP_SETTING_IDX >= 0 ? hero.TEMP_EQUIP_SETTING_IDX : hero.EQUIP_SETTING_IDX : 0;

    public List<rk.UserItem>? getAllUnitItemList(rk.UnitInfo? unit)
        => unit == null ? null : getAllUnitItemList(unit.UNIT_SEQ, unit.EQUIP_SETTING_IDX, unit.HERO_IDX);

    /// <summary>Returns all items that count towards a hero's stats in an equipment setting: gear, its crystals and
    /// random options, and runes.</summary>
    public List<rk.UserItem> getAllUnitItemList(long unit_seq, int set_idx, int hero_idx) =>
    [
        .. WornIn(hero_idx, set_idx).SelectMany(WithItsOptions),
        .. getEquipRuneList(unit_seq).Where(IsRune),
    ];

    // Returns the item, followed by its crystals and random options.
    IEnumerable<rk.UserItem> WithItsOptions(rk.UserItem owned)
        => HeldIn(getItemOptionList(owned.ITEM_SEQ)).Concat(HeldIn(getItemRandomOptionList(owned.ITEM_SEQ))).Prepend(owned);

    /// <summary>The worn "SKIN", "PET" or "RIDE" items, each followed by its random options.</summary>
    public List<rk.UserItem> getCollectionListOnUnit(rk.UnitInfo unit, string item_type) =>
    [
        .. Owned((Heroes?.getUnitEquipCollection(item_type, unit.HERO_IDX) ?? []).Select(entry => entry.ITEM_SEQ))
            .SelectMany(worn => HeldIn(getItemRandomOptionList(worn.ITEM_SEQ)).Prepend(worn)),
    ];

    public List<rk.UserItem> GetAllCollectionOnUnit(rk.UnitInfo unit)
        => [.. getCollectionListOnUnit(unit, "SKIN"), .. getCollectionListOnUnit(unit, "PET"),
            .. getCollectionListOnUnit(unit, "RIDE")];

    // --- Asking the server to put items on a hero, take them off or hide them

    public void attachItemToUnit(long unit_seq, rk.UserItem ui, int setting_idx, Action? cb)
    {
        var before = getEquipedItemByItemType(ui.ITEM_TYPE_IDX, ui.Row.IsCollection)?.ITEM_EQUIP_SCORE_SUM ?? 0;
        item.attach_item_to_unit(Server, unit_seq, ui.ITEM_SEQ, ui.Row.IsCollection ? CollectionSetting : setting_idx,
            OnCoveredReply<item.attach_item_to_unit_res>(reply
                => ReloadWorn(reply.newBattlePower, ui.ITEM_EQUIP_SCORE_SUM - before, false, cb)));
    }

    public void attachItemListToUnit(long unit_seq, long[] item_seq_list, int setting_idx, int pure_score, Action? cb)
        => item.attach_item_list_to_unit(Server, unit_seq, item_seq_list, setting_idx,
            OnCoveredReply<item.attach_item_list_to_unit_res>(reply => ReloadWorn(reply.newBattlePower, pure_score, true, cb)));

    public void detachItemFromUnit(rk.UserItem ui, long unit_seq, int setting_idx, Action? cb)
    {
        if (getUserItemInfo(ui.ITEM_SEQ) == null)
        {
            Toast(ERR_MSG[ERROR_TYPE.INVALID_INFO]);
            return;
        }
        item.detach_item_from_unit(Server, unit_seq, ui.Row.IsCollection ? CollectionSetting : setting_idx, ui.ITEM_SEQ,
            OnCoveredReply<item.detach_item_from_unit_res>(
                reply => ReloadWorn(reply.newBattlePower, -ui.ITEM_EQUIP_SCORE_SUM, false, cb)));
    }

    void ReloadWorn(int newBattlePower, int scoreGain, bool updateStat, Action? cb) => Reload(() =>
    {
        Heroes?.SetBattlePower(newBattlePower, scoreGain, updateStat, 0);
        // Until the sets are there, a screen's buttons offer the same again. In the open field, the player may be fighting.
        var uncover = IsInOpenField ? null : Cover();
        Heroes?.loadUnitEquipSetList(uncover + cb, newBattlePower, uncover + (() => SyncFailed(null)));
    });

    public void changeSkinHideToUnit(long unit_seq, rk.UserItem ui, int setting_idx, Action? cb)
        => item.change_skin_hide_to_unit(Server, unit_seq, ui.ITEM_SEQ, ui.IS_SKIN || ui.IS_PET ? CollectionSetting : setting_idx,
            OnReply<item.change_skin_hide_to_unit_res>(_ => Heroes?.loadUnitEquipSetList(cb, -1, () => SyncFailed(null))));

    // --- Items shown on a hero's model

    /// <summary>Returns the items that the hero wears in this equipment setting (0 for the current one), plus a default
    /// item for each visible part of the body that has none.</summary>
    public List<rk.UserItem> getItemListOnUnit(rk.UnitInfo unit, int setting_idx)
        => WithDefaults(unit.HERO_IDX, WornIn(unit.HERO_IDX, SettingOf(unit, setting_idx)));

    internal static List<rk.UserItem> WithDefaults(int hero_idx, List<rk.UserItem> worn)
    {
        foreach (var part in HeroProvider.getDrawingParts())
            if (!worn.Exists(ui => ui.Row.ITEM_TYPE == part))
                worn.Add(new()
                {
                    ITEM_IDX = MainDataProvider.getHeroProvider()?.getDefaultItem(hero_idx, part)
                        ?? 0, ITEM_TYPE_IDX = TypeId(part),
                });
        return worn;
    }

    /// <summary>Changes `equips`, a hero's gear, to the items to draw: skins that aren't hidden replace the gear that
    /// they cover. Returns the same list.</summary>
    public List<rk.UserItem> getDrawEquipList(List<rk.UserItem>? equips, List<rk.UserItem>? skins, rk.UnitInfo? unit)
    {
        if (equips == null)
            return [];
        MainDataProvider.getItemProvider()?.setItem(equips);
        foreach (var skin in (skins ?? []).Where(skin => skin is { ITEM_SEQ: > 0 }))
        {
            // The player can hide the skins that his hero wears. A skin that he is only trying on is always shown.
            var isWorn = skin.SETTING_IDX_LIST?.Contains(CollectionSetting) == true;
            var isShown = !isWorn || skin.getHideYN(unit) != "Y";
            string[] removed = (skin.Row.ITEM_TYPE, isShown) switch
            {
                ("SKIN_WEAPON", true) => ["WEAPON"],
                ("SKIN_BODY", true) => ["BODY", "LEG", "HAND"],
                ("SKIN_WEAPON" or "SKIN_BODY" or "PET", false) => [skin.Row.ITEM_TYPE!],
                _ => [],
            };
            equips.RemoveAll(worn => removed.Contains(worn.Row.ITEM_TYPE));
            if (isShown)
                equips.Add(skin);
        }
        return equips;
    }

    /// <summary>Returns the ids of the items and the weapon effect to show on a model.</summary>
    public int[] getItemArrayOnUnit(rk.UnitInfo? unit, List<rk.UserItem> items, int weapon_eff)
        // A pet and a mount have models of their own, and nobody sees an option.
        => [.. items.OfType<rk.UserItem>().Where(ui => ui.Row.ITEM_TYPE is not ("PET" or "RIDE" or "RANDOM_OPTION"))
            .Select(ui => ui.ITEM_IDX), .. weapon_eff > 0 ? [weapon_eff] : Array.Empty<int>()];

    public int GetWeaponEff(int hero_idx, List<rk.UserItem>? userItemList)
        => userItemList?.Find(ui => ui.Row.ITEM_TYPE is "WEAPON" or "SKIN_WEAPON") is { } weapon
            ? GetWeaponEff(hero_idx, weapon.TIER) : 0;

    public int GetWeaponEff(int hero_idx, int tier) => hero_idx == 0 ? 0
        : MainDataProvider.getWeaponEffProvider()?.GetEffList(hero_idx, "TIER", tier).MaxBy(row => row.PRIORITY)?.NAME_IDX ?? 0;

    public int[] getDefaultEquipIdxes(int hero_idx) => MainDataProvider.getHeroProvider()?.getInfo(hero_idx) is { } row
        ? [row.EQUIP_WEAPON_IDX, row.EQUIP_BODY_IDX, row.EQUIP_HAND_IDX, row.EQUIP_LEG_IDX] : [];

    public IEnumerable<int> getEquipIdxesByGrade(int hero_idx, string grade)
        => (MainDataProvider.getItemProvider()?.getItemListByGrade(hero_idx, grade) ?? []).Select(row => row.ITEM_IDX);
}
