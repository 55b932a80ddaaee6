namespace Larkfield;

/// The HUD's button that drinks a healing potion, the weakest kind first. Its object shows that stack.
public class PotionButton : Component
{
    /// Filled by the part of the wait that is left.
    public Sprite? waiting;
    public Key key;

    double readyAt;
    int coolTime;

    static rk.UserItem? Potion => MainDataManager.itemMgr?.getPotionListByUseType("HEAL").MinBy(potion => potion.Row.COST_VALUE);

    protected override void OnEnabled() => Show();

    public void Show() => Object.Bind(Potion ?? ItemDataManager.EMPTY);

    protected override void OnUpdate()
    {
        waiting.OrNull()?.fillAmount = coolTime == 0 ? 0 : (float)Math.Max(0, (readyAt - Clock.RealTime) / coolTime);
        if (FieldInput.WentDown(key))
            Drink();
    }

    public void Drink()
    {
        if (Potion is not { } potion)
            PopupManager.ToastAlert_NoDuplicate(L.T("마실 물약이 없습니다."), 2);
        else if (Clock.RealTime >= readyAt)
        {
            coolTime = potion.Row.COOL_TIME;
            readyAt = Clock.RealTime + coolTime;
            MainDataManager.itemMgr!.useItem(potion.ITEM_SEQ, null);
        }
    }
}
