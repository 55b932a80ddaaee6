namespace Larkfield;

/// <summary>Lets `ItemDetailInfoController2` find a `Table` in its popup and rearrange the table's rows.</summary>
public class UITableReposition : Component
{
    /// <summary>The table to update. Defaults to the one on this object.</summary>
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
