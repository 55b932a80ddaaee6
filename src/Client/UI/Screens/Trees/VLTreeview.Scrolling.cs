using rk;

namespace Larkfield;

public partial class VLTreeview
{
    ScrollView? view;
    TreeviewNode? last_tn;
    SceneObject? last_node;

    // The scroll offset at which the first row is at the top.
    float start;

    // The height of all rows of the first depth, with what is open below them.
    float last_height;

    void BeginView()
    {
        view = DrawLayer!.GetComponentAbove<ScrollView>();
        if (!view.Alive())
            return;
        view.ResetPosition();
        start = -view.Panel.clipOffset.Y;
    }

    // The present scroll distance.
    float Scrolled => -view!.Panel.clipOffset.Y - start;

    /// <summary>Scrolls to the row that was clicked last, and leaves room above it for each of its parents.</summary>
    public void setScrollSelected()
    {
        if (view.Alive() && last_node.Alive())
            scroll_to(-PlaceOf(last_node, last_tn!).Y);
    }

    // Scrolls to a row: a branch is brought to the top, and a single row only when it lies above the view.
    void ScrollTo(SceneObject nodeObj, TreeviewNode tn)
    {
        if (!view.Alive())
            return;
        var (place, above) = PlaceOf(nodeObj, tn);
        if (!HasChildren(tn) && place - above * MainNodeHeight + Scrolled <= 0)
            return;
        scroll_to(-place);
        rearrangeTreeview();
    }

    // A row's distance from the first row, and its number of parents.
    (float Y, int Above) PlaceOf(SceneObject nodeObj, TreeviewNode tn)
    {
        var (place, above) = (0f, 0);
        for (var (row, key) = (nodeObj, tn.ParentNodeKey); ; above++)
        {
            place += row.Transform.LocalPosition.Y;
            if (!treenodeview_dic.TryGetValue(key, out var parent) || !treenode_obj_dic.TryGetValue(key, out row!))
                return (place, above);
            key = parent.ParentNodeKey;
        }
    }

    void scroll_to(float to_y) => view!.MoveRelative(new(0, to_y - Scrolled, 0));

    // Scrolls back when the view shows empty space below the last row.
    void rearrangeTreeview()
    {
        var gap = view!.Panel.ViewHeight - (last_height - Scrolled);
        if (gap > 0)
            scroll_to(Math.Max(0, Scrolled - gap));
    }
}
