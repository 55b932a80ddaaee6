using Larkfield;

namespace rk;

// Display properties of rewards for slots, lists and result screens. Main thread only.
public partial class Reward
{
    int? point;

    public Item? DP_ITEM => item ??= REWARD_TYPE == "ITEM" ? MainDataProvider.getItemProvider()?.getInfo(REWARD_VALUE) : new();
    public UserItem? RWD_USER_ITEM => MainDataManager.getItemDataManager()?.getUserItemInfo(REL_SEQ);

    public bool IS_ITEM_TYPE => REWARD_TYPE == "ITEM";
    public string? REWARD_CATE_TYPE => IsCurrency ? "RESOURCE" : REWARD_TYPE;

    bool IsCurrency => MainDataProvider.getUserResourceTypeProvider()?.isUserResource(REWARD_TYPE) == true;
    bool HasTypeName => REWARD_TYPE is "HERO_EXP" or "PVP_EXP" or "ACP";

    // The item row of an item reward, otherwise null.
    Item? KnownItem => IS_ITEM_TYPE ? DP_ITEM : null;
    TypeInfo? Type => REWARD_TYPE == null ? null : MainDataProvider.getTypeInfoProvider()?.getTypeInfo(REWARD_TYPE);
    Npc? RewardedNpc => REWARD_TYPE == "NPC_EXP" ? MainDataProvider.getNpcProvider()?.getInfo(REWARD_VALUE) : null;
    int Calculated => MainDataProvider.getRewardProvider()?.GetCalcedReward(this)?.REWARD_VALUE ?? REWARD_VALUE;

    public string DP_NAME => KnownItem is { } known ? known.ITEM_NAME ?? ""
        : REWARD_TYPE == "TITLE" ? SUB_SYSTEM_TYPE ?? ""
        : HasTypeName ? Type?.NAME?.Split('|')[0] ?? ""
        : CostUtil.getCostTypeName(REWARD_TYPE);

    public string DP_SPRITE_NAME
    {
        get
        {
            if (_dp_name == "")
                _dp_name = FindSprite() ?? "";
            return _dp_name;
        }
    }

    string? FindSprite()
    {
        if (KnownItem is { } known)
            return known.ITEM_SPRITE;
        if ((REWARD_TYPE == "TITLE" || HasTypeName) && Type is { } type)
            return type.SPRITE_NAME;
        return RewardedNpc is { } npc ? npc.PORTRAIT_NAME : IsCurrency ? CostUtil.getCostSprite(REWARD_TYPE) : "";
    }

    public string ITEM_GRADE => KnownItem?.ITEM_GRADE ?? "";
    public string DP_ITEM_GRADE_NAME => KnownItem?.ITEM_GRADE_NAME ?? "";

    public string RETRIEVE_REWARD_DP
    {
        get
        {
            if (!IS_ITEM_TYPE)
                return Texts.Fill("{0:#,0}", REWARD_TYPE == "HERO_EXP" ? Calculated : REWARD_VALUE);
            if (KnownItem is { } known)
                return $"{known.ITEM_NAME} {REWARD_CNT}개";
            Log.Error("No Item Error");
            return "";
        }
    }

    public string RETRIEVE_REWARD_CNT => IS_ITEM_TYPE ? Texts.Fill("{0:#,0}", REWARD_CNT)
        : REWARD_TYPE == "HERO_EXP" ? Texts.Fill("{0:#,0}", Calculated)
        : IsCurrency ? Texts.Fill("{0:#,0}", REWARD_VALUE) : "";

    public string? NPC_REWARD_TITLE => RewardedNpc is { } npc ? Texts.Fill("{0} 친밀도", npc.NPC_NAME) : REWARD_TYPE;

    /// <summary>The amount that the player receives, including bonuses. Match points are calculated only once, because
    /// calculating them changes the player's win streak.</summary>
    public int CALC_REWARD_VALUE => REWARD_TYPE switch
    {
        "GUILDWAR_POINT" => point ??= MainDataProvider.getRewardProvider()?.getGuildWarPoint(this) ?? 0,
        "ARENA_POINT" or "CLASSIC_POINT" => point ??= MainDataProvider.getRewardProvider()?.getPvPPoint(this, REWARD_TYPE) ?? 0,
        _ => REWARD_CALC == null ? REWARD_VALUE : (int)Math.Min(int.MaxValue, Calculated + Calculated * (long)VipBonus / 100),
    };

    // The VIP bonus on a quest reward, in percent.
    int VipBonus => SYSTEM_TYPE == "QUEST" && int.TryParse(SUB_SYSTEM_TYPE, out var questIdx)
        && MainDataProvider.getQuestProvider()?.getQuestInfo(questIdx, SYSTEM_KEY) is { } quest
        ? VipBonusIn(MainDataProvider.getStageProvider()?.getInfo(quest.LOC_TARGET_IDX)) : 0;

    /// <summary>Returns the VIP bonus for rewards in this stage, in percent. It depends on the player's VIP
    /// level.</summary>
    internal static int VipBonusIn(Stage? stage)
    {
        if (stage is not { STAGE_TYPE: "EXPDUNGEON" or "GOLDDUNGEON" })
            return 0;
        var vip = MainDataManager.getUserInfoDataManager()?.getUserInfo()?.VIP_LV ?? 0;
        return MainDataProvider.getLevelStatProvider()?.getLevelStat("VIP", $"V_{stage.STAGE_TYPE}_REWARD_UP", vip)?.VALUE ?? 0;
    }

    public string EVENT_VALUE_DP => !IS_ITEM_TYPE ? $"{CALC_REWARD_VALUE}" : REWARD_CNT > 0 ? $"{REWARD_CNT}" : "";
    public string REWARD_CNT_DP => REWARD_CNT < 2 ? "" : Texts.Fill("x {0:#,0}", REWARD_CNT);

    public int USER_MATERIAL_CNT => MainDataManager.getItemDataManager()?.getUserItemCountByInvenType(REWARD_VALUE, "") ?? 0;
    public string MATERIAL_CNT_DP => $"{USER_MATERIAL_CNT} / {REWARD_CNT}";
    public bool IS_MAKABLE => USER_MATERIAL_CNT >= REWARD_CNT;

    public string ACHIEVE_REWARD_VALUE_DP
    {
        get
        {
            if (_value == "")
                _value = REWARD_TYPE switch
                {
                    // here REWARD_VALUE is the id of the item or NPC, so show the count instead
                    "ITEM" or "NPC_EXP" => Texts.Fill("{0}", REWARD_CNT),
                    "TITLE" => Texts.Fill("칭호"),
                    _ => Texts.Fill("{0:#,0}", REWARD_VALUE),
                };
            return _value;
        }
    }

    public string ACHIEVE_REWARD_TYPE_DP
        => Texts.Fill(KnownItem != null ? "아이템" : REWARD_TYPE == "TITLE" ? "칭호" : HasTypeName ? "경험치" : "재화");

    public int ACHIEVE_REWARD_SORT_IDX => REWARD_TYPE switch
    {
        "TITLE" => 101,
        "ACP" => 110,
        not "ITEM" => 102,
        _ => KnownItem == null ? 100 : KnownItem.ITEM_TYPE switch
        {
            "PET" or "RIDE" => 104,
            "BOX" => 105,
            "MATERIAL" => 109,
            { } type when type.StartsWith("SKIN", StringComparison.Ordinal) => 103,
            { } type when type.StartsWith("CRYSTAL", StringComparison.Ordinal) => 107,
            { } type when type.StartsWith("RUNE", StringComparison.Ordinal) => 108,
            _ => 106,
        },
    };

    public string? ACHIEVE_REWARD_DESC_DP
    {
        get
        {
            if (REWARD_TYPE == "TITLE")
                return MainDataProvider.getTypeInfoProvider()?.getTypeInfoName("TITLE");
            if (KnownItem is { } known)
                return known.ITEM_DESCRIPTION;
            return HasTypeName ? Type?.NAME?.Split('|') is [_, var description, ..] ? description : Type?.NAME
                : CostUtil.getCostDesc(REWARD_TYPE);
        }
    }

    public string GUILD_ATT_REWARD_SYSTEM_KEY_DP => Texts.Fill("{0}명 이상", SYSTEM_KEY);
    public List<Reward>? GUILD_ATT_REWARD_LIST
        => MainDataProvider.getRewardProvider()?.getList("GUILD_ATTENDANCE", "0",
            SYSTEM_KEY)?.OrderBy(r => r.SYSTEM_KEY).ToList();

    public string FULL_PARTY_REWARD_GOAL_DP
        => int.TryParse(SUB_SYSTEM_TYPE, out var idx) && MainDataProvider.getAchievementProvider()?.getAchievementInfo(idx,
            SYSTEM_KEY) is { } achievement
            ? Texts.Fill("누적 {0}회 완료", achievement.GOAL) : "";

    public string ATTACH_SPRITE => IsCurrency ? CostUtil.getCostSprite(REWARD_TYPE) : KnownItem?.ITEM_SPRITE ?? "";
    public string? ATTACH_TYPE_NAME
        => IsCurrency ? MainDataProvider.getUserResourceTypeProvider()?.getResourceTypeName(REWARD_TYPE) : REWARD_TYPE;

    public string? ATTACH_TITLE => IsCurrency ? Texts.Number(REWARD_VALUE) + " " + ATTACH_TYPE_NAME
        : !IS_ITEM_TYPE ? ATTACH_TYPE_NAME
        : KnownItem is { } known ? Texts.Fill("{0} x{1:#,0}", known.ITEM_NAME, REWARD_CNT) : "";

    public string DP_ATTACH_VALUE => IsCurrency ? Texts.Fill("{0:#,0}", REWARD_VALUE)
        : KnownItem != null ? Texts.Fill("x{0:#,0}", REWARD_CNT) : "";
}
