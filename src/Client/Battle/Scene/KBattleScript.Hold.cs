using System.Collections;

namespace Larkfield;

// Delays actions while a field is being entered. The hold is a flag, not a counter: one release ends it for all
// callers.
public partial class KBattleScript
{
    static readonly List<Action> afterHold = [];
    static bool holdLoading;

    // Counts how often actions were held back or released. A popup compares it to see whether its own hold is still the
    // latest.
    static int holdTurn;

    /// <summary>Stops holding actions back while a field is being entered, and discards those that still
    /// wait.</summary>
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

    /// <summary>While the popup is open, delays actions that would enter a field. Ends when the popup closes or shows
    /// another question, unless other code has started or ended such a delay in the meantime.</summary>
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
