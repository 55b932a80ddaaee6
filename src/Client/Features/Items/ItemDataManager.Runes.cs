using RC;

namespace Larkfield;

// Runes. A hero wears them independently of its equipment sets. A worn rune is in the bag "USE", and its OWNER_UNIT_SEQ
// is the hero's.
public partial class ItemDataManager
{
    public void addRuneToUnit(long rune_item_seq, long unit_seq, Action? cb)
        => item.attach_rune_to_unit(Server, unit_seq, rune_item_seq, OnCoveredReply<item.attach_rune_to_unit_res>(
            reply => FinishRunes(reply.newBattlePower, getUserItemInfo(rune_item_seq)?.ITEM_EQUIP_SCORE_SUM ?? 0, cb)));

    /// <summary>Removes a rune from its hero. `cb_cancel` runs when the player can't pay the price.</summary>
    public void removeRuneFromUnit(long rune_item_seq, Action? cb_cancel, Action? cb)
    {
        if (getUserItemInfo(rune_item_seq) is not { } rune
            || !CostUtil.checkCostAndGo(rune.Row.TAKE_OFF_COST_TYPE, rune.Row.TAKE_OFF_COST_VALUE))
        {
            cb_cancel?.Invoke();
            return;
        }
        item.detach_rune_from_unit(Server, rune_item_seq, OnCoveredReply<item.detach_rune_from_unit_res>(
            reply => FinishRunes(reply.newBattlePower, -rune.ITEM_EQUIP_SCORE_SUM, cb)));
    }

    public void removeAllRuneFromUnit(Action? cb)
    {
        var score = getEquipedRuneList().Sum(rune => rune.ITEM_EQUIP_SCORE_SUM);
        item.detach_all_rune_from_unit(Server,
            OnCoveredReply<item.detach_all_rune_from_unit_res>(reply => FinishRunes(reply.newBattlePower, -score, cb)));
    }

    void FinishRunes(int newBattlePower, int scoreGain, Action? cb)
    {
        Heroes?.SetBattlePower(newBattlePower, scoreGain, false, 0);
        updateItemList(() =>
        {
            Heroes?.UpdateEquipSetStat(newBattlePower);
            cb?.Invoke();
        }, true, true);
    }

    static bool IsRune(rk.UserItem ui) => ui.Row.IsOfFamily("RUNE_");

    // --- Finding and counting the runes that a hero wears

    public List<rk.UserItem> getEquipRuneList(long unit_seq)
        => userItemList.FindAll(owned => owned.INVEN_TYPE == InUseBag && owned.OWNER_UNIT_SEQ == unit_seq);

    public List<rk.UserItem> getEquipedRuneList()
        => getEquipRuneList(MainHero?.UNIT_SEQ ?? -1).FindAll(rune => rune.Row.ITEM_TYPE is "RUNE_ATTACK" or "RUNE_DEFENCE");

    public int getEquipedRuneAttackCnt() => getEquipedRuneList().Count(rune => rune.Row.ITEM_TYPE == "RUNE_ATTACK");
    public int getEquipedRuneDefenceCnt() => getEquipedRuneList().Count(rune => rune.Row.ITEM_TYPE == "RUNE_DEFENCE");

    // --- Runes in the main bag

    public List<rk.UserItem> getRuneList() => InMainBag(owned => IsRune(owned) && owned.OWNER_UNIT_SEQ == 0);
    public List<rk.UserItem> getRuneListByGrade(string? grade) => getRuneList().FindAll(rune => rune.Row.ITEM_GRADE == grade);
    public List<rk.UserItem> getRuneListByGradeItemType(string? grade) => getRuneListByGrade(grade);
    public List<rk.UserItem> getInvenSlotRuneListByType(string? item_type) => getEquipInvenSlotListByItemType(item_type);
    public List<rk.InvenSlot> getInvenSlotRuneListByType2(string? item_type)
        => [.. MainSlots.Where(slot => slot.ITEM.ITEM_TYPE == item_type)];

    public int getRuneAttackCnt() => CountOfType("RUNE_ATTACK");
    public int getRuneDeffenceCnt() => CountOfType("RUNE_DEFENCE");

    public int getNoUseRuneCnt(int grade) => InMainBag(owned => IsRune(owned) && owned.Row.GRADE == grade).Count;
    public int getNoUseRune1Cnt() => getNoUseRuneCnt(1);
    public int getNoUseRune2Cnt() => getNoUseRuneCnt(2);
    public int getNoUseRune3Cnt() => getNoUseRuneCnt(3);
    public int getNoUseRune4Cnt() => getNoUseRuneCnt(4);
    public int getNoUseRune5Cnt() => getNoUseRuneCnt(5);
    public int getNoUseRune6Cnt() => getNoUseRuneCnt(6);

    // --- Materia pages. The game doesn't use them, so no hero has any. But layouts and scripts can call these
    // methods.

    public rk.UserItem? getMateriaPage(rk.UnitInfo? unit) => null;
    public List<rk.UserItem>? getMateriaPageList(rk.UnitInfo? unit) => null;
    public rk.UserItem? getCurrentMateriaPage() => null;
    public List<rk.UserItem>? getCurrentMateriaPageList() => null;
    public rk.UserItem? getCurrentMateriaPageListByNum(int num) => null;
    public bool resetMateriaPage(rk.UserItem? page) => true;

    public int getCurrentMateriaCountByType(string? type)
    {
        Log.Error("materia page is null");
        return 0;
    }

    public List<rk.UserItem> getMateriaListOnPageByType(rk.UserItem? page, string? type) => page == null ? []
        : userItemList.FindAll(
            owned => owned.PARENT_SEQ == page.ITEM_SEQ && (string.IsNullOrEmpty(type) || owned.Row.ITEM_TYPE == type));

    public List<rk.UserItem> getMateriaListOnPage(rk.UserItem? page) => getMateriaListOnPageByType(page, "");

    /// <summary>Returns an item of the given type that is inserted into the item `page`. `num` is its position among
    /// them, counted from 1.</summary>
    public rk.UserItem? getMateriaListOnPageByTypeAndNum(rk.UserItem? page, string? type, int num)
        => getMateriaListOnPageByType(page, type).ElementAtOrDefault(num - 1);

    public List<rk.UserItem> getMateriaListByType(string? types)
        => getItemListByType(types).FindAll(owned => owned.PARENT_SEQ == 0);

    public int getMateriaLimitByType(string? type) => type switch
    {
        "MATERIA_DARK" or "MATERIA_LIGHT" => SettingProvider.GlobalSetting.MAX_MATERIA_LIGHT,
        "MATERIA_EARTH" or "MATERIA_FROZEN" or "MATERIA_FLAME" or "MATERIA_WIND"
            => SettingProvider.GlobalSetting.MAX_MATERIA_ELEMENT,
        _ => 0,
    };
}
