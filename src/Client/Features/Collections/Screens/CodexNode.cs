namespace Larkfield;

/// <summary>A page in the codex's tree. The page becomes the selected one when its node opens, by a click or by
/// code.</summary>
public class CodexNode : Component
{
    bool wasOpen;

    protected override void OnCreated()
    {
        if (GetComponent<DataMapper>() is { } mapper)
            mapper.onDataChanged += Select;
    }

    void Select()
    {
        if (this.Bound<rk.TreeviewNode>() is not { HAS_CHILD: false } node || node.IS_OPEN == wasOpen)
            return;
        wasOpen = node.IS_OPEN;
        if (!wasOpen)
            return;
        if (node.DATA_OBJECT is rk.Collection collection)
            MainDataManager.getCollectionDataManager()!.SELECT_COLLECTION = collection;
        else if (node.DATA_OBJECT is rk.Achievement row && MainDataManager.getQuestDataManager() is { } goals)
        {
            goals.IS_ACHIEVE_ALL = false;
            goals.setSelectedAchieve(row, "");
        }
    }
}
