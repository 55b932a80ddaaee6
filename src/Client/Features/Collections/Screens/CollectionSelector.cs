namespace Larkfield;

/// <summary>Chooses its row by itself when the tree says that it is open.</summary>
public class CollectionSelector : Component
{
    protected override void OnEnabled()
    {
        if (GetComponent<DataMapper>() is { } mapper && mapper.getData<rk.TreeviewNode>() is { IS_OPEN: true })
            Object.Send("OnClick");
    }
}
