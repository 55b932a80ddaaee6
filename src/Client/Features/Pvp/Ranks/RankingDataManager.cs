using RC;

namespace Larkfield;

/// <summary>Rankings: boards in a tree of categories, each loaded when it is chosen.</summary>
public partial class RankingDataManager : DataManager
{
    readonly Dictionary<string, rk.TotalRankCategory[]> totalRankCategoryDic = [];

    // The time of the list that the server had, for each board; and the board's lines.
    readonly Dictionary<int, string> totalRankAtDic = [];
    readonly Dictionary<int, rk.TotalRankUser[]> totalRankUserDic = [];

    rk.TotalRankUser[]? totalRankList;
    rk.TotalRankCategory[]? totalRankCategoryList, totalRankSubCategoryList;
    int selectedTotalRankIdx;

    public event EventManager.VoidDelegate? onLoadTotalRankList, onLoadTotalRankCategoryList, onLoadTotalRankSubCategoryList,
        onSelectCategory;

    /// <summary>The selected board; null before the first is loaded.</summary>
    public rk.TotalRank? SelectedTotalRank { get; set; }

    public int GetSelectedTotalRankIdx() => selectedTotalRankIdx;
    public rk.TotalRankUser[]? GetTotalRankList() => totalRankList;
    public rk.TotalRankCategory[]? GetTotalRankCategoryList() => totalRankCategoryList;
    public rk.TotalRankCategory[]? GetTotalRankSubCategoryList() => totalRankSubCategoryList;

    /// <summary>The first three as they stand on their steps: the second, the first, the third.</summary>
    public rk.TotalRankUser[] GetTotalRankPodium() => totalRankList switch
    {
        [var first, var second, var third, ..] => [second, first, third],
        [var first, var second] => [second, first],
        _ => totalRankList ?? [],
    };

    /// <summary>The player's own line, or that of the player's guild, if there is one.</summary>
    public rk.TotalRankUser[] GetMyTotalRank() => [.. (totalRankList ?? []).Where(line => line.IS_OWN)];

    public override Type getDataType() => typeof(rk.TotalRankUser);

    /// <summary>Shows a level of the tree, or the first one below it that has boards, and loads one of these. A
    /// category without entries never calls back.</summary>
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

    // Whether an entry shows the same value as the selected one for another hero or kind: their numbers agree in the
    // hundreds and in the last digit.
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
