namespace Larkfield;

/// <summary>A named position in a template, such as a rider's seat or the position of a skill slot.</summary>
[LayoutData]
public class ShortCutAtItem
{
    public string atName = "";
    public Transform? tr;
}

/// <summary>Base class for components that define named positions in a template.</summary>
public abstract class ShortCutAtBase : Component
{
    public abstract IEnumerable<ShortCutAtItem> GetItems();
}

/// <summary>Gives a name to one object of a layout, so that code can find its position, such as a rider's
/// seat.</summary>
public class ShortCutAtPreset : ShortCutAtBase
{
    public string atName = "";
    public Transform? tr;

    public override IEnumerable<ShortCutAtItem> GetItems()
    {
        yield return new() { atName = atName, tr = tr };
    }
}

/// <summary>Defines several named positions in a template, such as those of skill slots.</summary>
public class ShortCutListPreset : ShortCutAtBase
{
    /// <summary>Whether the objects in `items` are hidden each time this component is enabled.</summary>
    public bool TurnOffOnEnable;
    public ShortCutAtItem[]? items;

    public override IEnumerable<ShortCutAtItem> GetItems() => items ?? [];

    protected override void OnEnabled()
    {
        if (!TurnOffOnEnable)
            return;
        foreach (var item in GetItems())
            if (item.tr.Alive())
                item.tr.Object.SetActive(false);
    }
}
