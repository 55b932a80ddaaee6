namespace Larkfield;

/// <summary>Lays a table out when it is asked to.</summary>
public class UITableReposition : Component
{
    /// <summary>The own one unless set.</summary>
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
