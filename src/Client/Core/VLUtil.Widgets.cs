namespace Larkfield;

public static partial class VLUtil
{
    static ScrollView? ViewAround(Component list)
        => list.Object.Parent.Alive() ? list.Object.Parent.GetComponent<ScrollView>() : null;

    /// <summary>Scrolls the scroll view that contains the list back to its start.</summary>
    public static void ResetPosition(WidgetContainer go)
    {
        if (ViewAround(go) is { } view)
            view.ResetPosition();
    }

    /// <summary>Stops the scrolling of the view that contains the grid.</summary>
    public static void ResetMomentumAmount(UIGrid go)
    {
        if (ViewAround(go) is { } view)
            view.StopMoving();
    }

    public static void DestroyAllChildren(Component? go)
    {
        if (go.Alive())
            go.Object.DestroyChildren();
    }
}
