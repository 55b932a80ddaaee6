namespace Larkfield;

/// <summary>A line of the HUD that shows while the main hero has the rebirth debuff, and counts its time
/// down.</summary>
public class RebirthController : Component
{
    /// <summary>Shown while the debuff lasts.</summary>
    public SceneObject? controller;

    protected override void OnStarted() => CheckRebirth();

    /// <summary>Shows or hides the line. Layouts bind this to "onRebirthDebuffChanged".</summary>
    public void CheckRebirth()
    {
        if (!controller.Alive())
            return;
        var heroes = MainDataManager.getUnitDataManager();
        controller.SetActive(heroes?.IS_REBIRTH_DEBUFF == true);
        if (heroes?.IS_REBIRTH_DEBUFF == true)
            GetComponent<TimerController>().OrNull()?.startTimer(heroes.REBIRTH_DEBUFF_UNTIL);
        GetComponentAbove<NewQuestManager>().OrNull()?.TableReposition();
    }
}
