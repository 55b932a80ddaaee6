namespace Larkfield;

/// A tab of the total ranking: shows the first boards of its category.
public class TotalRankTabController : Component
{
    public string TAB_GROUP = "", TAB_NAME = "", CATEGORY = "";

    /// The screen opens with the boards of its default tab.
    protected override void OnStarted()
    {
        if (Object.GetComponent<VLTab>() is { IsDefault: true })
            setTab();
    }

    /// The tab changes once boards are reached.
    public void setTab() => MainDataManager.getRankingDataManager()?.GetCategoryList(CATEGORY, true, _ =>
    {
        if (this.Alive() && Object.GetComponentAbove<VLTabManager>() is { } tabs)
            tabs.setTab(TAB_GROUP, TAB_NAME, true);
    });
}

/// An entry of a category: a board, or a branch that leads to some.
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

/// Says what the selected board counts.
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

/// A line of a board: opens the details of the player or of their guild.
public class TotalRankUserController : Component
{
    /// Whoever the line is about.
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
