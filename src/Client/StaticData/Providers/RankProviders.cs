namespace Larkfield;

/// Tiers of rankings.
public partial class RankProvider : DataProviderQueryCached<rk.Rank>
{
    public override string RESOURCE_NAME => "RANK";
}

/// Boards of the total ranking.
public partial class TotalRankProvider() : DataProviderDicInt<rk.TotalRank>(row => row.TOTAL_RANK_IDX)
{
    public override string RESOURCE_NAME => "TOTAL_RANK";
}
