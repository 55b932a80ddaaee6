using RC;

namespace Larkfield;

// Healing potions. All of them have one cooldown, which continues in the next stage.
public partial class ItemDataManager
{
    double drinksAgainAt;
    int drinkPause;

    /// <summary>The remaining share of the potions' cooldown, from 1 to 0.</summary>
    internal float PotionCooldown => drinkPause == 0 ? 0 : (float)Math.Max(0, (drinksAgainAt - Clock.RealTime) / drinkPause);

    /// <summary>Returns the reason why the hero can't drink a healing potion now, or null if he can.</summary>
    internal string? WhyNotDrink()
    {
        var hero = KBattleScript.getSelectedUnitObject();
        if (hero is { isDead: true })
            return L.T("쓰러진 동안에는 마실 수 없습니다.");
        var seconds = Math.Ceiling(drinksAgainAt - Clock.RealTime);
        if (seconds > 0)
            return rk.Texts.Fill("{0}초 뒤에 다시 마실 수 있습니다.", seconds);
        return hero is { HP: { } hp, HP_MAX: { } most } && hp.value >= most.value ? L.T("생명력이 가득 차 있습니다.") : null;
    }

    // Uses a healing potion. Shows no loading indicator, because that would take the keys from the player in a fight.
    void Drink(rk.UserItem potion, Action? cb)
    {
        if (WhyNotDrink() is { } reason)
        {
            Toast(reason);
            return;
        }
        BeginPotionCooldown(potion.Row.COOL_TIME);
        item.use_item(Server, potion.ITEM_SEQ, OnReply<item.use_item_res>(reply =>
        {
            // Begin the cooldown anew, so that it doesn't end earlier than the server's. A refused potion causes none.
            BeginPotionCooldown(reply.ret ? potion.Row.COOL_TIME : 0);
            TakeUse(reply, cb, showLoading: false);
        }, () => BeginPotionCooldown(0)));
    }

    /// <summary>Extends the cooldown by the seconds for which a scene has stopped the fight. The server's cooldown also
    /// stands still then.</summary>
    internal void DelayPotion(float seconds) => drinksAgainAt += seconds;

    void BeginPotionCooldown(int seconds) => (drinkPause, drinksAgainAt) = (seconds, Clock.RealTime + seconds);
}
