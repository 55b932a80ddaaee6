using Larkfield;

namespace rk;

public partial class UnitInfo
{
    public Stage? CURRENT_STAGE => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE;

    public Hero? HERO => hero ??= MainDataProvider.getHeroProvider()?.getInfo(HERO_IDX);
    public HeroStat? HERO_STAT => hero_stat ??= MainDataProvider.getHeroStatProvider()?.getInfo(HERO_IDX);

    /// A party can't be changed inside a mode or a challenge.
    public bool PARTY_MENU_AVAIL
        => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE is { STAGE_IDX: not 0, IS_QUEST_STAGE: false };

    public bool IS_MAX_LEVEL => LEVEL >= SettingProvider.GlobalSetting.UNIT_MAX_LEVEL;
    public int STONE_MAX_EXP => MainDataProvider.getLevelExpProvider()?.getLevelExp("AW_STONE", STONE_LV) ?? 0;

    /// From 0 to 1, plus one for each level that the bar has yet to run through.
    public float SLIDER_EXP => IS_MAX_LEVEL || ExpShare == 0 ? ExpShare : ExpShare + LEVEL_INCREMENT;

    /// Cut down to one decimal; never 100.0.
    public string LABEL_EXP_PERCENT => $"{Math.Clamp(ExpShare * 100 - 0.05f, 0, 99.9f):0.0}";

    /// At the highest level, experience goes to the awakening stone.
    float ExpShare => (IS_MAX_LEVEL ? (STONE_EXP, STONE_MAX_EXP) : (EXP, UNIT_MAX_EXP)) is ( >= 1 and var has, >= 1 and var needs)
        ? (float)has / needs : 0;
}
