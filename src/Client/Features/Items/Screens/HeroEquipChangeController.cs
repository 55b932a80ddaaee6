namespace Larkfield;

/// <summary>Shows the best item for each slot and the resulting change of stats. Equips all of them in one
/// request.</summary>
public class HeroEquipChangeController : Component
{
    public DataMapper? BeforeUnitInfoObj, AfterUnitInfoObj;
    public ShortCutListPreset? shortCut;

    readonly List<rk.UserItem> change_list = [];
    int pureScore;

    static ItemDataManager Items => MainDataManager.itemMgr!;

    protected override void OnCreated() => shortCut = shortCut.OrNull() ?? GetComponent<ShortCutListPreset>();
    protected override void OnEnabled() => setEquipSlots();

    public void setEquipSlots()
    {
        if (!BeforeUnitInfoObj.Alive() || !AfterUnitInfoObj.Alive() || MainDataManager.unitMgr?.MAIN_UNIT is not { } hero)
            return;
        var worn = Items.getAllUnitEquipedItemDic(hero, 0);
        change_list.Clear();
        foreach (var slot in shortCut.OrNull()?.GetItems() ?? [])
        {
            var best = Items.getBestItemDic().GetValueOrDefault(slot.atName);
            best?.CHANGEABLE = worn.ContainsKey(best.ITEM_SEQ) ? "N" : "Y";
            if (best?.CHANGEABLE == "Y")
                change_list.Add(best);
            slot.tr.OrNull()?.Object.Bind(best ?? ItemDataManager.EMPTY);
        }
        var (before, after) = (Items.StatsOf(hero, worn.Values), Items.GetBestStatInfo()!);
        pureScore = after.BATTLE_POWER - before.BATTLE_POWER;
        BeforeUnitInfoObj.setData(before);
        AfterUnitInfoObj.setData(after);
        Tint("BATTLE_POWER", pureScore);
        Tint("ALL_ATT", after.ALL_ATT - before.ALL_ATT);
        Tint("ALL_DEF", after.ALL_DEF - before.ALL_DEF);
        Tint("HP_MAX", after.getVal("HP_MAX") - before.getVal("HP_MAX"));
    }

    void Tint(string name, int change)
        => AfterUnitInfoObj!.Object.Find(name).OrNull()?.GetComponent<Label>().OrNull()?.color = Look.ColorOfChange(change);

    public void equipItems()
    {
        if (GetComponentAbove<HeroEquipController>() is not { } screen)
            return;
        var hero = screen.getUnitInfo();
        PopupManager.showBoundedAlertPopup(change_list.Exists(ui => ui.TRADE_YN == "Y") ? "Y" : null, L.T("아이템 세트 장착"),
            sub_msg: L.T("[미귀속]아이템을 장착하면 캐릭터에 귀속되어 거래가 불가능합니다."), ok_btn_label: L.T("장착"), cancel_btn_label: "",
            cb: () => Items.attachItemListToUnit(hero.UNIT_SEQ, [.. change_list.Select(ui => ui.ITEM_SEQ)],
                hero.EQUIP_SETTING_IDX, pureScore, () =>
            {
                screen.OrNull()?.setEquipSlots();
                screen.OrNull()?.closeItemChangeLayer();
            }));
    }
}
