using RC;

namespace Larkfield;

/// <summary>Manages the rankings. They are organised in a category tree, and each is loaded when selected.</summary>
public class RankingDataManager : DataManager
{
    readonly Dictionary<string, rk.TotalRankCategory[]> totalRankCategoryDic = [];

    // The loaded rankings, by their index: the time at which the server created each, and its players.
    readonly Dictionary<int, string> totalRankAtDic = [];
    readonly Dictionary<int, rk.TotalRankUser[]> totalRankUserDic = [];

    rk.TotalRankUser[]? totalRankList;
    rk.TotalRankCategory[]? totalRankCategoryList, totalRankSubCategoryList;
    int selectedTotalRankIdx;

    public event EventManager.VoidDelegate? onLoadTotalRankList, onLoadTotalRankCategoryList, onLoadTotalRankSubCategoryList,
        onSelectCategory;

    /// <summary>The selected ranking; null before the first one is loaded.</summary>
    public rk.TotalRank? SelectedTotalRank { get; set; }

    public int GetSelectedTotalRankIdx() => selectedTotalRankIdx;
    public rk.TotalRankUser[]? GetTotalRankList() => totalRankList;
    public rk.TotalRankCategory[]? GetTotalRankCategoryList() => totalRankCategoryList;
    public rk.TotalRankCategory[]? GetTotalRankSubCategoryList() => totalRankSubCategoryList;

    /// <summary>Returns the top three in the order of the podium from left to right: second, first, third.</summary>
    public rk.TotalRankUser[] GetTotalRankPodium() => totalRankList switch
    {
        [var first, var second, var third, ..] => [second, first, third],
        [var first, var second] => [second, first],
        _ => totalRankList ?? [],
    };

    /// <summary>Returns the player's own line of the loaded ranking or, in a ranking of guilds, that of the player's
    /// guild. Empty if there is none.</summary>
    public rk.TotalRankUser[] GetMyTotalRank() => [.. (totalRankList ?? []).Where(line => line.IS_OWN)];

    public override Type getDataType() => typeof(rk.TotalRankUser);

    /// <summary>Opens a category of rankings. Loads its first ranking, or the one that ranks by the same value as the
    /// last one shown. `cb` isn't called if the category is empty.</summary>
    public void GetCategoryList(string category, bool isMainCategory, Action<rk.TotalRankCategory[]>? cb)
    {
        if (!totalRankCategoryDic.TryGetValue(category, out var level))
            totalRankCategoryDic[category] = level = MainDataProvider.getTotalRankProvider()?.GetCategoryList(category) ?? [];
        if (level.Length == 0)
            return;
        if (isMainCategory)
            totalRankCategoryList = level;
        else
            totalRankSubCategoryList = level;
        if (level[0].SubCategory is { Length: > 0 } branch && branch != category)
            GetCategoryList(branch, false, cb);
        else if (isMainCategory)
        {
            cb?.Invoke(level);
            onLoadTotalRankCategoryList.Raise();
            LoadTotalRankList(level[0].Index);
        }
        else
        {
            cb?.Invoke(totalRankCategoryList ?? []);
            var same = level.FirstOrDefault(IsLikeSelected) ?? level[0];
            onLoadTotalRankSubCategoryList.Raise();
            LoadTotalRankList(same.Index);
        }
    }

    // Whether the ranking is the counterpart of the selected one in another category, such as the level rankings of two
    // heroes. Their indexes then differ only in the tens digit.
    bool IsLikeSelected(rk.TotalRankCategory entry)
        => entry.Index / 100 == selectedTotalRankIdx / 100 && entry.Index % 10 == selectedTotalRankIdx % 10;

    public void LoadTotalRankList(int totalRankIdx)
    {
        var known = totalRankAtDic.GetValueOrDefault(totalRankIdx, "");
        totalRank.get(Server, totalRankIdx, known, OnReply<totalRank.get_res>(reply =>
        {
            selectedTotalRankIdx = totalRankIdx;
            SelectedTotalRank = MainDataProvider.getTotalRankProvider()?.getInfo(totalRankIdx);
            if (known != reply.at || !totalRankUserDic.ContainsKey(totalRankIdx))
                (totalRankAtDic[totalRankIdx], totalRankUserDic[totalRankIdx]) = (reply.at ?? "", reply.list ?? []);
            totalRankList = totalRankUserDic[totalRankIdx];
            onSelectCategory.Raise();
            onLoadTotalRankList.Raise();
        }));
    }
}
