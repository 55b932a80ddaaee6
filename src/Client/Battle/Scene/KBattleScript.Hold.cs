using System.Collections;

namespace Larkfield;

// Delays actions while a field is being entered. The hold is a flag, not a counter: one release ends it for all
// callers.
public partial class KBattleScript
{
    static readonly List<Action> afterHold = [];
    static bool holdLoading;

    // Changes whenever the waiting for a field begins or ends. A popup can thus tell whether the waiting that it began
    // still lasts.
    static int holdTurn;

    /// <summary>Stops waiting for a field to be entered, and discards the actions that would have run
    /// afterwards.</summary>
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

    /// <summary>Delays entering a field until the popup is closed, with or without an answer, or shows another
    /// question. The answer's handler may end the hold itself, or begin a new one.</summary>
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
