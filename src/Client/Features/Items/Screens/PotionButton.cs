namespace Larkfield;

/// <summary>The HUD button that uses a healing potion, starting with the weakest type. It shows the stack that is used
/// next.</summary>
public class PotionButton : Component
{
    /// <summary>The cooldown overlay of the button. Its fill amount is the remaining share of the cooldown.</summary>
    public Sprite? waiting;
    public Key key;

    static ItemDataManager? Items => MainDataManager.itemMgr;
    static rk.UserItem? Potion => Items?.getPotionListByUseType("HEAL").MinBy(potion => potion.Row.COST_VALUE);

    protected override void OnEnabled() => Show();

    public void Show() => Object.Bind(Potion ?? ItemDataManager.EMPTY);

    protected override void OnUpdate()
    {
        waiting.OrNull()?.fillAmount = Items?.PotionCooldown ?? 0;
        if (FieldInput.WentDown(key))
            Drink();
    }

    /// <summary>Uses a potion. Does nothing during the cooldown, which the button shows, and while the hero lies
    /// fallen.</summary>
    public void Drink()
    {
        if (Potion is not { } potion)
            PopupManager.ToastAlert_NoDuplicate(L.T("마실 물약이 없습니다."), 2);
        else if (Items!.WhyNotDrink() == null)
            Items.useItem(potion.ITEM_SEQ, null);
    }
}
