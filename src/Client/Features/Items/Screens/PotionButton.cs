namespace Larkfield;

/// <summary>The HUD's button that drinks a healing potion, the weakest kind first. Its object shows that
/// stack.</summary>
public class PotionButton : Component
{
    // Seconds for which presses are ignored while the server's answer is awaited.
    const double RetryAfter = 0.5;

    /// <summary>The sprite over the button, filled by the part of the wait that is left.</summary>
    public Sprite? waiting;
    public Key key;

    // When the next potion can be drunk, in real time. The wait goes on in the next field, whose HUD has a new button.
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

    // Starts the cooldown at the server's reply: a refused potion costs no time, and the button isn't ready before the
    // server.
    void StartWait(int seconds) => (coolTime, readyAt) = (seconds, Clock.RealTime + seconds);
}
