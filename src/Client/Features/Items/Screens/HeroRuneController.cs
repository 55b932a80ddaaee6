namespace Larkfield;

/// <summary>Shows the runes that the main hero wears, grouped by set.</summary>
public class HeroRuneController : Component
{
    public EquipedRuneController[] RuneList = [];

    /// <summary>Shows the combined bonuses of the runes and their sets.</summary>
    public GridMapper? Totals;

    static ItemDataManager Items => MainDataManager.itemMgr!;
    static List<rk.UserItem> Worn => MainDataManager.unitMgr?.MAIN_UNIT is { } hero ? Items.getEquipRuneList(hero.UNIT_SEQ) : [];

    protected override void OnEnabled() => setRunePage();

    public void setRunePage()
    {
        var runes = Worn.OrderBy(rune => (rune.Row.ITEM_SET_EFFECT_IDX, rune.STATUS_AT)).ToList();
        var reached = MainDataProvider.getItemSetEffectProvider()?.getItemSetEffectList(runes) ?? [];
        foreach (var rune in runes)
            rune.IS_SET_ACTIVATED = reached.Exists(step => step.ITEM_SET_EFFECT_IDX == rune.Row.ITEM_SET_EFFECT_IDX);
        for (var i = 0; i < RuneList.Length; i++)
            RuneList[i].setUserItem(runes.ElementAtOrDefault(i) ?? ItemDataManager.EMPTY);

        var sums = new Dictionary<int, int>();
        runes.ForEach(rune => Items.AddStat(ref sums, rune));
        reached.ForEach(step => Items.addStatDic(ref sums, step.STAT_IDX, step.VALUE));
        Totals.OrNull()?.setData(
            sums.Select(sum => new rk.ItemOption { ITEM_OPT_TYPE_IDX = sum.Key, OPT_VALUE = sum.Value }), false);
    }

    public void detachAllRune()
    {
        if (Worn is not [.., var last] runes)
        {
            PopupManager.ToastAlert(L.T("장착된 룬이 없습니다."));
            return;
        }
        var cost = new rk.CostTypeValue
        {
            COST_TYPE = last.Row.TAKE_OFF_COST_TYPE, COST_VALUE = runes.Sum(rune => rune.Row.TAKE_OFF_COST_VALUE)
        };
        ItemDialogs.AskCost("룬 전체 해제", "룬을 전체 해제하시겠습니까?", cost, "RuneCrystalCostConfirmPopup", () =>
        {
            if (CostUtil.checkCost(cost.COST_TYPE, cost.COST_VALUE))
                Items.removeAllRuneFromUnit(ItemDialogs.TellRunesChanged);
            else
                ItemDialogs.Alert("비용 부족", RkErrors.ErrString[RkErrors.ERR_CODE_COMMON_NOT_ENOUGH_COST]);
        });
    }
}

/// <summary>Opens the rune page. If it is still locked, shows when it unlocks.</summary>
public class RunePageButton : Component
{
    public void Open()
    {
        if (!ItemDialogs.RefuseIfLocked("RUNE"))
            MainSceneItem.LoadScenes("UI_Hero_Rune", true, null, true);
    }
}

/// <summary>The slot of a worn rune.</summary>
public class EquipedRuneController : Component
{
    public int IDX;

    public void setUserItem(rk.UserItem ui) => Object.Bind(ui);

    /// <summary>Opens the rune's details, despite the name.</summary>
    public void releaseEquip()
    {
        if (this.Bound<rk.UserItem>() is { ITEM_SEQ: > 0 } rune)
            GetComponentAbove<HeroEquipController>().OrNull()?.selectRune(rune.clone());
    }

    public void releaseEquip(rk.UserItem rune) => ItemDialogs.AskToTakeOffRune(rune, "RuneCostConfirmPopup", null, null);
}
