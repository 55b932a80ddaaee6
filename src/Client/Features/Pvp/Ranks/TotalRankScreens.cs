namespace Larkfield;

/// <summary>A tab of the ranking screen. Opens the first ranking in its category.</summary>
public class TotalRankTabController : Component
{
    public string TAB_GROUP = "", TAB_NAME = "", CATEGORY = "";

    /// <summary>Loads the rankings of the selected tab when the screen opens. That is the default one, or the last one if the
    /// player returns from another screen.</summary>
    protected override void OnStarted()
    {
        if (Object.GetComponentAbove<VLTabManager>().OrNull()?.now_tabKey == TAB_NAME)
            setTab();
    }

    /// <summary>Selects the tab's category. Switches the tab only if the category contains rankings.</summary>
    public void setTab() => MainDataManager.getRankingDataManager()?.GetCategoryList(CATEGORY, true, _ =>
    {
        if (this.Alive() && Object.GetComponentAbove<VLTabManager>() is { } tabs)
            tabs.setTab(TAB_GROUP, TAB_NAME, true);
    });
}

/// <summary>An entry in the list of rankings. A click opens the ranking, or a category with more entries.</summary>
public class TotalRankCategoryInfoController : Component
{
    public SceneObject? objSelected;

    public void Click()
    {
        if (objSelected.Alive() && objSelected.ActiveSelf || this.Bound<rk.TotalRankCategory>() is not { } entry)
            return;
        if (string.IsNullOrEmpty(entry.SubCategory))
            MainDataManager.getRankingDataManager()?.LoadTotalRankList(entry.Index);
        else
            MainDataManager.getRankingDataManager()?.GetCategoryList(entry.SubCategory, false, null);
    }
}

/// <summary>Shows the description of the selected ranking.</summary>
public class TotalRankInfoController : Component
{
    public Label? Desc;

    protected override void OnEnabled() => SetDesc();

    public void SetDesc()
    {
        if (Desc.Alive() && MainDataManager.getRankingDataManager()?.SelectedTotalRank is { } board)
            Desc.text = board.DESC ?? "";
    }
}

public class TotalRankCategoryListController : ListController;
public class TotalRankListController : ListController;

/// <summary>A ranking entry. A click opens the details of its player or guild.</summary>
public class TotalRankUserController : Component
{
    /// <summary>Opens the details of the player or guild in this line of the ranking.</summary>
    public void PopInfo()
    {
        if (this.Bound<rk.TotalRankUser>() is { USER_SEQ: 0 })
            PopGuildInfo();
        else
            PopUserInfo();
    }

    public void PopUserInfo()
    {
        if (this.Bound<rk.TotalRankUser>() is { } line)
            MainDataManager.getUserInfoDataManager()?.loadUserInfoBySeq(line.USER_SEQ, line.IDX,
                () => PopupManager.showPopup("UserDetailPopup", isFirst: true), null);
    }

    public void PopGuildInfo()
    {
        if (this.Bound<rk.TotalRankUser>() is { } line)
            MainDataManager.getGuildDataManager()?.loadOtherGuildInfo(line.GUILD_SEQ,
                () => PopupManager.showPopup("OtherGuildInfoPopup"));
    }
}
