using RC;

namespace Larkfield;

// Crystals and the gear sockets that hold them. A crystal in a socket is in the bag "USE".
public partial class ItemDataManager
{
    public int SELECTED_CRYSTAL_SLOT_IDX = -1;
    bool attach_ing, detach_ing;

    public int getSelectedCrystalSlot() => SELECTED_CRYSTAL_SLOT_IDX;
    public void setSelectedCrystalSlot(int slot_idx) => SELECTED_CRYSTAL_SLOT_IDX = slot_idx;

    /// <summary>Returns the type of crystal that fits the item, or an empty text if the item isn't gear.</summary>
    public string getCrystalType(rk.UserItem? ui) => ui?.Row switch
    {
        { IS_WEAPON: true } => "CRYSTAL_WEAPON",
        { IS_ARMOR: true } => "CRYSTAL_ARMOR",
        { IS_ACCESSORY: true } => "CRYSTAL_ACCESSORY",
        _ => "",
    };

    public string GetCrystalBGSprite(string? condition) => rk.UserItemOpt.FrameOf(condition);

    // --- Putting crystals into the sockets of gear, and taking them out

    public void attachCrystalToItem(rk.UserItemOpt? temp, long opt_seq, long item_seq, Action? cb)
    {
        if (attach_ing)
            return;
        attach_ing = true;
        item.attach_crystal_to_item(Server, opt_seq, item_seq, OnCoveredReply<item.attach_crystal_to_item_res>(reply =>
        {
            if (!reply.ret)
                return;
            var crystal = getUserItemInfo(item_seq);
            if (getUserItemOpt(opt_seq) is { } socket)
            {
                socket.OPT_ITEM_SEQ = item_seq;
                if (crystal != null)
                    (crystal.PARENT_SEQ, crystal.INVEN_TYPE) = (socket.ITEM_SEQ, InUseBag);
            }
            FinishSocket(reply.newBattlePower, crystal?.ITEM_EQUIP_SCORE_SUM ?? 0, cb);
        }, ended: () => attach_ing = false));
    }

    /// <summary>Takes a crystal out of a socket. `cb_cancel` runs if the client rejects the action without asking the
    /// server.</summary>
    public void detachCrystalFromItem(rk.UserItemOpt? temp, long opt_seq, Action? cb_cancel, Action? cb)
    {
        if (detach_ing || getUserItemOpt(opt_seq) is not { MAIN_ITEM: { } gear, OPTION_ITEM: { } crystal } socket)
            return;
        if (!MayDetach(gear, crystal))
        {
            cb_cancel?.Invoke();
            return;
        }
        detach_ing = true;
        item.detach_crystal_from_item(Server, opt_seq, OnCoveredReply<item.detach_crystal_from_item_res>(reply =>
        {
            if (!reply.ret)
                return;
            (crystal.PARENT_SEQ, crystal.INVEN_TYPE, socket.OPT_ITEM_SEQ) = (0, MainBag, 0);
            UpdateEquipScore(gear);
            FinishSocket(reply.newBattlePower, -crystal.ITEM_EQUIP_SCORE_SUM, cb);
        }, ended: () => detach_ing = false));
    }

    bool MayDetach(rk.UserItem gear, rk.UserItem crystal)
    {
        if (crystal.PARENT_SEQ == 0)
            Toast(ERR_MSG[ERROR_TYPE.CRYSTAL_INVALID_INFO]);
        else if (!isAddibleInven(gear.ITEM_IDX, 1, MainBag))
            Toast(ERR_MSG[ERROR_TYPE.NO_INVEN_SLOT]);
        else
            return CostUtil.checkCostAndGo(crystal.Row.TAKE_OFF_COST_TYPE, DetachCost(crystal.Row));
        return false;
    }

    internal int DetachCost(rk.Item crystal)
        => getVipReduceItemValue("V_DETACH_CRYSTAL_COST_REDUCE", crystal.TAKE_OFF_COST_VALUE);

    void FinishSocket(int newBattlePower, int scoreGain, Action? cb)
    {
        Heroes?.SetBattlePower(newBattlePower, scoreGain, true, 0);
        Reload(() =>
        {
            cb?.Invoke();
            TellGearChanged();
        });
    }

    static void TellGearChanged()
    {
        Heroes?.Fire("onUnitEquipSetChanged");
        Heroes?.Fire("onItemListReloadData");
    }

    // --- Lists and counts of crystals and other items. They cover the main bag unless stated otherwise

    static bool IsCrystal(rk.UserItem ui) => ui.Row.IsOfFamily("CRYSTAL_");
    int CountOfType(string type) => InMainBag(owned => owned.Row.ITEM_TYPE == type).Count;

    public List<rk.UserItem> getCrystalList() => InMainBag(IsCrystal);
    public List<rk.UserItem> getCrystalListByGrade(string? grade) => getCrystalList().FindAll(ui => ui.Row.ITEM_GRADE == grade);
    public List<rk.UserItem> getCrystalListByGradeItemType(string? grade)
        => getCrystalListByGrade(grade).FindAll(ui => ui.OWNER_UNIT_SEQ == 0);

    /// <summary>Returns the crystals from all bags that fit the item and aren't in a socket.</summary>
    public List<rk.UserItem> getCrystalListByItem(long item_seq)
    {
        var type = getCrystalType(getUserItemInfo(item_seq));
        return userItemList.FindAll(owned => owned.Row.ITEM_TYPE == type && owned.PARENT_SEQ == 0);
    }

    public List<rk.UserItem> getCrystalListByOption(rk.UserItemOpt opt)
    {
        var type = getCrystalType(opt.MAIN_ITEM);
        return InMainBag(owned => owned.Row.ITEM_TYPE == type && opt.Accepts(owned.Row));
    }

    public List<rk.InvenSlot> getCrystalInvenListByOption(rk.UserItemOpt opt)
        => getInvenSlotListByItemTypes(getCrystalType(opt.MAIN_ITEM)).FindAll(slot => opt.Accepts(slot.ITEM));

    /// <summary>Returns the slots whose item has a certain grade and a type with a certain prefix. `type_grade`
    /// contains prefix and grade, separated by a comma.</summary>
    public List<rk.InvenSlot> getInvenSlotCrystalRuneListSort(string? type_grade)
    {
        var (prefix, grade) = Pair(type_grade);
        return [.. MainSlots.Where(slot => slot.ITEM.IsOfFamily(prefix) && slot.ITEM.ITEM_GRADE == grade)];
    }

    /// <summary>Returns the slots whose item has exactly this type and grade, which `type_grade` separates by a
    /// comma.</summary>
    public List<rk.InvenSlot> getInvenSlotCrystalRuneListSort2(string? type_grade)
    {
        var (type, grade) = Pair(type_grade);
        return [.. MainSlots.Where(slot => slot.ITEM.ITEM_TYPE == type && slot.ITEM.ITEM_GRADE == grade)];
    }

    /// <summary>Returns the gear in a tab that has an empty socket.</summary>
    public List<rk.InvenSlot> getInvenSlotEnableAttachCrystal(string? tab_type)
        => getInvenSlotListByTabType(tab_type).FindAll(slot => slot.USER_ITEM.AVAIL_ATTACH_CRYSTAL);

    public List<rk.UserItem> getCrystalListOnItem(long item_seq) => [];
    public List<rk.UserItem> getCrystalListOnItemWithSelected(long item_seq) => [.. selectedItemList];
    public bool isCrystalOnItem(rk.UserItem ui) => ui.PARENT_SEQ > 0;

    public int getCrystalCountOnItem(long item_seq)
        => getItemOptionList(item_seq)?.Count(socket => socket is { OPT_ITEM_SEQ: > 0, DELETED: "N" }) ?? 0;

    public int getWeaponCrystalCnt() => CountOfType("CRYSTAL_WEAPON");
    public int getArmorCrystalCnt() => CountOfType("CRYSTAL_ARMOR");
    public int getAccessoryCrystalCnt() => CountOfType("CRYSTAL_ACCESSORY");

    public int getNoUseCrystalCnt(int grade) => getCrystalList().Count(ui => ui.Row.GRADE == grade);
    public int getNoUseCrystal1Cnt() => getNoUseCrystalCnt(1);
    public int getNoUseCrystal2Cnt() => getNoUseCrystalCnt(2);
    public int getNoUseCrystal3Cnt() => getNoUseCrystalCnt(3);
    public int getNoUseCrystal4Cnt() => getNoUseCrystalCnt(4);
    public int getNoUseCrystal5Cnt() => getNoUseCrystalCnt(5);
    public int getNoUseCrystal6Cnt() => getNoUseCrystalCnt(6);

    /// <summary>Returns the given items, followed by the crystals in them and the main hero's runes.</summary>
    public List<rk.UserItem> getAllCrystalRuneWithItems(List<rk.UserItem> items) =>
    [
        .. items,
        .. items.SelectMany(ui => HeldIn(getItemOptionList(ui.ITEM_SEQ))),
        .. getEquipRuneList(MainHero?.UNIT_SEQ ?? -1).Where(IsRune),
    ];
}
