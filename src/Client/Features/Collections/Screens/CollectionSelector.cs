namespace Larkfield;

/// <summary>Clicks this row of the codex's tree when the row appears, if its node is already open.</summary>
[UnusedHere]
public class CollectionSelector : Component
{
    protected override void OnEnabled()
    {
        if (GetComponent<DataMapper>() is { } mapper && mapper.getData<rk.TreeviewNode>() is { IS_OPEN: true })
            Object.Send("OnClick");
    }
}
