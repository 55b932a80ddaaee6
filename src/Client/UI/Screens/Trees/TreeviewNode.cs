namespace rk;

/// <summary>A row of a tree.</summary>
public class TreeviewNode
{
    /// <summary>The node's key: unique in the tree, and not 0.</summary>
    public long NodeKey;
    public string NodeValue = "";

    /// <summary>"MAIN" for top-level nodes, "SUB" for all others.</summary>
    public string NodeType = "";

    /// <summary>The parent's `NodeKey`; 0 for top-level nodes.</summary>
    public long ParentNodeKey;

    /// <summary>Whether the node is expanded or, if it has no children, selected.</summary>
    public bool IS_OPEN;
    public bool HAS_CHILD;
    public float HEIGHT, CHILD_HEIGHT;

    /// <summary>The depth in the tree, counted from 1.</summary>
    public int DEPTH;

    /// <summary>The record that the row shows.</summary>
    public object? DATA_OBJECT;

    /// <summary>Spaces that indent the text by the node's depth.</summary>
    public string DP_DEPTH => new(' ', Math.Clamp(DEPTH, 0, 20));
}
