using rk;

namespace Larkfield;

/// <summary>
/// A tree of rows in a view. The first depth is drawn at once, every further one when its parent is first opened. A row
/// of the first depth is made from `MainNodePrefName`, the others from `SubNodePrefName`, and bound to its
/// TreeviewNode.
///
/// A screen may ask with `setFirst(key)` for a node to be opened with all above it, before it hands over the nodes.
/// </summary>
public partial class VLTreeview : Component
{
    const string SubListLayer = "_SubListLayer";
    static long first_nd_key;

    /// <summary>Whether opening or choosing a row closes its siblings.</summary>
    public bool openOnlyOneNode = true;

    /// <summary>The content of the view, with the view and its panel on it.</summary>
    public SceneObject? DrawLayer;
    public string MainNodePrefName = "", SubNodePrefName = "";
    public int MainNodeHeight = 80, SubNodeHeight = 70;

    /// <summary>Whether the view scrolls to the touched row.</summary>
    public bool clickFocus = true;

    /// <summary>Whether touching an open row closes it. When false, it chooses the row's first child instead.</summary>
    public bool closeNode = true;

    Dictionary<long, SceneObject> treenode_obj_dic = [];
    Dictionary<long, TreeviewNode> treenodeview_dic = [];
    Dictionary<long, List<TreeviewNode>> multidepth_dic = [];

    // The keys of nodes whose children were created.
    readonly HashSet<long> draw_node_dic = [];

    /// <summary>Sets the node that the next drawing opens. Negative: the first one, each time.</summary>
    public static void setFirst(long k1) => first_nd_key = k1;
    public static long getFirst() => first_nd_key;

    public TreeviewNode getNewNode(long key, string value, object? data) => getNewNode(0, key, value, data);
    public TreeviewNode getNewNode(long parent_key, long key, string value, object? data)
        => new() { ParentNodeKey = parent_key, NodeKey = key, NodeValue = value, DATA_OBJECT = data };

    public Dictionary<long, SceneObject> GetTreeNodeObject() => treenode_obj_dic;

    protected override void OnEnabled()
    {
        if (first_nd_key > 0 && treenode_obj_dic.Count > 0)
            setFirst();
    }

    /// <summary>Draws a tree. `dic` has lists of nodes by the key of their parent; key 0 has the first depth. Returns
    /// true when a node was opened that somebody asked for.</summary>
    public bool setMultiDepthTreeview(Dictionary<long, List<TreeviewNode>> dic)
    {
        multidepth_dic = dic;
        treenode_obj_dic = [];
        treenodeview_dic = [];
        draw_node_dic.Clear();
        return drawFirstDepth();
    }

    public bool drawFirstDepth()
    {
        if (!DrawLayer.Alive())
        {
            Log.Error("No DrawLayer");
            return false;
        }
        DrawLayer.DestroyChildren();
        Register(0);
        DrawRows(0, DrawLayer, 1);
        BeginView();
        if (first_nd_key == 0)
            return false;
        setFirst();
        return true;
    }

    void DrawRows(long parentKey, SceneObject parent, int depth)
    {
        var isMain = depth == 1;
        var height = isMain ? MainNodeHeight : SubNodeHeight;
        var list = multidepth_dic.GetValueOrDefault(parentKey) ?? [];
        for (var i = 0; i < list.Count; i++)
        {
            var tn = list[i];
            (tn.NodeType, tn.HEIGHT, tn.DEPTH) = (isMain ? "MAIN" : "SUB", height, depth);
            tn.HAS_CHILD = HasChildren(tn);
            var template = isMain ? MainNodePrefName : SubNodePrefName;
            var row = PrefabMananger.SlotInstantiateToParentLocalPos(template, parent.Transform, new(0, -i * height, 0),
                false).OrNull()
                ?? throw new InvalidOperationException($"{Object.Path} needs the slot template \"{template}\"");
            row.GetOrAddComponent<UIButtonHandler>().handler = () => ClickNode(row, tn);
            if (row.GetComponent<DataMapper>() is { } mapper)
                mapper.setData(tn);
            treenode_obj_dic[tn.NodeKey] = row;
            row.SetActive(true);
        }
    }

    bool HasChildren(TreeviewNode tn) => Below(tn).Count > 0;

    // The children of a node. If another node has the same key, this one has none: its list would hold itself.
    List<TreeviewNode> Below(TreeviewNode tn)
        => ReferenceEquals(treenodeview_dic.GetValueOrDefault(tn.NodeKey), tn)
            ? multidepth_dic.GetValueOrDefault(tn.NodeKey) ?? [] : [];

    // Enters the nodes below a parent by their keys. Key 0 is no node's own, for it is the parent of the first depth.
    void Register(long parentKey)
    {
        foreach (var tn in multidepth_dic.GetValueOrDefault(parentKey) ?? [])
            if (tn.NodeKey != 0 && treenodeview_dic.TryAdd(tn.NodeKey, tn))
                Register(tn.NodeKey);
    }

    /// <summary>Opens the node that was asked for, else the first one.</summary>
    public void setFirst()
    {
        if (first_nd_key <= 0)
        {
            if (multidepth_dic.GetValueOrDefault(0) is [var first, ..])
                _ClickNode(treenode_obj_dic[first.NodeKey], first, true);
            return;
        }
        var path = new Stack<TreeviewNode>();
        for (var key = first_nd_key; treenodeview_dic.TryGetValue(key, out var tn) && !path.Contains(tn); key = tn.ParentNodeKey)
            path.Push(tn);
        first_nd_key = 0;
        foreach (var tn in path)
            _ClickNode(treenode_obj_dic[tn.NodeKey], tn, true);
    }

    public void ClickNode(SceneObject nodeObj, TreeviewNode tn)
    {
        if (!closeNode && tn.IS_OPEN)
        {
            if (Below(tn) is not [{ IS_OPEN: false } first, ..])
                return;
            (nodeObj, tn) = (treenode_obj_dic[first.NodeKey], first);
        }
        _ClickNode(nodeObj, tn, false);
    }

    void _ClickNode(SceneObject nodeObj, TreeviewNode tn, bool force_open)
    {
        (last_tn, last_node) = (tn, nodeObj);
        var isFirstTime = draw_node_dic.Add(tn.NodeKey);
        if (isFirstTime && HasChildren(tn))
            DrawRows(tn.NodeKey, SubLayerOf(nodeObj).OrNull() ?? AddSubLayer(nodeObj, tn), tn.DEPTH + 1);
        tn.IS_OPEN = isFirstTime || force_open || !tn.IS_OPEN || !HasChildren(tn) && IsOnlyChoice(tn);
        SetHeight(tn, nodeObj);
        if (HasChildren(tn) && tn.IS_OPEN)
        {
            var first = Below(tn)[0];
            _ClickNode(treenode_obj_dic[first.NodeKey], first, true);
        }
        if (clickFocus)
            ScrollTo(nodeObj, tn);
    }

    // Whether no sibling of the node is open. Such a node stays open.
    bool IsOnlyChoice(TreeviewNode tn) => !Siblings(tn).Exists(s => s.IS_OPEN && s != tn);

    List<TreeviewNode> Siblings(TreeviewNode tn) => multidepth_dic.GetValueOrDefault(tn.ParentNodeKey) ?? [];

    static SceneObject? SubLayerOf(SceneObject row) => row.Find(SubListLayer);

    SceneObject AddSubLayer(SceneObject row, TreeviewNode tn)
    {
        var layer = new SceneObject(SubListLayer, row);
        layer.Transform.LocalPosition = new(0, -((int)tn.HEIGHT + SubNodeHeight) / 2, 0);
        return layer;
    }

    // Sets the heights: stacks the touched row and its siblings with what is open below them, then does so for each row
    // above.
    void SetHeight(TreeviewNode tn, SceneObject nodeObj)
    {
        var sum = 0f;
        foreach (var s in Siblings(tn))
        {
            if (!treenode_obj_dic.TryGetValue(s.NodeKey, out var row))
                continue;
            if (openOnlyOneNode && !ReferenceEquals(row, nodeObj))
                s.IS_OPEN = false;
            if (SubLayerOf(row) is { } layer)
                layer.SetActive(s.IS_OPEN);
            row.Transform.LocalPosition = new(0, -sum, 0);
            if (row.GetComponent<DataMapper>() is { } mapper)
                mapper.reloadData();
            sum += s.HEIGHT + GetChildHeight(s);
        }
        last_height = sum;
        if (treenodeview_dic.TryGetValue(tn.ParentNodeKey, out var parent))
            SetHeight(parent, treenode_obj_dic[parent.NodeKey]);
    }

    float GetChildHeight(TreeviewNode t)
        => t.IS_OPEN && draw_node_dic.Contains(t.NodeKey)
            ? Below(t).Sum(c => c.HEIGHT + GetChildHeight(c)) : 0;
}
