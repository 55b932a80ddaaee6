namespace Larkfield;

/// <summary>A place in a template, by name: where a rider sits, where a skill slot belongs.</summary>
[LayoutData]
public class ShortCutAtItem
{
    public string atName = "";
    public Transform? tr;
}

/// <summary>Tells the named places of its template. Whoever builds on a template collects those of all such components
/// in it.</summary>
public abstract class ShortCutAtBase : Component
{
    public abstract IEnumerable<ShortCutAtItem> GetItems();
}

/// <summary>One place.</summary>
public class ShortCutAtPreset : ShortCutAtBase
{
    public string atName = "";
    public Transform? tr;

    public override IEnumerable<ShortCutAtItem> GetItems()
    {
        yield return new() { atName = atName, tr = tr };
    }
}

/// <summary>Many places.</summary>
public class ShortCutListPreset : ShortCutAtBase
{
    /// <summary>Hides what stands there until somebody shows it.</summary>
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
