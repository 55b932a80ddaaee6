namespace Larkfield;

/// <summary>A position in a template, by name: where a rider sits, where a skill slot belongs.</summary>
[LayoutData]
public class ShortCutAtItem
{
    public string atName = "";
    public Transform? tr;
}

/// <summary>Names positions in its template. Code that uses a template collects them from all such
/// components.</summary>
public abstract class ShortCutAtBase : Component
{
    public abstract IEnumerable<ShortCutAtItem> GetItems();
}

/// <summary>Names one position.</summary>
public class ShortCutAtPreset : ShortCutAtBase
{
    public string atName = "";
    public Transform? tr;

    public override IEnumerable<ShortCutAtItem> GetItems()
    {
        yield return new() { atName = atName, tr = tr };
    }
}

/// <summary>Names several positions.</summary>
public class ShortCutListPreset : ShortCutAtBase
{
    /// <summary>Hides the objects at these positions each time this is enabled.</summary>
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
