namespace Larkfield;

/// <summary>Provides the tiers of each ranking, such as the arena's. The tiers of one ranking must be adjacent rows of
/// the table, in order, because each tier begins where the previous row ends.</summary>
public class RankProvider : DataProviderQueryCached<rk.Rank>
{
    // Where each tier begins, as a rank, a percentage or a number of points, by RANK_IDX. The tier ends at the value in
    // its column RANK_VALUE1.
    readonly Dictionary<int, int> MinValueDic = [];

    public override string RESOURCE_NAME => "RANK";

    public override void ThreadInit()
    {
        var (board, end) = (default((string?, string?)), 0);
        foreach (var row in Query("SELECT * FROM RANK"))
        {
            if (board != (row.RANK_KEY, row.RANK_TYPE))
                (board, end) = ((row.RANK_KEY, row.RANK_TYPE), 0);
            if (row.RANK_TYPE is not ("PERCENT" or "RANK" or "RANK_POINT"))
                continue;
            MinValueDic[row.RANK_IDX] = row.RANK_TYPE == "PERCENT" ? end : end + 1;
            end = row.RANK_VALUE1;
        }
    }

    public rk.Rank? getInfo(int rank_idx) => rank_idx == 0 ? null : GetOneRow("RANK_IDX = ?", rank_idx);
    public int GetRankMinValue(int rank_idx) => MinValueDic.GetValueOrDefault(rank_idx);

    public List<rk.Rank> getArenaRankList() => Board("ARENA");
    public List<rk.Rank> getFieldRankList() => Board("FIELD");
    public List<rk.Rank> getGuildwarRankList() => Board("GUILD_WAR");

    /// <summary>Returns the first tier of a ranking whose minimum percentage `value` reaches. Ignores tiers that aren't
    /// defined by percentages.</summary>
    public rk.Rank? GetRankInfo(string rank_key, int value)
        => Board(rank_key).Find(row => row.RANK_TYPE == "RATIO" && value >= row.RANK_VALUE1);

    List<rk.Rank> Board(string rank_key) => GetRows("RANK_KEY = ?", rank_key);
}

/// <summary>Provides the rankings of the ranking screen.</summary>
public class TotalRankProvider() : DataProviderDicInt<rk.TotalRank>(row => row.TOTAL_RANK_IDX)
{
    public override string RESOURCE_NAME => "TOTAL_RANK";

    public rk.TotalRankCategory[] GetCategoryList(string category)
        => [.. list.Where(row => row.CATEGORY == category).Select(row => new rk.TotalRankCategory
        {
            Index = row.TOTAL_RANK_IDX, SubCategory = row.SUB_CATEGORY, Name = row.NAME, Desc = row.DESC,
        })];
}
