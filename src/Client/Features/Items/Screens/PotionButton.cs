namespace Larkfield;

/// <summary>The HUD button that uses a healing potion, starting with the weakest type. It shows the stack that is used
/// next.</summary>
public class PotionButton : Component
{
    /// <summary>The cooldown overlay of the button. Its fill amount is the remaining share of the cooldown.</summary>
    public Sprite? waiting;

    /// <summary>A ring that shines while the hero is badly hurt and could drink. He never drinks by himself.</summary>
    public SceneObject? urge;
    public Key key;

    static ItemDataManager? Items => MainDataManager.itemMgr;
    static rk.UserItem? Potion => Items?.getPotionListByUseType("HEAL").MinBy(potion => potion.Row.COST_VALUE);

    protected override void OnEnabled() => Show();

    public void Show() => Object.Bind(Potion ?? ItemDataManager.EMPTY);

    protected override void OnUpdate()
    {
        var cooldown = Items?.PotionCooldown ?? 0;
        waiting.OrNull()?.fillAmount = cooldown;
        var isUrgent = cooldown == 0 && IsHeroHurt && this.Bound<rk.UserItem>() is { ITEM_SEQ: > 0 };
        if (urge.Alive() && urge.ActiveSelf != isUrgent)
            urge.SetActive(isUrgent);
        if (FieldInput.WentDown(key))
            Drink();
    }

    // Whether the hero has less than 30 % of his HP.
    static bool IsHeroHurt => KBattleScript.getSelectedUnitObject() is { isDead: false, HP: { } hp, HP_MAX: { } most }
        && hp.value * 10 < most.value * 3;

    // The last message of this button. It isn't repeated while it is on show, because many press the key all the time in a fight.
    SceneObject? refusal;

    /// <summary>Uses a potion, or tells the player why he can't. Does nothing during the cooldown, which the button shows, and
    /// while the hero lies fallen.</summary>
    public void Drink()
    {
        if (Items!.PotionCooldown > 0 || KBattleScript.getSelectedUnitObject() is { isDead: true })
            return;
        var reason = Potion == null ? L.T("마실 물약이 없습니다.") : Items.WhyNotDrink();
        if (reason == null)
            Items.useItem(Potion!.ITEM_SEQ, null);
        else if (!refusal.Alive())
            refusal = PopupManager.ToastAlert(reason, 2f);
    }
}
