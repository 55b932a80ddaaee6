using Larkfield;

namespace rk;

// Calculated state of a title. Whether the player owns or uses it follows from achievements, quests and heroes.
public partial class Title
{
    static UnitDataManager? Heroes => MainDataManager.getUnitDataManager();

    public bool IS_USER_TITLE => CONDITION_TYPE switch
    {
        "ACHIEVEMENT" => MainDataManager.getQuestDataManager()?.isUserAchievementDone(CONDITION_IDX, CONDITION_ORDER) == true,
        "QUEST" => MainDataManager.getQuestDataManager()?.isUserQuestDone(CONDITION_IDX, CONDITION_ORDER) == true,
        _ => false,
    };

    public int SORT_VALUE => IS_USER_TITLE ? 100 : 101;

    /// <summary>The name of the first hero who wears this title.</summary>
    public string HERO_USING_TITLE => Heroes?.getRealUnitList()?.Find(hero => hero.TITLE_IDX == TITLE_IDX) is { } wearer
        ? MainDataProvider.getHeroProvider()?.getInfo(wearer.HERO_IDX)?.HERO_NAME_S ?? "" : "";

    public string IS_USING_TITLE_TYPE => Heroes?.MAIN_UNIT?.TITLE_IDX == TITLE_IDX ? "THIS" : "NOT";

    /// <summary>The step of an achievement that brings this title. Null if something else does.</summary>
    public Achievement? STEP => CONDITION_TYPE == "ACHIEVEMENT"
        ? MainDataProvider.getAchievementProvider()?.getAchievementInfo(CONDITION_IDX, CONDITION_ORDER) : null;

    public string TITLE_CONDITION_DP
    {
        get
        {
            var (kind, name) = CONDITION_TYPE switch
            {
                "ACHIEVEMENT" => ("업적", STEP?.TITLE),
                "QUEST" => ("퀘스트",
                    MainDataProvider.getQuestProvider()?.getQuestInfoForCheck(CONDITION_IDX, CONDITION_ORDER)?.QUEST_TITLE),
                _ => ("", ""),
            };
            return name == null ? "" : Texts.Fill("[FFC800FF][{0}] {1}[-] 완료 시, 획득 가능", L.T(kind), name);
        }
    }
}
