namespace Larkfield;

/// <summary>The HUD button that uses a healing potion, starting with the weakest type. It shows the stack that is used
/// next.</summary>
public class PotionButton : Component
{
    // Seconds during which further clicks are ignored while the server's reply is pending.
    const double RetryAfter = 0.5;

    /// <summary>The cooldown overlay of the button. Its fill amount is the remaining share of the cooldown.</summary>
    public Sprite? waiting;
    public Key key;

    // The real time at which the next potion can be used. Static, because the cooldown continues in the next stage,
    // whose HUD has a new button.
    static double readyAt;
    static int coolTime;

    [ResetAt(Moment.Title)]
    static void ForgetWait() => (coolTime, readyAt) = (0, 0);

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
            (coolTime, readyAt) = (0, Clock.RealTime + RetryAfter);
            MainDataManager.itemMgr!.useItem(potion.ITEM_SEQ, () => StartWait(potion.Row.COOL_TIME));
        }
    }

    // Starts the cooldown when the server replies. So a refused potion causes no cooldown, and the button isn't ready
    // earlier than the server.
    void StartWait(int seconds) => (coolTime, readyAt) = (seconds, Clock.RealTime + seconds);
}
