using Larkfield;

namespace rk;

// Display properties of two records: a `GrowthGuide` recommends what to improve on a hero, and a `GameGuide` is a web
// page about the game.

public partial class GrowthGuide
{
    // How well the main hero does in one area, such as runes: the score, the highest possible score, and the number to
    // show.
    readonly record struct Standing(float Score, float Most, int Said);

    static UnitDataManager? Heroes => MainDataManager.getUnitDataManager();

    static int Collections => (MainDataManager.getQuestDataManager()?.getCollectionRewardDoneList() ?? [])
        .Count(done => done.ACHIEVEMENT != null && done.ORDER_BY_SORT_IDX < 0);

    Standing Now
    {
        get
        {
            var (power, most) = (Heroes?.getUnitBattlePower(), SettingProvider.GlobalSetting);
            return CHECK_TYPE switch
            {
                "EQUIPITEM" => Of(power?.EquipItemScore, most.MAX_EQUIP_ITEM_BATTLE_POWER),
                "RUNE" => Of(power?.EquipRuneScore, most.MAX_RUNE_BATTLE_POWER),
                "CRYSTAL" => Of(power?.EquipCrystalScore, most.MAX_CRYSTAL_BATTLE_POWER),
                "COLLECTION" => Of(Collections, most.MAX_COLLECTION_BATTLE_POWER),
                "ACHIEVEMENT" => Of(power?.AchieveScore, most.MAX_ACHIEVE_BATTLE_POWER,
                    MainDataManager.getUserInfoDataManager()?.getUserInfo()?.ACHIEVE_LV ?? 0),
                "PVP_LEVEL" => Of(power?.PvpScore, most.MAX_PVP_BATTLE_POWER, Heroes?.getMainUnit().PVP_LV ?? 0),
                "USER_NPC" => Of(power?.NpcScore, most.MAX_USER_NPC_BATTLE_POWER),
                "UNIQ_PASSIVE" => Of(Heroes?.getEquippedUniqPassive()?.LEVEL, most.MAX_UNIT_UNIQ_PASSIVE_LV),
                _ => default,
            };

            static Standing Of(int? score, int most, int? said = null) => new(score ?? 0, most, said ?? score ?? 0);
        }
    }

    static bool IsLoaded => Heroes?.getUnitBattlePower() != null;

    static float Share(float value, float most) => most == 0 ? 0 : Math.Min(1, value / most);

    public float GUIDE_SLIDER_VALUE => IsLoaded && Now is var now ? Share(now.Score, now.Most) : 0;
    public float RECOMMAND_SLIDER_VALUE => Share(CHECK_VALUE, Now.Most);
    public bool IS_RECOMMAND_OVER => GUIDE_SLIDER_VALUE >= RECOMMAND_SLIDER_VALUE;

    public string DESC_DP => !IsLoaded ? "" : Texts.Fill("[{0}]",
        Texts.Fill(DESCRIPTION ?? "", IS_RECOMMAND_OVER ? $"{Now.Said}" : $"[E34E4EFF]{Now.Said}[-]"));

    public ListSource? SOURCE => MOVE_TO == 0 ? null : MainDataProvider.getListSourceProvider()?.getInfo(MOVE_TO);
    public bool IS_USER_NPC_GUIDE => MOVE_TO == 0;
}

public partial class GameGuide
{
    /// <summary>Whether the player can still claim the reward of this guide page.</summary>
    public bool HAVE_TRY_COUNT => MainDataProvider.getTryCountProvider()?.getInfo(TRY_CNT_IDX) is { } row
        && (MainDataManager.getTryCountDataManager()?.GetInfo(TRY_CNT_IDX)?.CNT ?? 0) < row.CNT;

    public List<Reward> GUIDE_REWARD_LIST
        => guide_reward_list ??= [.. MainDataProvider.getRewardProvider()?.getList("GAME_GUIDE", $"{GUIDE_IDX}") ?? []];
}
