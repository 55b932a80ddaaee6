namespace Larkfield;

/// <summary>Opens the rankings or the rewards of one PvP type: "ARENA", "FIELD" or "GUILD_WAR".</summary>
public class RankingPopupOpener : Component
{
    public string TotalRankingPopupName = "TotalRankingPopup", RankingRewardPopupName = "RankingRewardPopup";
    public string Rank_Type = "";

    public void showTotalRankingPopup()
    {
        if (Open(TotalRankingPopupName) is not { } popup)
            return;
        popup.Rank_Type = Rank_Type;
        popup.CheckFriendTab();
        popup.showTotalRanking();
        popup.showMyRanking(popup.MyRankingTotal);
    }

    public void showRankingRewardPopup()
    {
        if (Open(RankingRewardPopupName) is not { } popup)
            return;
        popup.MyRewardSetting(Rank_Type);
        popup.showRankingReward();
    }

    static RankingPopupController? Open(string name)
        => PopupManager.showPopup(name).OrNull()?.GetComponent<RankingPopupController>().OrNull();
}

/// <summary>Shows the rankings of one PvP type or the rewards of its tiers. Each has its own layout.</summary>
public class RankingPopupController : Component
{
    [State] public string Rank_Type = "";
    public string RankChildKey = "", RewardChildKey = "";
    public UIGrid? ListGrid, FriendGrid, RewardGrid, TabGrid;
    public SceneObject? ListEmptyLayer, FriendEmptyLayer, FriendTab;

    /// <summary>The parent object for the rewards of the player's tier. Its own label is shown only if there are
    /// none.</summary>
    public Transform? CurrentMyRewardParent;
    [State] public VLTabManager? STM;
    public DataMapper[]? MyRankRewardInfo;
    public DataMapper? MyRankingTotal;

    static PvpDataManager? Pvp => MainDataManager.getPvpDataManager();
    static GuildDataManager? Guild => MainDataManager.getGuildDataManager();

    // The player's own entry in the ranking.
    rk.RankInfo? Own => Rank_Type switch
    {
        "ARENA" => Pvp?.getUserArenaRank(),
        "FIELD" => Pvp?.getUserFieldRank(),
        "GUILD_WAR" => Guild?.getUserGuildRank(),
        _ => null,
    };

    protected override void OnCreated() => STM = Object.GetComponent<VLTabManager>();

    public void showTotalRanking()
    {
        if (Rank_Type is "ARENA" or "FIELD")
            Pvp?.loadTotalRanking(Rank_Type, () => drawRank(Pvp.getTotalRanking(), ListGrid, ListEmptyLayer));
        else if (Rank_Type == "GUILD_WAR")
            Guild?.loadGuildWarRanking(() => drawRank(Guild.getGuildWarRanking(), ListGrid, ListEmptyLayer));
    }

    public void showFriendRanking()
        => Pvp?.loadFriendRanking(Rank_Type, () => drawRank(Pvp.getTotalRanking(), FriendGrid, FriendEmptyLayer));

    public void showMyRanking(DataMapper? mapper)
    {
        if (mapper.Alive() && Own is { } line)
        {
            line.RANK_TYPE = Rank_Type;
            mapper.setDataObject(line);
        }
    }

    /// <summary>Despite its name, claims the player's reward of the last league.</summary>
    public void showMyReward()
    {
        void Renew() => MyRewardSetting(Rank_Type);
        if (Rank_Type is "ARENA" or "FIELD")
            Pvp?.getPvPRankReward(Rank_Type, Renew);
        else if (Rank_Type == "GUILD_WAR")
            Guild?.getGuildWarRankReward(Renew);
    }

    public void showRankingReward()
    {
        var tiers = MainDataProvider.getRankProvider();
        drawReward(Rank_Type switch
        {
            "ARENA" => tiers?.getArenaRankList(),
            "FIELD" => tiers?.getFieldRankList(),
            "GUILD_WAR" => tiers?.getGuildwarRankList(),
            _ => null,
        } ?? []);
    }

    public void MyRewardSetting(string rank_type)
    {
        Rank_Type = rank_type;
        foreach (var mapper in MyRankRewardInfo ?? [])
            showMyRanking(mapper);
    }

    /// <summary>Hides the friends tab for guild rankings, which don't support it.</summary>
    public void CheckFriendTab()
    {
        if (FriendTab.Alive())
            FriendTab.SetActive(Rank_Type != "GUILD_WAR");
        LayOut(TabGrid);
    }

    void drawRank(List<rk.RankInfo> lines, UIGrid? grid, SceneObject? emptyLayer)
    {
        if (!this.Alive() || !grid.Alive())
            return;   // the popup was closed before the reply arrived
        VLUtil.DestroyAllChildren(grid);
        lines.Sort(InOrder);
        if (emptyLayer.Alive())
            emptyLayer.SetActive(lines.Count == 0);
        for (var i = 0; i < lines.Count; i++)
        {
            if (PrefabMananger.SlotInstantiateToParentLocalZero(RankChildKey, grid.Transform) is not { } slot)
                return;
            lines[i].RANK_TYPE = Rank_Type;
            slot.Name = $"RANK_{i:000}";
            slot.Bind(lines[i]);
        }
        LayOut(grid);
    }

    // Compares by rank and then by name. Players without a rank come last.
    static int InOrder(rk.RankInfo a, rk.RankInfo b)
        => a.GRADE == b.GRADE ? string.Compare(a.NAME, b.NAME, StringComparison.CurrentCulture)
            : a.GRADE == 0 ? 1
            : b.GRADE == 0 ? -1
            : a.GRADE.CompareTo(b.GRADE);

    void drawReward(List<rk.Rank> tiers)
    {
        if (!RewardGrid.Alive())
            return;
        VLUtil.DestroyAllChildren(RewardGrid);
        VLUtil.DestroyAllChildren(CurrentMyRewardParent);
        ShowCurrentLabel(true);
        foreach (var tier in tiers)
        {
            if (Rank_Type is "ARENA" or "FIELD" or "GUILD_WAR")
                tier.IS_MY_REWARD = Own?.RANK_IDX == tier.RANK_IDX;
            if (tier.IS_MY_REWARD && CurrentMyRewardParent.Alive())
            {
                ShowCurrentLabel(false);
                PrefabMananger.SlotInstantiateToParentLocalZero(RewardChildKey, CurrentMyRewardParent).Bind(tier);
            }
            PrefabMananger.SlotInstantiateToParentLocalZero(RewardChildKey, RewardGrid.Transform).Bind(tier);
        }
        LayOut(RewardGrid);
    }

    void ShowCurrentLabel(bool isShown)
    {
        if (CurrentMyRewardParent.OrNull()?.GetComponent<Label>().OrNull() is { } label)
            label.Enabled = isShown;
    }

    static void LayOut(UIGrid? grid)
    {
        if (!grid.Alive())
            return;
        grid.Reposition();
        VLUtil.ResetPosition(grid);
    }
}

/// <summary>Shows the reward for reaching one tier of a ranking. Currency is shown separately from the items.</summary>
public class RankingRewardSlotController : Component
{
    [State] public DataMapper? dm;
    public DataMapper? TargetDM;

    protected override void OnStarted()
    {
        dm = Object.GetComponent<DataMapper>();
        if (!dm.Alive())
            Log.Error("No Data Mapper");
        else if (TargetDM.Alive() && dm.getData<rk.Rank>()?.USER_RESOURCE_REWARD is { } reward)
            TargetDM.setDataObject(reward);
    }

    public void ShowRewardInfo(DataMapper? rewardDM)
    {
        if (rewardDM.OrNull()?.getData<rk.Reward>() is { } reward)
            PopupManager.showPopup("AchieveRewardPopup", isFirst: true).Bind(reward);
    }
}

/// <summary>A ranking entry. A click opens the details of its player.</summary>
public class PvpRankingSlotController : Component
{
    public void showOtherUserDetailPopup()
    {
        if (this.Bound<rk.RankInfo>() is not { } line)
            return;
        if (Object.GetComponentAbove<RankingPopupController>() is not { } popup)
            Log.Error("No RankingPopupController");
        else if (popup.Rank_Type is "ARENA" or "FIELD")
            MainDataManager.getUserInfoDataManager()?.loadUserInfoByUnitSeq(line.SEQ,
                () => PopupManager.showPopup("UserDetailPopup", isFirst: true), null);
        else if (popup.Rank_Type == "GUILD_WAR")
            MainDataManager.getGuildDataManager()?.loadOtherGuildInfo(line.SEQ,
                () => PopupManager.showPopup("OtherGuildInfoPopup", isFirst: true));
    }
}
