namespace Larkfield;

/// <summary>Delays windows that open by themselves until the hero is out of combat, so that they don't interrupt a
/// fight.</summary>
public static class Calm
{
    const float LookEvery = 0.25f;

    /// <summary>Runs the action as soon as no screen is open and the hero isn't fighting.</summary>
    public static void Then(Action open) => MainSceneItem.AddOnHomeEvent(() =>
    {
        if (KBattleScript.IsInFight && MainDataManager.instance.Alive())
            Wait(() => Then(open));
        else
            open();
    });

    /// <summary>Runs the action as soon as the hero isn't fighting, even while a screen is open.</summary>
    public static void AfterFight(Action open)
    {
        if (KBattleScript.IsInFight && MainDataManager.instance.Alive())
            Wait(() => AfterFight(open));
        else
            open();
    }

    static void Wait(Action again) => VLUtil.Invoke2(MainDataManager.instance!, again, LookEvery, "");
}
