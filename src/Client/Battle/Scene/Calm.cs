namespace Larkfield;

/// <summary>Delays windows that open by themselves until the hero is out of combat, the player doesn't steer him, and no movie
/// or talk is on show. They would interrupt the fight, stop him by taking the keys, or lie below the scene.</summary>
public static class Calm
{
    internal static bool IsNow => !KBattleScript.IsInFight && !KBattleScript.IsPlayerSteering && !NewQuestSceneManager.IsSceneShown;

    // Whether the player sees the field, and it isn't a dungeon or match.
    static bool IsFreeFieldInView
        => AnnouncementTurn.IsFieldInView && MainDataManager.getQuestDataManager()?.IsInFreeStage == true;

    /// <summary>Runs the action as soon as it is calm and nothing covers the field, but not in a dungeon or match.</summary>
    public static void Then(Action open) => VLUtil.InvokeWhen(() => IsFreeFieldInView && IsNow, open);

    /// <summary>Runs the action as soon as it is calm, even while a screen is open, but not in a match, whose introduction a
    /// window would cover.</summary>
    public static void OverScreens(Action open) => VLUtil.InvokeWhen(() => IsNow && !AnnouncementTurn.IsInMatch, open);

    /// <summary>Shows an alert as soon as it is calm, but not in a match. Drops it if `isStillSo` returns false by then. Calls
    /// `then` when the alert has closed. If the player hasn't closed it himself, because a change of field, a found match or a
    /// result was faster, it comes again as soon as the field is in view, but not in a dungeon or match.</summary>
    internal static void Tell(string? title, string? text, string? hint = null, Action? then = null, Func<bool>? isStillSo = null)
    {
        OverScreens(() =>
        {
            if (isStillSo?.Invoke() != false)
                PopupManager.TellThen(title, text, End, sub_msg: hint);
        });

        void End()
        {
            then?.Invoke();
            if (!PopupConfirmHandler.Answered.Alive())
                VLUtil.InvokeWhen(() => IsFreeFieldInView, () => Tell(title, text, hint, null, isStillSo));
        }
    }

    /// <summary>Runs the action as soon as the player has sent the message that he is writing, or after 10 seconds. Doesn't wait
    /// for an empty text field, which an open chat always has.</summary>
    internal static void AfterTyping(Action then)
    {
        const double longest = 10;
        var latest = Clock.RealTime + longest;
        VLUtil.InvokeWhen(() => InputField.Active is not { HasText: true } || Clock.RealTime >= latest, then);
    }
}
