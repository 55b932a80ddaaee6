using rk;

namespace Larkfield;

/// <summary>A scrollable tree. Top-level rows are created at once, all others when their parent is first expanded.
/// Top-level rows are instances of `MainNodePrefName`, all others of `SubNodePrefName`. Each is bound to its
/// `TreeviewNode`.
///
/// To open a certain node, including its ancestors, call `setFirst(key)` before passing the nodes to the tree.
///</summary>
public partial class VLTreeview : Component
{
    const string SubListLayer = "_SubListLayer";
    static long first_nd_key;

    /// <summary>Whether expanding or selecting a row collapses its siblings.</summary>
    public bool openOnlyOneNode = true;

    /// <summary>The parent of the rows, which lies within the scroll view.</summary>
    public SceneObject? DrawLayer;
    public string MainNodePrefName = "", SubNodePrefName = "";
    public int MainNodeHeight = 80, SubNodeHeight = 70;

    /// <summary>Whether the view scrolls to the touched row.</summary>
    public bool clickFocus = true;

    /// <summary>Whether touching an expanded row collapses it. If false, the touch selects the row's first
    /// child.</summary>
    public bool closeNode = true;

    Dictionary<long, SceneObject> treenode_obj_dic = [];
    Dictionary<long, TreeviewNode> treenodeview_dic = [];
    Dictionary<long, List<TreeviewNode>> multidepth_dic = [];

    // The `NodeKey` of each node whose child rows have been created.
    readonly HashSet<long> draw_node_dic = [];

    /// <summary>Sets the key of the node that the next tree opens when it is drawn. If `k1` is negative, all trees open
    /// their first node from now on.</summary>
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

    /// <summary>Draws a tree. `dic` contains the children of each node by the node's key, and the top level at key 0.
    /// Returns true if a node was opened because of an earlier `setFirst`.</summary>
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

    // Returns a node's children. If several nodes have the same `NodeKey`, only the first one has children.
    List<TreeviewNode> Below(TreeviewNode tn)
        => ReferenceEquals(treenodeview_dic.GetValueOrDefault(tn.NodeKey), tn)
            ? multidepth_dic.GetValueOrDefault(tn.NodeKey) ?? [] : [];

    // Registers all nodes below a parent by their keys. Key 0 is skipped, because it stands for the top level.
    void Register(long parentKey)
    {
        foreach (var tn in multidepth_dic.GetValueOrDefault(parentKey) ?? [])
            if (tn.NodeKey != 0 && treenodeview_dic.TryAdd(tn.NodeKey, tn))
                Register(tn.NodeKey);
    }

    /// <summary>Opens the node that was requested with `setFirst(key)` or, if there is none, the first node.</summary>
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

    // Whether this is the only open row of its level. Touching it again then doesn't close it.
    bool IsOnlyChoice(TreeviewNode tn) => !Siblings(tn).Exists(s => s.IS_OPEN && s != tn);

    List<TreeviewNode> Siblings(TreeviewNode tn) => multidepth_dic.GetValueOrDefault(tn.ParentNodeKey) ?? [];

    static SceneObject? SubLayerOf(SceneObject row) => row.Find(SubListLayer);

    SceneObject AddSubLayer(SceneObject row, TreeviewNode tn)
    {
        var layer = new SceneObject(SubListLayer, row);
        layer.Transform.LocalPosition = new(0, -((int)tn.HEIGHT + SubNodeHeight) / 2, 0);
        return layer;
    }

    // Lays out the touched row and its siblings below each other, including expanded children, then does the same for
    // each ancestor.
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
