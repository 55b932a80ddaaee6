namespace Larkfield;

/// <summary>Lays a table out when it is asked to.</summary>
public class UITableReposition : Component
{
    /// <summary>The table to lay out; by default the one on this object.</summary>
    public Table? Target;

    public void Reposition()
    {
        if (!this.Alive())
            return;
        if (!Target.Alive())
            Target = Object.GetComponent<Table>();
        if (Target.Alive())
            Target.Reposition();
    }
}
