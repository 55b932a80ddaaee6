namespace Larkfield;

/// <summary>A HUD line that is visible while the main hero has the rebirth debuff. It counts down the remaining
/// time.</summary>
public class RebirthController : Component
{
    /// <summary>Everything that this HUD line displays. It is hidden while the hero has no rebirth debuff.</summary>
    public SceneObject? controller;

    // Also after a screen has hidden the HUD: the timer stood still meanwhile, and the debuff may have ended.
    protected override void OnEnabled() => CheckRebirth();

    /// <summary>Shows `controller` while the hero has the revival debuff, and hides it otherwise. Layouts call this on
    /// the event "onRebirthDebuffChanged".</summary>
    public void CheckRebirth()
    {
        if (!controller.Alive())
            return;
        var heroes = MainDataManager.getUnitDataManager();
        controller.SetActive(heroes?.IS_REBIRTH_DEBUFF == true);
        if (heroes?.IS_REBIRTH_DEBUFF == true)
            GetComponent<TimerController>().OrNull()?.startTimer(heroes.RebirthDebuffLeft);
        GetComponentAbove<NewQuestManager>().OrNull()?.TableReposition();
    }
}
