namespace Larkfield;

// When the hero can drink a healing potion. All of them have one cooldown, which continues in the next stage.
public partial class ItemDataManager
{
    double drinksAgainAt;
    int drinkPause;

    /// <summary>The remaining share of the potions' cooldown, from 1 to 0.</summary>
    internal float PotionCooldown => drinkPause == 0 ? 0 : (float)Math.Max(0, (drinksAgainAt - Clock.RealTime) / drinkPause);

    /// <summary>Returns the reason why the hero can't drink a healing potion now, or null if he can.</summary>
    internal string? WhyNotDrink()
    {
        if (KBattleScript.getSelectedUnitObject() is { isDead: true })
            return L.T("쓰러진 동안에는 마실 수 없습니다.");
        var seconds = Math.Ceiling(drinksAgainAt - Clock.RealTime);
        return seconds > 0 ? rk.Texts.Fill("{0}초 뒤에 다시 마실 수 있습니다.", seconds) : null;
    }

    // Called when the server has replied and the items are loaded, so that the cooldown doesn't end earlier than the
    // server's.
    void BeginPotionCooldown(int seconds) => (drinkPause, drinksAgainAt) = (seconds, Clock.RealTime + seconds);
}
