namespace Larkfield;

/// <summary>Delays windows that open by themselves until the hero is out of combat, the player doesn't steer him, and no movie
/// or talk is on show. They would interrupt the fight, stop him by taking the keys, or lie below the scene.</summary>
public static class Calm
{
    internal static bool IsNow => !KBattleScript.IsInFight && !KBattleScript.IsPlayerSteering && !NewQuestSceneManager.IsSceneShown;

    /// <summary>Runs the action as soon as no screen is open and it is calm.</summary>
    public static void Then(Action open)
        => MainSceneItem.AddOnHomeEvent(() => VLUtil.InvokeWhen(() => MainSceneItem.IsHome() && IsNow, open));

    /// <summary>Runs the action as soon as it is calm, even while a screen is open.</summary>
    public static void OverScreens(Action open) => VLUtil.InvokeWhen(() => IsNow, open);

    /// <summary>Runs the action as soon as the player has sent the message that he is writing, or after 10 seconds. Doesn't wait
    /// for an empty text field, which an open chat always has.</summary>
    internal static void AfterTyping(Action then)
    {
        const double longest = 10;
        var latest = Clock.RealTime + longest;
        VLUtil.InvokeWhen(() => InputField.Active is not { HasText: true } || Clock.RealTime >= latest, then);
    }
}
