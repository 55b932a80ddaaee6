namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public partial class CollectionDataManager
{
    public void InitDoneCollectList(bool isNew, Action? cb) => cb?.Invoke();
    public bool IsCollectedItem(int item_idx) => false;
    public void MoveCollectionUI(int item_idx) => Awaited.Tell();
}
