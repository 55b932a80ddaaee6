namespace Larkfield;

/// <summary>Shows the main categories of achievements or missions in a grid, and the goals of the selected
/// one.</summary>
public class CategoryGridController : Component
{
    public GridMapper? CategoryGridMapper;
    public RollingGridMapper? ListGridMapper;

    /// <summary>What the grid shows: "ACHIEVEMENT" or "MISSION".</summary>
    public string CategoryType = "ACHIEVEMENT";

    /// <summary>Shows the overall progress in the selected category of achievements or missions.</summary>
    public DataMapper? TopMissionDM;

    // Copies of the category rows. The originals are shared between screens, so they can't hold this grid's selection.
    List<rk.Achievement> new_chap_list = [];
    rk.Achievement? s_achv;

    static QuestDataManager Manager => MainDataManager.getQuestDataManager()!;

    protected override void OnCreated() => initCategory();
    protected override void OnEnabled() => initList();

    public void initCategory()
    {
        new_chap_list = [.. Manager.getAchievMainCateListByType(CategoryType).Select(row => new rk.Achievement
        {
            TYPE = row.TYPE, ACHIEVEMENT_IDX = row.ACHIEVEMENT_IDX, CATEGORY_IDX = row.CATEGORY_IDX, CATEGORY_NAME = row.CATEGORY_NAME,
        })];
        if (CategoryGridMapper.Alive())
            CategoryGridMapper.setData(new_chap_list, false);
    }

    public void initList()
    {
        if (CategoryType == "MISSION")
            Manager.UpdateResetMission(Show);
        else
            Show();
    }

    void Show()
    {
        if (!this.Alive())
            return;
        Manager.Fire("onResetMissionUpdate");
        if (Manager.getSelectedAchieve() is { } selected && IsOfThisKind(selected.TYPE))
        {
            Choose(selected);
            Manager.removeSelectedAchieve();
        }
        s_achv ??= new_chap_list.FirstOrDefault();
        if (s_achv != null)
            SelectMainAchievemenetCategory(s_achv);
        // The category that another screen asked for is open now. Clear the request, so that it doesn't affect other
        // lists.
        VLTreeview.setFirst(0);
    }

    bool IsOfThisKind(string? type) => type == CategoryType || CategoryType == "MISSION" && rk.Achievement.IsMission(type);

    public void SelectMainAchievemenetCategory(rk.Achievement row)
    {
        var records = Manager.getAchievementListByMainCate2(row);
        Manager.setAchievementInfo(records);
        if (ListGridMapper.Alive())
            ListGridMapper.setData(records.FindAll(record => record.ORDER_BY_SORT_IDX > 0), false);
        Choose(row);
    }

    /// <summary>Redraws the list after a change, and leaves in place what the player sees.</summary>
    public void Refresh()
    {
        if (s_achv is { } shown && ListGridMapper.Alive())
            ListGridMapper.KeepInPlace(() => SelectMainAchievemenetCategory(shown));
    }

    void Choose(rk.Achievement row)
    {
        s_achv = row;
        foreach (var chapter in new_chap_list)
        {
            chapter.IS_SELECTED = chapter.CATEGORY_IDX == row.CATEGORY_IDX;
            chapter.DoMapperUpdate();
        }
        if (TopMissionDM.Alive() && Manager.getTopMissionInfo(row.CATEGORY_IDX) is { } top)
            TopMissionDM.setData(top);
    }
}

/// <summary>A cell of the grid of achievement categories. A click selects its category.</summary>
public class AchieveCategoryInfoController : Component
{
    public void SelectMainAchieveCategory()
    {
        if (this.Bound<rk.Achievement>() is not { } row)
            return;
        GetComponentAbove<CategoryGridController>().OrNull()?.SelectMainAchievemenetCategory(row);
        MainDataManager.getQuestDataManager()!.setSelectedAchieve(row, "");
    }
}

/// <summary>A tab that shows one category of achievements. Its `TabKey` is the category's name.</summary>
[UnusedHere]
public class AchievementTapController : Component
{
    public string category_key = "";
    rk.Achievement? achv;
    VLDropDownTab? ddt;

    protected override void OnCreated() => InitAchieveTap();

    public void InitAchieveTap()
    {
        if (GetComponent<VLTab>() is not { } tab)
            return;
        ddt = GetComponent<VLDropDownTab>();
        category_key = tab.TabKey;
        achv = MainDataProvider.getAchievementProvider()?.getSubCateAchievementBySubName(category_key);
        Object.GetOrAddComponent<EventTrigger>().onClick.Add(SelectAchieveTap);
        if (achv != null && GetComponent<DataMapper>() is { } mapper)
            mapper.setData(achv);
    }

    public void SelectAchieveTap()
    {
        if (ddt.Alive() && ddt.childSlots.Alive() && ddt.childSlots.ActiveSelf)
            return;
        MainDataManager.getQuestDataManager()!.IS_ACHIEVE_ALL = false;
        MainDataManager.getQuestDataManager()!.setSelectedAchieve(achv, "");
    }
}

/// <summary>The list of goals in the selected category.</summary>
public class AchievementListController : ListController
{
    /// <summary>Unless both are true, `type_key` is passed as an argument to the method that returns the
    /// list.</summary>
    public bool IsTabCategory = true, IsCategory = true;
    public string type_key = "ACHIEVEMENT";

    public override void _drawList()
    {
        if (IsTabCategory && !IsCategory && !prevDataMapper.Alive())
            return;
        base._drawList();
    }

    public override List<object?> getListParam() => IsTabCategory && IsCategory ? [] : [type_key];
}
