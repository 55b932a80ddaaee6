using Larkfield;

namespace rk;

/// <summary>An item (table ITEM). Yes/no columns hold "Y" or "N". An `ITEM_IDX` of 0 means no item.</summary>
public partial class Item
{
    public bool PICKED { get; set; }
    string tabtype = "";
    List<ItemOption>? ori_options, extra_options;
    public int DISASSEMBLE_CNT { get; set; }
    int value;
    string ellipsis_name = "";
    // How many of this item a recipe needs.
    [ClientState] public int REQ_MATERIAL_CNT;
    List<ListSource>? _drop_route_list;
    List<ItemSetEffect>? setEffectList, setEffectItemList;

    public int ITEM_IDX, ITEM_TYPE_IDX;
    public string? ITEM_TYPE;
    public int ITEM_GROUP_IDX, ITEM_SET_EFFECT_IDX, ITEM_TIER_GROUP_IDX;
    public string? ITEM_GRADE_NAME, ITEM_SUB_TYPE, ITEM_NAME;
    public int GRADE;
    public string? ITEM_GRADE;
    public int OWN_HERO_IDX;
    public string? UI_TYPE, ITEM_SPRITE;
    public int ORI_OPT1_TYPE_IDX, ORI_OPT2_TYPE_IDX, ORI_OPT3_TYPE_IDX, ORI_OPT1_VALUE, ORI_OPT2_VALUE;
    public int ORI_OPT3_VALUE, RAND_OPT_CNT, RAND_OPT_IDX, EQUIP_SCORE, C_SCK_CNT_MIN, C_SCK_CNT_MAX;
    public string? C_SCK_GRADE, ITEM_OPT_TYPE_IDX, OPT_VALUE;
    public int[]? ITEM_OPT_TYPE_LIST, OPT_VALUE_LIST;
    public ItemOption[]? ITEM_OPTION_LIST;
    public int COOL_TIME;
    public string? STACK_TYPE;
    public int STACK_CNT;
    public string? INVEN_TYPE, USE_TYPE;
    public int USE_IDX;
    public string? USE_COST_TYPE;
    public int COST_VALUE;
    public string? BOUND_TYPE, TAKE_OFF_COST_TYPE;
    public int TAKE_OFF_COST_VALUE;
    public string? SELL_COST_TYPE;
    public int SELL_COST_VALUE;
    public string? KEEP_TYPE, ESC_YN, TRADE_COST_TYPE;
    public int TRADE_COST_MIN_VALUE, TRADE_COST_MAX_VALUE, NPC_PT;
    public string? DESCRIPTION, IS_MASTERPIECE;
    public int SORT_ORDER;
    public string? ITEM_LISTSOURCE;
    public int[]? ITEM_LISTSOURCE_LIST;
    public string? AVAIL_LEVELUP, AVAIL_UPGRADE, AVAIL_TIERUP, AVAIL_EQUIP, AVAIL_TIER_TRANSMISSION;
    public string? AVAIL_CHANGE_OPTION, AVAIL_FUSION, LEVELUP_MAT, UPGRADE_MAT, FUSION_MAT;
    public int LEVEL_EXP, OPERATION_YN, TIER_RATE_SEQ, DISASSEMBLE_IDX;
}

/// <summary>An item type, such as "WEAPON". Its `TYPE_INFO` contains the name and the icon to show.</summary>
public partial class ItemType
{
    public int ITEM_TYPE_IDX;
    public string? ITEM_TYPE;
}

/// <summary>A stat that an item gives, including the bonuses from the owned item's upgrades.</summary>
public partial class ItemOption
{
    public string TYPE { get; set; } = "OPTION";
    [ClientState] public int OPT_ORI_VALUE;   // The stat's value before the bonuses from upgrades.
    public string SORT_TYPE { get; set; } = "MAIN";
    [ClientState] public bool IS_NEW;
    [ClientState] public int COMPARE_VALUE;   // By how much the last upgrade has changed `OPT_VALUE`.
    public int TIER { get; set; }
    public int FUSION { get; set; }
    public int FUSION2 { get; set; }
    public int LEVEL { get; set; }
    public string? ITEM_CATEGORY { get; set; }
    // The cached bonuses from the item's level, tier and fusion, each with the level, tier or fusion that it belongs
    // to.
    (int Step, int Value) levelBonus, tierBonus, fusionBonus = (-1, 0), secondFusionBonus = (-1, 0);
    public int SORT_ORDER { get; set; }

    public int ITEM_OPT_TYPE_IDX;
    public string? ITEM_OPTION_NAME;
    public int OPT_VALUE;
}

/// <summary>The bonus for wearing a number of pieces of a set (table ITEM_SET_EFFECT). Also stands for one piece of the
/// set: then only `ITEM` and the set's index are filled in.</summary>
public partial class ItemSetEffect
{
    public Item? ITEM { get; set; }

    public int ITEM_SET_EFFECT_IDX, CNT;
    public string? ACCUMULATE_YN, INFO;
    public int EQUIP_SCORE, STAT_IDX, VALUE;

    public ItemSetEffect() { }
    public ItemSetEffect(int idx, Item it) => (ITEM_SET_EFFECT_IDX, ITEM) = (idx, it);
}

/// <summary>A stat bonus that gear can receive at random.</summary>
public class ItemRandomOption
{
    public int RAND_OPT_SEQ, RAND_OPT_IDX, OPT_GROUP;
    public string? OPT_GRADE;
    public int GRADE1_IDX, GRADE2_IDX, GRADE3_IDX, GRADE4_IDX, GRADE5_IDX, GRADE6_IDX, GRADE7_IDX, WEIGHT;
}

/// <summary>A source from which an item can be obtained (table LISTSOURCE).</summary>
public partial class ListSource
{
    public int SEQ;
    public string? SYSTEM_TYPE;
    public int SYSTEM_KEY;
    public string? SCENE_NAME, TAB_GROUP, TAB_NAME, DISPLAY, ITEM_SPRITE, DISPLAY_CONDITION_KEY;
}

/// <summary>Materials, cost and success rate of a crafting or upgrade step (table RECIPE). A `PERC` of 1000 means 100
/// %.</summary>
public partial class Recipe
{
    Item? result_item;
    int? listPrice;
    List<Item>? mat_list;

    public string? RECIPE_TYPE;
    public int ITEM_IDX, TIER, MATERIAL1_IDX, MATERIAL1_CNT, MATERIAL2_IDX, MATERIAL2_CNT;
    public int MATERIAL3_IDX, MATERIAL3_CNT, MATERIAL4_IDX, MATERIAL4_CNT, MATERIAL5_IDX, MATERIAL5_CNT;
    public int MATERIAL6_IDX, MATERIAL6_CNT, MATERIAL7_IDX, MATERIAL7_CNT;
    public string? COST_TYPE;
    public int COST_VALUE, PERC, QUEST_IDX;
}

/// <summary>A crafting slot at an NPC.</summary>
public class RecipeSlot
{
    public long USER_SEQ;
    public int NPC_IDX, SLOT_IDX, ITEM_IDX;
    public DateTime COMPLETE_AT;
    public string? STAT;
    public long U_C_AT, U_NOW;
    public int IS_OK;
}

/// <summary>The success rate and material of one enhancement step (table BUILDUP_RATE).</summary>
public partial class BuildupRate
{
    public int BUILD_UP_COST_VALUE { get; set; }

    public int RATE_IDX;
    public string? ITEM_TYPE, ITEM_GRADE;
    public int BUILDUP, MATERIAL_ITEM_IDX, RATE, BASE_CNT;
}

/// <summary>The probabilities of the tiers that a new item can get.</summary>
public class TierRate
{
    public int DATA_SEQ, VALUE_0, VALUE_1, VALUE_2, VALUE_3, VALUE_4, VALUE_5, VALUE_6, VALUE_7;
    public int VALUE_8, VALUE_9, VALUE_10, VALUE_11, VALUE_12, VALUE_13, VALUE_14, VALUE_15;
    public int[]? VALUES;
    public int MAX_WEIGHT;
}

/// <summary>The bonus for disassembling items of a grade.</summary>
public partial class BonusReward
{
    public string? ITEM_GRADE;
    public int BUILDUP_CNT, ASSIST_CNT;
}
