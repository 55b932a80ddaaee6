namespace Larkfield;

/// Anything with a picture and a name, for screens that show samples.
public class Sample : HaveMapperUpdate
{
    public string NAME = "", DETAIL = "", TEXT = "", ICON = "";
    public int NUMBER, COUNT, PRICE, GRADE = 1;
}

/// Stands in for a screen or popup whose feature isn't there yet: the player can look, but do nothing.
public class PreviewScreen : Component
{
    public void TellNotOpen()
    {
        if (PopupManager.list.Contains(Object))
            PopupManager.close(Object);   // it may lie on a layer above the answer
        PopupManager.showAlertPopup2(L.T("미리보기"), L.T("이 기능은 아직 열리지 않았습니다."));
    }
}

/// Fills the grid beside it from the static data, when it is first shown.
public class PreviewList : Component
{
    /// SQL; its columns are called as the fields of `Sample`.
    public string query = "";

    /// Shows the row that is chosen: the first one, until the player touches another.
    public DataMapper? detail;
    GridMapper? grid;

    protected override void OnEnabled()
    {
        if (!grid.Alive())
        {
            grid = GetComponent<GridMapper>()!;
            grid.setData(MainDataProvider.instance.Alive() ? DataProvider.FastQueryOther<Sample>(query) : [], false);
        }
        if (grid.getDrawedDataMapperList() is [var first, ..])
            Choose(first);
    }

    public void Choose(DataMapper slot)
    {
        if (!detail.Alive())
            return;
        grid!.SelectedSlot = slot.GetComponent<ISelectableSlot>();
        detail.setData(slot.data);
    }
}

/// A row of a PreviewList.
public class PreviewSlot : Component, ISelectableSlot
{
    /// On show while the row is the chosen one.
    public SceneObject? mark;

    public void OnClick() => GetComponentAbove<PreviewList>().OrNull()?.Choose(GetComponent<DataMapper>()!);
    public void OnSelected(bool flag) => mark.OrNull()?.SetActive(flag);
    public void SetEnd() { }
}
