using RC;

namespace Larkfield;

// Helpers of the forge screens: whether an item can be forged, lists of materials, and grades.
public partial class ItemDataManager
{
    /// <summary>The crafting slots by NPC; null before the first load.</summary>
    public Dictionary<int, List<rk.RecipeSlot>>? recipe_slot_dic;

    public void loadRecipeSlotList(Action? cb)
    {
        var npc = MainDataProvider.getNpcProvider()?.SELECTED_NPC?.NPC_IDX ?? 0;
        item.get_recipe_slot_list(Server, npc, OnReply<item.get_recipe_slot_list_res>(reply =>
        {
            (recipe_slot_dic ??= [])[npc] = [.. reply.list ?? []];
            onRecipeListUpdate.Raise();
            cb?.Invoke();
        }));
    }

    public void loadAllRecipeSlotList(Action? cb)
        => item.get_all_recipe_slot_list(Server, OnReply<item.get_all_recipe_slot_list_res>(reply =>
    {
        recipe_slot_dic = (reply.list ?? []).GroupBy(slot => slot.NPC_IDX).ToDictionary(npc => npc.Key, npc => npc.ToList());
        onRecipeListUpdate.Raise();
        cb?.Invoke();
    }));

    /// <summary>Adds a recipe to the list if the quest that unlocks it is done, or if it needs none.</summary>
    public void AddRecipeList(List<rk.Recipe> list, rk.Recipe recipe)
    {
        if (recipe.QUEST_IDX <= 0
            || MainDataManager.questMgr?.getUserQuestInfo(recipe.QUEST_IDX)?.QUEST_STATUS is "DONE" or "REWARD_DONE")
            list.Add(recipe);
    }

    // --- Whether an item can be forged now

    /// <summary>Whether the player has an item that can be forged now. `type` lists the forge's modes to check, such as
    /// "GRADE,TIER".</summary>
    public bool CheckSmeltByType(string? type)
    {
        var gear = InMainBag(owned => owned.TAB_TYPE is "WEAPON" or "ARMOR" or "ACCESSORY");
        var shownMode = MakeComposeParent.tabName;
        try
        {
            foreach (var mode in Names(type))
            {
                MakeComposeParent.tabName = mode;   // `IS_AVAIL_NOW` reads the forge's mode from `tabName`.
                if (gear.Exists(ui => ui.IS_AVAIL_NOW))
                    return true;
            }
            return false;
        }
        finally
        {
            MakeComposeParent.tabName = shownMode;
        }
    }

    public bool CheckSmeltByTypeOne(string? only_This_TabType) => !string.IsNullOrEmpty(MakeComposeParent.tabName)
        && InMainBag(owned => owned.TAB_TYPE == only_This_TabType).Exists(ui => ui.IS_AVAIL_NOW);

    public bool CheckUniquePassive()
        => MainDataProvider.getUniqPassiveProvider()?.getUnitPassiveList().Exists(passive => passive.IS_MAKABLE) == true;

    /// <summary>Shows in a toast how much forging an item has changed the hero's battle power. The toast appears
    /// together with the result in `popup`.</summary>
    public void showComposeBattlePower(SceneObject? popup, int newBattlePower, int pureScore)
    {
        TellGearChanged();
        var delay = popup.OrNull()?.GetComponent<VLDelayDisplayer>().OrNull()?.DelayTime ?? 0;
        Heroes?.SetBattlePower(newBattlePower, pureScore, true, delay);
    }

    // --- Items in the main hero's bag that can be used up to improve others

    public List<rk.InvenSlot> getLevelUpAvailInvenSlotByTabType(string tab_type)
        => [.. MainSlots.Where(slot => slot.ITEM.ServesTab(tab_type) && slot.ITEM.LEVELUP_MAT == "Y")];

    public List<rk.InvenSlot> getUpgradeAvailInvenSlotByTabTypeGrade(string? tab_type_grade)
    {
        var (tab, grade) = Pair(tab_type_grade);
        return [.. MainSlots.Where(
            slot => slot.ITEM.ServesTab(tab) && slot.ITEM.ITEM_GRADE == grade && slot.ITEM.UPGRADE_MAT == "Y")];
    }

    public List<rk.InvenSlot> getFusionAvailInvenSlotByTabType(string? tab_type)
        => [.. MainSlots.Where(slot => slot.TAB_TYPE == tab_type)];

    /// <summary>Returns the items of a type and grade, given as "WEAPON_RARE".</summary>
    public List<rk.UserItem> getUserItemListByItemTypeTier(string? type_grade) => OfTypeAndGrade(Pair(type_grade, '_'));

    /// <summary>Returns the items of a type and grade, given as "ACC_RING,RARE".</summary>
    public List<rk.UserItem> getUserItemListByItemTypeTierForAcc(string? type_grade) => OfTypeAndGrade(Pair(type_grade));

    List<rk.UserItem> OfTypeAndGrade((string Type, string Grade) filter)
        => getEquipInvenSlotListByItemType(filter.Type).FindAll(ui => ui.Row.ITEM_GRADE == filter.Grade);

    /// <summary>Returns the other items of the selected item's type that no hero wears.</summary>
    public List<rk.UserItem> getBuildupInvenSlotList() => SELECTED_ITEM is { } selected
        ? getEquipInvenSlotListByItemType(selected.Row.ITEM_TYPE).FindAll(ui => ui != selected && !ui.IN_EQUIP_SET) : [];

    /// <summary>Returns how many unused items of a grade are in the main bag. `alchemy_type` is the first word of their
    /// type, such as "RUNE" for "RUNE_ATTACK". `grade` counts from 0.</summary>
    public int getMatrialCount(string alchemy_type, int grade) => InMainBag(owned
        => owned.Row.IsOfFamily(alchemy_type + "_") && owned.OWNER_UNIT_SEQ == 0
            && owned.Row.ITEM_GRADE == getGradeFromIdx(grade)).Count;

    // --- Grades. `getGradeFromIdx` counts them from 0, the other methods from 1.

    public int getGradeIdx(string? grade) => rk.ItemGrades.NumberOf(grade);
    public string getGradeFromIdx(int idx) => rk.ItemGrades.CodeOf(idx + 1);
    public string getGradeKorFromIdx(int idx) => rk.ItemGrades.WordOf(rk.ItemGrades.CodeOf(idx));
    public string getNextGrade(string? grade) => getGradeIdx(grade) is > 0 and var number ? rk.ItemGrades.CodeOf(number + 1) : "";

    // Only logs an error, because the server doesn't support dismantling items.

    public void DisassembleItem(rk.UserItem? user_item, Action? cb) => Log.Error("사용하지 않습니다.");
    public void AutoDisassembleItem(List<string> item_type, string? type) => Log.Error("사용하지 않습니다.");
    public void AutoDisassembleItem2(List<long> item_seq, Action? cb) => Log.Error("사용하지 않습니다.");
}
