using System.Collections;

namespace Larkfield;

// Delays actions while a field is being entered. The hold is a flag, not a counter: one release ends it for all
// callers.
public partial class KBattleScript
{
    static readonly List<Action> afterHold = [];
    static bool holdLoading;

    // Changes whenever actions begin or stop being held back, so that closing an old popup doesn't end a newer hold.
    static int holdTurn;

    /// <summary>Stops waiting for the next field, and cancels all actions that should run after entering it.</summary>
    public static void InitHoldLoading()
    {
        afterHold.Clear();
        holdLoading = false;
        holdTurn++;
    }

    /// <summary>Holds actions back while a field is being entered, or releases them. A release runs the waiting actions
    /// in order, even if one of them throws.</summary>
    public static void SetHoldLoading(bool flag)
    {
        holdLoading = flag;
        holdTurn++;
        if (flag)
            return;
        var waiting = afterHold.ToArray();
        afterHold.Clear();
        foreach (var action in waiting)
            Guard.Run(action);
    }

    /// <summary>Keeps the player from entering another field while the popup is open. Also ends when the popup is
    /// reused for another question.</summary>
    public static void HoldWhileOpen(SceneObject? popup)
    {
        SetHoldLoading(true);
        if (popup.Alive() && MainDataManager.instance.OrNull() is { } hub)
            hub.StartRoutine(ReleaseAfter(popup, PopupTurn.Of(popup), holdTurn));
        else
            SetHoldLoading(false);
    }

    static IEnumerator ReleaseAfter(SceneObject popup, int popupTurn, int ownTurn)
    {
        while (popup.Alive() && PopupTurn.Of(popup) == popupTurn && ownTurn == holdTurn)
            yield return null;
        if (ownTurn == holdTurn)
            SetHoldLoading(false);
    }

    public static void CheckHold(Action after)
    {
        if (holdLoading)
            afterHold.Add(after);
        else
            after();
    }

    public static bool IsHoldLoading() => holdLoading;
}
