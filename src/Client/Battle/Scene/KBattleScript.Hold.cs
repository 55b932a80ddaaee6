namespace Larkfield;

// Actions that must wait while a field is being entered. The hold is one plain flag: whoever releases it releases it
// for all.
public partial class KBattleScript
{
    static readonly List<Action> afterHold = [];
    static bool holdLoading;

    /// <summary>Releases the hold and drops what was waiting.</summary>
    public static void InitHoldLoading()
    {
        afterHold.Clear();
        holdLoading = false;
    }

    /// <summary>Releasing runs what was waiting, in order; an action that throws costs only itself.</summary>
    public static void SetHoldLoading(bool flag)
    {
        holdLoading = flag;
        if (flag)
            return;
        var waiting = afterHold.ToArray();
        afterHold.Clear();
        foreach (var action in waiting)
            Guard.Run(action);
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
