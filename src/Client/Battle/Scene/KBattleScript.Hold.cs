using System.Collections;

namespace Larkfield;

// Holds actions back while a field is being entered. The hold is a flag and not a counter: one release ends it for
// everybody.
public partial class KBattleScript
{
    static readonly List<Action> afterHold = [];
    static bool holdLoading;

    // Counts the holds and releases, by which a popup's hold knows whether it is still the last one.
    static int holdTurn;

    /// <summary>Releases the hold and drops what was waiting.</summary>
    public static void InitHoldLoading()
    {
        afterHold.Clear();
        holdLoading = false;
        holdTurn++;
    }

    /// <summary>Begins or releases the hold. A release runs the waiting actions in order, and the others also when one
    /// throws.</summary>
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

    /// <summary>Holds until the popup is gone, answered or not, or asks something else. An answer may take the hold
    /// over or release it itself.</summary>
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
