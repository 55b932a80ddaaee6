using System.Globalization;
using Larkfield;

namespace rk;

// Display properties of a hero, recomputed at each read. Only the table rows of its hero class are cached.
public partial class UnitInfo
{
    static UserInfo? Player => Session.vsession?.userInfo;

    public Hero? HERO => hero ??= MainDataProvider.getHeroProvider()?.getInfo(HERO_IDX);
    public HeroStat? HERO_STAT => hero_stat ??= MainDataProvider.getHeroStatProvider()?.getInfo(HERO_IDX);

    // --- Level and experience

    public string? DP_LEVEL => LEVEL < 1 ? null : $"{LEVEL}";
    public bool IS_MAX_LEVEL => LEVEL >= SettingProvider.GlobalSetting.UNIT_MAX_LEVEL;
    public bool IS_MAX_EXP => IS_MAX_LEVEL && STONE_LV == STONE_MAX_LEVEL;

    /// <summary>The value of the experience bar: the current level's progress from 0 to 1, plus 1 for each gained level
    /// that the bar has yet to animate.</summary>
    public float SLIDER_EXP => IS_MAX_LEVEL || ExpShare == 0 ? ExpShare : ExpShare + LEVEL_INCREMENT;
    public string LABEL_EXP_PERCENT => Percent(ExpShare);

    /// <summary>The text at the experience bar. It doesn't mention the awakening stone until the story has explained
    /// it.</summary>
    public string EXP_LINE_DP => !IS_MAX_LEVEL ? Texts.Fill("경험치 {0}%", LABEL_EXP_PERCENT)
        : GuideSlot.IsOpen("AW_STONE") && !IS_MAX_STONE_LEVEL ? Texts.Fill("각성의돌 {0}%", LABEL_EXP_PERCENT) : L.T("최고 레벨")!;

    // Progress within the current level, from 0 to 1. At the highest level, the progress of the awakening stone, which
    // then gets the experience.
    float ExpShare => IS_MAX_LEVEL ? STONE_EXP_SLIDER : Share(EXP, UNIT_MAX_EXP);

    static float Share(int has, int needs) => has >= 1 && needs >= 1 ? (float)has / needs : 0;

    // Formats a fraction as a percentage with one decimal. Rounds down, and never shows 100.0.
    static string Percent(float share)
        => Math.Clamp(share * 100 - 0.05f, 0, 99.9f).ToString("0.0", CultureInfo.InvariantCulture);

    static int ExpOf(string key, int level) => MainDataProvider.getLevelExpProvider()?.getLevelExp(key, level) ?? -1;
    static int LastLevelOf(string key) => MainDataProvider.getLevelExpProvider()?.getMaxLevel(key) ?? 0;

    public int STONE_MAX_EXP => ExpOf("AW_STONE", STONE_LV);
    public int STONE_MAX_LEVEL => LastLevelOf("AW_STONE");
    public bool IS_MAX_STONE_LEVEL => STONE_LV >= STONE_MAX_LEVEL;
    public float STONE_EXP_SLIDER => Share(STONE_EXP, STONE_MAX_EXP);
    public string LABEL_EXP_VALUE_AW_STONE => $"{Texts.Number(STONE_EXP)} / {Texts.Number(STONE_MAX_EXP)}";

    public bool HAVE_PVP_LV => PVP_LV > 0;
    public int PVP_MAX_EXP => ExpOf("PVP_LEVEL", PVP_LV);
    public int PVP_MAX_LEVEL => LastLevelOf("PVP_LEVEL");
    public bool IS_MAX_PVP => PVP_LV >= PVP_MAX_LEVEL;
    public float SLIDER_PVP_EXP => Share(PVP_EXP, PVP_MAX_EXP);
    public string LABEL_EXP_PERCENT_PVP => Percent(SLIDER_PVP_EXP);
    public string LABEL_EXP_VALUE_PVP => $"{PVP_EXP} / {PVP_MAX_EXP}";
    public List<LevelSt> CURRENT_PVP_STAT_LIST
        => MainDataProvider.getLevelStatProvider()?.getLevelStatList("PVP_LEVEL", "", PVP_LV) ?? [];

    // --- The hero's battle power, compared with what is usual or recommended for its level

    public int BATTLE_POWER_STANDARD => Heroes?.GetBattlePowerStandard(this) ?? 0;
    public string BATTLE_POWER_RANK => Heroes?.GetBattlePowerRank(this) ?? "";

    /// <summary>The battle power recommended for the current main quest, or for the hero's level if there is
    /// none.</summary>
    public int RECOMMEND_BATTLE_POWER => Heroes?.GetBattlePowerStandardLv(CURRENT_MAIN_QUEST?.MIN_LV ?? LEVEL) ?? 0;
    public string RECOMMEND_BATTLE_POWER_COLOR_DP
        => BATTLE_POWER.CompareTo(RECOMMEND_BATTLE_POWER) switch { < 0 => "L", 0 => "E", _ => "H" };
    public bool IS_RECOMMEND_BATTLE_POWER_OVER => BATTLE_POWER >= RECOMMEND_BATTLE_POWER;

    /// <summary>Whether to warn the player that his hero may be too weak for the main quest. The warning appears once
    /// per level.</summary>
    public bool GUIDE_ALERT => USER_SEQ == Player?.USER_SEQ && Heroes?.IsRankChecked() == false && !IS_MAX_LEVEL
        && (CURRENT_MAIN_QUEST_DIFFICULTY == "H" || !IS_RECOMMEND_BATTLE_POWER_OVER);

    public int GUILD_RVR_POINT
        => Formulas.Value(SettingProvider.GlobalSetting.GUILDRVR_CALC_USERSCORE, ("BATTLE_POWER", BATTLE_POWER));
    public int LEVEL_SCORE => -1;
    public int EQUIP_SCORE => -1;
    public int BEST_UNIT_BATTLE_POWER => -1;

    // --- Names and icons

    public Title? TITLE => TITLE_IDX > 0 ? MainDataProvider.getTitleProvider()?.getInfo(TITLE_IDX) : null;
    public string TITLE_DP => TITLE?.TITLE_NAME ?? "";
    public string TITLE_HERO_NAME
        => TITLE is { TITLE_IDX: > 0 } title ? $"{title.TITLE_NAME} {HERO?.HERO_NAME_S}" : HERO?.HERO_NAME_S ?? "";

    bool IsOwned => UNIT_SEQ > 0;
    public bool IS_LEADER => UNIT_SEQ == (Heroes?.MAIN_UNIT?.UNIT_SEQ ?? 0);
    public string STR_IS_LEADER => IS_LEADER ? "OK" : "";
    public string SPRITE_STATUS => !IsOwned ? "Slot_Locked" : IS_LEADER ? "Flag_LeaderHero" : "";
    public string SPRITE_GRAY => LEVEL < 1 ? "Shadow_HeroBlack" : "";
    public string HERO_STATUS => !IsOwned ? "BUY_HERO" : IS_LEADER ? "LEADER" : "CHANGE_HERO";
    public string IS_SELECTED_HERO => Heroes?.SELECTED_HERO?.HERO_IDX == HERO_IDX ? "Y" : "N";

    // --- Sort keys for lists of heroes, in ascending and descending order. Both put the leader first, and heroes that
    // the player doesn't own last.

    const int Descending = -1000;

    public string SORT_LEVEL_LEADER_AS => getSortLevel(0);
    public string SORT_LEVEL_LEADER_DES => getSortLevel(Descending);
    public string SORT_HERO_TYPE_LEADER_AS => getSortHeroType(0);
    public string SORT_HERO_TYPE_LEADER_DES => getSortHeroType(Descending);

    public string getSortLevel(int prefix) => SortKey(LEVEL + prefix);
    public string getSortHeroType(int prefix)
        => SortKey(Array.IndexOf(SettingProvider.GlobalSetting.SORT_ORDER_HERO_TYPE ?? [], HERO?.HERO_TYPE?.ToUpperInvariant()) + prefix);

    string SortKey(int value) => (!IsOwned ? "C_" : IS_LEADER ? "A_" : "B_")
        + (value == 0 ? "000" : value.ToString("0000", CultureInfo.InvariantCulture));
}
