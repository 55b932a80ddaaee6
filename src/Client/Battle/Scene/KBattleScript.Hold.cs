using System.Collections;

namespace Larkfield;

// Actions that must wait while a field is being entered. The hold is one plain flag: whoever releases it releases it
// for all.
public partial class KBattleScript
{
    static readonly List<Action> afterHold = [];
    static bool holdLoading;

    // Rises with each hold and each release.
    static int holdTurn;

    /// <summary>Releases the hold and drops what was waiting.</summary>
    public static void InitHoldLoading()
    {
        afterHold.Clear();
        holdLoading = false;
        holdTurn++;
    }

    /// <summary>Releasing runs what was waiting, in order; an action that throws costs only itself.</summary>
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
