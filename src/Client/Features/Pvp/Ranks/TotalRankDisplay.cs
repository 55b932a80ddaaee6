using Larkfield;

namespace rk;

public partial class TotalRankCategory
{
    /// <summary>Whether the entry is highlighted. A sub-category is highlighted while one of its rankings is
    /// shown.</summary>
    public bool IS_SELECTED_CATEGORY => MainDataManager.getRankingDataManager() is { } boards && (string.IsNullOrEmpty(SubCategory)
        ? Index == boards.GetSelectedTotalRankIdx()
        : SubCategory == boards.SelectedTotalRank?.CATEGORY);
}

public partial class TotalRankUser
{
    static UserInfo? Me => MainDataManager.getUserInfoDataManager()?.getUserInfo();

    // Whether this row of a ranking shows a guild. Such a row has no player id.
    bool IsGuild => USER_SEQ == 0;

    public string? NAME_DP => IsGuild ? GUILD_NAME : USER_NAME;
    public string DETAIL_DP => IsGuild || string.IsNullOrEmpty(GUILD_NAME)
        ? Texts.Fill("Lv. {0}", LEVEL)
        : Texts.Fill("Lv. {0}  ·  {1}", LEVEL, GUILD_NAME);

    /// <summary>The picture of the ranked player's hero, or the emblem of the ranked guild.</summary>
    public string? FACE_SPRITE => IsGuild ? GUILD_EMBLEM_SPRITE : HERO?.HERO_IMG_SPRITE;
    public string? FIGURE_SPRITE => IsGuild ? GUILD_EMBLEM_SPRITE : "Whole" + HERO?.HERO_IMG_SPRITE;
    public bool IS_OWN => IsGuild ? IS_MY_GUILD : IS_MINE;

    public Hero? HERO => MainDataProvider.getHeroProvider()?.getInfo((int)IDX);
    public string HERO_TYPE_ICON_SPRITE => HERO?.TYPE_ICON_SPRITE ?? "";
    public string GUILD_EMBLEM_SPRITE => MainDataProvider.getEmblemProvider()?.getInfo((int)IDX)?.SPRITE ?? "";
    public bool IS_MINE => Me?.USER_SEQ == USER_SEQ;
    public bool IS_MY_GUILD => Me?.GUILD_SEQ == GUILD_SEQ;
    public string STR_AT => Texts.Fill("{0:yyyy-MM-dd HH:mm}", AT);
    public string VAL_WITH_POSTFIX
        => Texts.Fill("{0:#,0} {1}", VAL, MainDataManager.getRankingDataManager()?.SelectedTotalRank?.POSTFIX_VAL);
}
