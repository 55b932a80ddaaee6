namespace Larkfield;

/// <summary>Stands on a row of the codex's tree, and taps it when it appears already open.</summary>
public class CollectionSelector : Component
{
    protected override void OnEnabled()
    {
        if (GetComponent<DataMapper>() is { } mapper && mapper.getData<rk.TreeviewNode>() is { IS_OPEN: true })
            Object.Send("OnClick");
    }
}
