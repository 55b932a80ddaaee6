using Larkfield;

namespace rk;

public partial class RankInfo
{
    Rank? Rank => MainDataProvider.getRankProvider()?.getInfo(RANK_IDX);
    public string? RANK_ICON => Rank?.RANK_ICON ?? MainDataProvider.getTypeInfoProvider()?.getTypeInfo("NO_RANK")?.SPRITE_NAME;
    public string RANK_LABEL => Rank?.RANK_NAME ?? "";
}
