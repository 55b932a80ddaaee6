namespace Larkfield;

/// <summary>The buttons for the displayed costume: buy, put on, take off. A costume is put on as soon as it is
/// bought.</summary>
public class CostumeOfferController : Component
{
    public SceneObject? BuyBtn, WearBtn, TakeOffBtn, NotSoldLabel;

    static ItemDataManager Items => MainDataManager.itemMgr!;
    static rk.UnitInfo Hero => MainDataManager.unitMgr!.getMainUnit();

    StyleShopController? Shop => GetComponentAbove<StyleShopController>();
    rk.UserItem? Shown => this.Bound<rk.UserItem>();

    protected override void OnCreated()
    {
        if (GetComponent<DataMapper>() is { } mapper && mapper.Alive())
            mapper.onDataChanged += Refresh;
    }

    protected override void OnEnabled() => Refresh();

    /// <summary>Updates the buttons. Also called when the inventory or the worn items change.</summary>
    public void Refresh()
    {
        if (Shown is not { } ui)
            return;
        // A player who is still choosing his first hero has no hero who could wear the costume.
        var state = Hero.UNIT_SEQ == 0 ? "ONLY SHOWN" : ui.COSTUME_STATE;
        BuyBtn.OrNull()?.SetActive(state == "SOLD");
        WearBtn.OrNull()?.SetActive(state == "OWNED");
        TakeOffBtn.OrNull()?.SetActive(state == "WORN");
        NotSoldLabel.OrNull()?.SetActive(state == "");
    }

    public void Buy()
    {
        if (Shown is not { } ui || ui.Row.COSTUME_PRODUCT is not { } product
            || !CostUtil.checkCostAndGo(product.PAYMENT_TYPE, product.PAYMENT_VALUE))
            return;
        PopupManager.showConfirmPopup(L.T("의상실"),
            rk.Texts.Fill("{0}\n{1} {2}개로 사시겠습니까?\n{3}만 쓸 수 있습니다.", ui.Row.ITEM_NAME, product.PAYMENT_TYPE_NAME,
                rk.Texts.Number(product.PAYMENT_VALUE), Hero.HERO?.HERO_NAME_S),
            () => MainDataManager.userInfoMgr!.BuyProduct(product, isMailed =>
            {
                if (isMailed)
                    PopupManager.showAlertPopup(L.T("의상실"), L.T("컬렉션이 가득 차서 우편함으로 보냈습니다."));
                else
                    Items.loadItemListWithOpt(() =>
                    {
                        if (this.Alive())
                            Refresh();   // It isn't for sale any more, though it takes a while to put it on.
                        PutOn(ui);
                    }, false, true);
            }));
    }

    public void Wear()
    {
        if (Shown is { } ui)
            PutOn(ui);
    }

    void PutOn(rk.UserItem shown)
    {
        if (rk.UserItem.OwnedCostume(shown.ITEM_IDX) is { } owned)
            Items.attachItemToUnit(Hero.UNIT_SEQ, owned, Hero.EQUIP_SETTING_IDX, Redraw);
    }

    public void TakeOff()
    {
        if (Shown is { } ui && rk.UserItem.OwnedCostume(ui.ITEM_IDX) is { } owned)
            Items.detachItemFromUnit(owned, Hero.UNIT_SEQ, Hero.EQUIP_SETTING_IDX, Redraw);
    }

    void Redraw()
    {
        if (!this.Alive())
            return;
        Refresh();
        Shop.OrNull()?.RedrawCards();
    }
}
