namespace Larkfield;

/// <summary>A popup for choosing one assist item for a tier upgrade.</summary>
[UnusedHere]
public class SelectAssistItemController : Component
{
    public Label? label;

    rk.UserItem assistPast = ItemDataManager.EMPTY, assist = ItemDataManager.EMPTY;
    AssistItemSlotController? assistSlot;

    protected override void OnEnabled() => setLabel();
    protected override void OnDisabled() => VLUtil.DestroyAllChildren(Object.GetComponentBelow<UIGrid>(includeInactive: true));

    public void setAssistPast(rk.UserItem ui) => assistPast = ui;
    public rk.UserItem getAssist() => assist;
    public void resetAssist() => assist = assistPast.ITEM_SEQ == 0 ? assistPast : ItemDataManager.EMPTY;

    public void setAssist(AssistItemSlotController slot)
    {
        assistSlot.OrNull()?.SELECTED.OrNull()?.SetActive(false);
        (assistSlot, assist) = (slot, slot.getInfo()?.USER_ITEM ?? ItemDataManager.EMPTY);
        slot.SELECTED.OrNull()?.SetActive(true);
        setLabel();
    }

    public void setOkCallBack(Action<rk.UserItem>? cb)
    {
        if (cb != null)
            Object.GetComponent<PopupConfirmHandler>().OrNull()?.setOK(() => cb(assist));
    }

    public void setLabel()
    {
        if (label.Alive())
            label.text = assist.ITEM_SEQ == 0 ? L.T("사용할 강화보조제를 선택하세요.")!
                : rk.Texts.Fill("{0}: {1}", assist.Row.ITEM_NAME, assist.Row.ITEM_DESCRIPTION);
    }
}

[UnusedHere]
public class AssistItemSlotController : Component
{
    public SceneObject? SELECTED;

    protected override void OnEnabled() => SELECTED.OrNull()?.SetActive(false);

    public rk.InvenSlot? getInfo() => this.Bound<rk.InvenSlot>();
    public void ItemSelected() => GetComponentAbove<SelectAssistItemController>().OrNull()?.setAssist(this);
}
