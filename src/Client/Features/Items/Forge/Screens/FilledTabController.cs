namespace Larkfield;

/// <summary>Opens the first tab that has something in it, if the bag below this `VLTabManager` opens on an empty
/// one.</summary>
public class FilledTabController : Component
{
    protected override void OnEnabled()
    {
        if (GetComponent<VLTabManager>() is { tabArr: { } tabs } manager && IsEmpty(manager.now_tabKey)
            && Array.Find(tabs, tab => !IsEmpty(tab.TabKey)) is { } filled)
            manager.setTab2(filled.TabKey);
    }

    static bool IsEmpty(string tab) => MainDataManager.itemMgr?.getInvenSlotListByTabType(tab).Count is not > 0;
}
