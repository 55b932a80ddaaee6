namespace Larkfield;

/// <summary>Selects this row of the codex's tree when it appears, if it is marked as open.</summary>
public class CollectionSelector : Component
{
    protected override void OnEnabled()
    {
        if (GetComponent<DataMapper>() is { } mapper && mapper.getData<rk.TreeviewNode>() is { IS_OPEN: true })
            Object.Send("OnClick");
    }
}
