namespace rk;

/// A row of a tree.
public partial class TreeviewNode
{
    /// Unique in the tree, and not 0.
    public long NodeKey;
    public string NodeValue = "";

    /// "MAIN" for the first depth, "SUB" below.
    public string NodeType = "";

    /// 0 for the first depth.
    public long ParentNodeKey;

    /// Open, or chosen when there is nothing below it.
    public bool IS_OPEN;
    public bool HAS_CHILD;
    public float HEIGHT, CHILD_HEIGHT;

    /// From 1.
    public int DEPTH;

    /// What the screen shows for it.
    public object? DATA_OBJECT;

    /// Blanks that indent the text.
    public string DP_DEPTH => new(' ', Math.Clamp(DEPTH, 0, 20));
}
