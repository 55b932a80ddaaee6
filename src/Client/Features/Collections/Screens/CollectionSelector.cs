namespace Larkfield;

/// <summary>Selects its row in the codex's tree if the row is already open when it appears.</summary>
public class CollectionSelector : Component
{
    protected override void OnEnabled()
    {
        if (GetComponent<DataMapper>() is { } mapper && mapper.getData<rk.TreeviewNode>() is { IS_OPEN: true })
            Object.Send("OnClick");
    }
}
