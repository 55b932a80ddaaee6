using rk;

namespace Larkfield;

public partial class VLTreeview
{
    ScrollView? view;
    TreeviewNode? last_tn;
    SceneObject? last_node;

    // The scroll offset at which the first row is at the top.
    float start;

    // The total height of the tree, including all expanded nodes.
    float last_height;

    void BeginView()
    {
        view = DrawLayer!.GetComponentAbove<ScrollView>();
        if (!view.Alive())
            return;
        view.ResetPosition();
        start = -view.Panel.clipOffset.Y;
    }

    // How far the view is scrolled down from the first row.
    float Scrolled => -view!.Panel.clipOffset.Y - start;

    /// <summary>Scrolls to the row that was clicked last, and leaves room above it for its parent rows.</summary>
    public void setScrollSelected()
    {
        if (view.Alive() && last_node.Alive())
            scroll_to(-PlaceOf(last_node, last_tn!).Y);
    }

    // Scrolls to a row. A row with children is moved to the top; one without is scrolled to only if it lies above the
    // visible area.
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

    // Returns a row's y position in the whole list, and the number of its ancestors in the tree.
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

    // Scrolls back if there is empty space below the last row.
    void rearrangeTreeview()
    {
        var gap = view!.Panel.ViewHeight - (last_height - Scrolled);
        if (gap > 0)
            scroll_to(Math.Max(0, Scrolled - gap));
    }
}
