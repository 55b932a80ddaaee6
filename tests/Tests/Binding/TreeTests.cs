using rk;

namespace Larkfield.Tests.Binding;

public sealed class TreeTests : BindingTest
{
    const string Row = """
        <Layout name="{0}"><Widget width="300" height="{1}" /><BoxCollider /><DataMapper class_name="TreeviewNode" />
          <Object name="Text"><Label fontSize="20" /><PropertyMapper property_name="NodeValue" /></Object></Layout>
        """;

    readonly VLTreeview tree;

    public TreeTests()
    {
        Slots(string.Format(Row, "TreeMain", 80), string.Format(Row, "TreeSub", 70));
        Show("""
            <Layout name="L"><VLTreeview DrawLayer="View" MainNodePrefName="TreeMain" SubNodePrefName="TreeSub" />
              <Object name="View" at="0 200"><Panel clipping="Hard" baseClipRegion="0 -200 300 400" /><ScrollView /></Object></Layout>
            """);
        tree = Get<VLTreeview>();
    }

    public override void Dispose()
    {
        VLTreeview.setFirst(0);
        base.Dispose();
    }

    // Returns a sample tree. Each entry lists the children of a node; the node 0 is the root.
    static Dictionary<long, List<TreeviewNode>> Nodes(VLTreeview tree)
    {
        var dic = new Dictionary<long, List<TreeviewNode>>();
        foreach (var (parent, keys) in new (long, long[])[]
        {
            (0, [1, 2, 3]), (1, [11, 12]), (2, [21, 22]), (22, [221, 222, 223])
        })
            dic[parent] = [.. keys.Select(k => tree.getNewNode(parent, k, "n" + k, null))];
        return dic;
    }

    // Returns the `NodeKey` and the vertical position of each visible row. A star marks open or selected rows.
    string Seen() => string.Join(" ", tree.GetTreeNodeObject().Values.Where(o => o.ActiveInHierarchy)
        .Select(
            o => (Node: o.GetComponent<DataMapper>()!
                .getData<TreeviewNode>()!, Y: Find("View").Transform.ToLocal(o.Transform.Position).Y))
        .OrderByDescending(r => r.Y).Select(r => $"{r.Node.NodeKey}{(r.Node.IS_OPEN ? "*" : "")}:{MathF.Round(-r.Y) + 0}"));

    void Touch(long key)
    {
        Step();
        var row = tree.GetTreeNodeObject()[key];
        Click(EventCamera.ToPixels(row.Transform.Position, row.Layer));
    }

    [Fact]
    public void Branches_open_on_their_first_row_and_close_again()
    {
        Assert.False(tree.setMultiDepthTreeview(Nodes(tree)));
        Assert.Equal("1:0 2:80 3:160", Seen());
        Touch(1);
        Assert.Equal("1*:0 11*:75 12:145 2:220 3:300", Seen());
        Touch(12);
        Touch(12);   // touching a selected row doesn't deselect it
        Assert.Equal("1*:0 11:75 12*:145 2:220 3:300", Seen());
        Touch(1);
        Assert.Equal("1:0 2:80 3:160", Seen());
        Touch(1);
        Assert.Equal("1*:0 11*:75 12:145 2:220 3:300", Seen());
        Touch(2);   // Touching node 2 closes node 1, and selects the first child of node 2.
        Assert.Equal("1:0 2*:80 21*:155 22:225 3:300", Seen());
        Touch(22);
        Assert.Equal("1:0 2*:80 21:155 22*:225 221*:295 222:365 223:435 3:510", Seen());
    }

    [Fact]
    public void A_node_can_be_opened_with_all_above_it()
    {
        VLTreeview.setFirst(222);
        Assert.True(tree.setMultiDepthTreeview(Nodes(tree)));
        Assert.Equal("1:0 2*:80 21:155 22*:225 221:295 222*:365 223:435 3:510", Seen());
        Assert.Equal(0, VLTreeview.getFirst());
        var view = Find("View").Transform.LocalPosition.Y - 200;
        Assert.InRange(view, 80, 590 - 400);   // the opened node is visible, and there is no gap below the last row
        Get<ScrollView>("View").ResetPosition();
        var top = Find("View").Transform.LocalPosition.Y;
        tree.setScrollSelected();
        // The selected path is 2, 22, 222. Each of these rows has one row before it in its own list: 1, 21 and 221. The
        // view scrolls by the heights of those three.
        Assert.Equal(80 + 70 + 70, Find("View").Transform.LocalPosition.Y - top, 0.01);

        VLTreeview.setFirst(11);
        Shown.SetActive(false);
        Shown.SetActive(true);
        Assert.StartsWith("1*:0 11*:75", Seen());
        VLTreeview.setFirst(999);
        Assert.True(tree.setMultiDepthTreeview(Nodes(tree)));
        Assert.Equal("1:0 2:80 3:160", Seen());
        VLTreeview.setFirst(-1);
        tree.setMultiDepthTreeview(Nodes(tree));
        Assert.StartsWith("1*:0 11*:75", Seen());
        Assert.Equal(-1, VLTreeview.getFirst());
    }

    // A node that stands for "all" has the key 0, like the top level of the tree. It must not become its own child.
    [Fact]
    public void A_node_that_would_hold_itself_is_a_leaf()
    {
        var nodes = Nodes(tree);
        nodes[0].Insert(0, tree.getNewNode(0, 0, "all", null));
        nodes[1].Add(tree.getNewNode(1, 1, "itself", null));
        tree.setMultiDepthTreeview(nodes);
        Touch(0);
        Assert.Equal("0*:0 1:80 2:160 3:240", Seen());
        Touch(2);
        Assert.Equal("0:0 1:80 2*:160 21*:235 22:305 3:380", Seen());
    }

    [Fact]
    public void Several_branches_may_stay_open()
    {
        (tree.openOnlyOneNode, tree.closeNode) = (false, false);
        tree.setMultiDepthTreeview(Nodes(tree));
        tree.setFirst();
        Touch(2);
        Assert.Equal("1*:0 11*:75 12:145 2*:220 21*:295 22:365 3:440", Seen());
        Touch(1);   // With `closeNode` off, a touch must not close an open branch of the tree.
        Assert.Equal("1*:0 11*:75 12:145 2*:220 21*:295 22:365 3:440", Seen());
        Assert.Equal("  ", tree.GetTreeNodeObject()[21].GetComponent<DataMapper>()!.getData<TreeviewNode>()!.DP_DEPTH);
    }
}
