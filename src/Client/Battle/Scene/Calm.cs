namespace Larkfield;

/// <summary>Delays windows that open by themselves until the hero is out of combat and the player doesn't steer him. They
/// would interrupt the fight, or stop him by taking the keys.</summary>
public static class Calm
{
    const float LookEvery = 0.25f;

    internal static bool IsNow => !KBattleScript.IsInFight && !KBattleScript.IsPlayerSteering;

    /// <summary>Runs the action as soon as no screen is open and the hero neither fights nor is steered.</summary>
    public static void Then(Action open) => MainSceneItem.AddOnHomeEvent(() =>
    {
        if (!IsNow && MainDataManager.instance.Alive())
            Wait(() => Then(open));
        else
            open();
    });

    /// <summary>Runs the action as soon as the hero neither fights nor is steered, even while a screen is open.</summary>
    public static void OverScreens(Action open)
    {
        if (!IsNow && MainDataManager.instance.Alive())
            Wait(() => OverScreens(open));
        else
            open();
    }

    static void Wait(Action again) => VLUtil.Invoke2(MainDataManager.instance!, again, LookEvery, "");
}
