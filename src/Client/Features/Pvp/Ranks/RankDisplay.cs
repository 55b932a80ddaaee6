using System.Globalization;
using Larkfield;

namespace rk;

public partial class Rank
{
    int First => MainDataProvider.getRankProvider()?.GetRankMinValue(RANK_IDX) ?? 0;

    /// <summary>What a player needs to reach this reward tier, as text: a range of ranks or a minimum of
    /// points.</summary>
    public string RANK_DP => RANK_TYPE switch
    {
        "RANK_POINT" when RANK_VALUE1 != 1 && RANK_VALUE1 != First
            => Texts.Fill("{0} ~ {1}위 & {2:#,0}점 이상", First, RANK_VALUE1, RANK_VALUE2),
        "RANK_POINT" => Texts.Fill("{0}위 & {1:#,0}점 이상", RANK_VALUE1, RANK_VALUE2),
        "RANK" when RANK_VALUE1 != 1 && RANK_VALUE1 != First => Texts.Fill("{0} ~ {1}위", First, RANK_VALUE1),
        "RANK" => Texts.Fill("{0}위", RANK_VALUE1),
        "POINT" => Texts.Fill("{0:#,0}점 이상", RANK_VALUE1),
        "PERCENT" => Texts.Fill("{0}% ~ {1}%", First, RANK_VALUE1),
        _ => "",
    };

    public List<Reward>? rankRewardList => MainDataProvider.getRewardProvider()?.getList("RANK", "0", RANK_IDX);

    public Reward? USER_RESOURCE_REWARD => Rewards().Find(IsResource);
    public bool HAVE_USER_RESOURCE_REWARD => USER_RESOURCE_REWARD != null;
    public string USER_RESOURCE_REWARD_ICON_TYPE
        => MainDataProvider.getUserResourceTypeProvider()?.getInfo(USER_RESOURCE_REWARD?.REWARD_TYPE)?.SPRITE_NAME ?? "";
    public int USER_RESOURCE_REWARD_VALUE => USER_RESOURCE_REWARD?.REWARD_VALUE ?? 0;
    public List<Reward> NOT_USER_RESOURCE_REWARD_LIST => Rewards().FindAll(reward => !IsResource(reward));

    static bool IsResource(Reward reward)
        => MainDataProvider.getUserResourceTypeProvider()?.isUserResource(reward.REWARD_TYPE) == true;

    List<Reward> Rewards()
    {
        if (rankRewardList is { Count: > 0 } rewards)
            return rewards;
        Log.Error("No Rank Reward");
        return [];
    }
}

public partial class RankInfo
{
    Rank? Tier => MainDataProvider.getRankProvider()?.getInfo(RANK_IDX);

    public bool IS_MY_GUILD => MainDataManager.getGuildDataManager()?.getUserGuild() is { } guild && guild.GUILD_SEQ == SEQ;
    public string? RANK_ICON => Tier?.RANK_ICON ?? MainDataProvider.getTypeInfoProvider()?.getTypeInfo("NO_RANK")?.SPRITE_NAME;
    public string RANK_LABEL => Tier?.RANK_NAME ?? "";
    public bool HAVE_RANK => RANK_IDX != 0;
    public bool HAVE_REWARD => REWARD_RANK_IDX != 0 && !RECEIVED;
    public string GRADE_DP => GRADE == 0 ? L.T("순위 없음")! : GRADE + L.T("위");
    public string MY_GRADE_DP => GRADE == 0 ? L.T("플레이 기록 없음")! : Texts.Fill("[내 순위] {0} 위", GRADE);
    public Hero? HERO => MainDataProvider.getHeroProvider()?.getInfo(HERO_IDX);
    public string HERO_TYPE_ICON_SPRITE => HERO?.TYPE_ICON_SPRITE ?? "";

    /// <summary>The rank as text for the medals of the first three, otherwise an empty string.</summary>
    public string MEDAL => GRADE is > 0 and < 4 ? $"{GRADE}" : "";
    public string SCORE_DP => RANK_TYPE is "ARENA" or "FIELD" && SCORE == 0
        ? L.T("기록 없음")!
        : SCORE.ToString(CultureInfo.InvariantCulture);
}
