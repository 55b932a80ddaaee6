namespace Larkfield;

/// Lays a table out when it is asked to.
public class UITableReposition : Component
{
    /// The own one unless set.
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
