using Larkfield;

namespace rk;

public partial class TypeInfo
{
    /// <summary>Returns a copy. Use it to change the name, because the row itself is shared.</summary>
    public TypeInfo clone() => new() { TYPE = TYPE, NAME = NAME, SPRITE_NAME = SPRITE_NAME };
}

public partial class TimeCondition
{
    /// <summary>The start of the period in which the time condition is true. If it isn't true now, the start of the
    /// next such period. Calculated only once.</summary>
    public DateTime TIME
    {
        get
        {
            if (time == DateTime.MinValue && TIME_KEY != null)
                TimerUtil.GetPeriodByKey(TIME_KEY, out time, out _);
            return time;
        }
    }
}

public partial class CostTypeValue
{
    public bool IS_ITEM => COST_TYPE == "ITEM" && REF_ID > 0;

    public string COST_SPRITE
        => IS_ITEM && CostItem is { ITEM_IDX: > 0 } row ? row.ITEM_SPRITE ?? "" : CostUtil.getCostSprite(COST_TYPE);

    Item? CostItem => cost_item?.ITEM_IDX == REF_ID ? cost_item : cost_item = MainDataProvider.getItemProvider()?.getInfo(REF_ID);

    /// <summary>How much the player owns of the price's resource. Amounts of 1,000,000,000 and more are shown in
    /// thousands.</summary>
    public string STOCK_VALUE => Stock >= 1_000_000_000 ? Texts.Number(Stock / 1000) + "k" : Texts.Number(Stock);

    long Stock => IS_ITEM ? MainDataManager.getItemDataManager()?.getUserItemCountByInvenType(REF_ID, "") ?? 0
        : MainDataManager.getUserInfoDataManager()?.getUserResource(COST_TYPE).ALL_AMT ?? 0;

    public string COST_NAME => IS_ITEM ? CostItem?.ITEM_NAME ?? "" : CostUtil.getCostTypeName(COST_TYPE);
    public string DP_MSG => Texts.Fill("{0}을 사용하시겠습니까?", COST_NAME);
}

public partial class DisplayCondition
{
    public Quest? QUEST => MainDataProvider.getQuestProvider()?.getQuestInfoForCheck(CHECK_VALUE, CHECK_VALUE_2);
    public bool IS_OPEN => MainDataProvider.getDisplayConditionProvider()?._getDisplayConditionResult(this) ?? false;
    public string? LOCKED_STRING_DP => MainDataProvider.getDisplayConditionProvider()?.GetLockedString(this);
}

public partial class LevelExp
{
    public string COST_SPRITE => MainDataProvider.getUserResourceTypeProvider()?.getInfo(COST_TYPE)?.SPRITE_NAME ?? "";
    public string ACHIEVE_LEVEL_DP => LVEXP_KEY == "ACHIEVEMENT" ? Texts.Fill("업적 {0}단계", LEVEL + 1) : "";
    public List<LevelSt>? ACHIEVE_STAT_LIST
        => MainDataProvider.getLevelStatProvider()?.getLevelStatList(LVEXP_KEY, "", LEVEL + 1);
    public bool EQUAL_CURRENT_ACHIEVE_LEVEL => MainDataManager.getUserInfoDataManager()?.getUserInfo()?.ACHIEVE_LV == LEVEL + 1;
}

public partial class LevelSt
{
    public string STAT_NAME => MainDataProvider.getStatDefProvider()?.getInfo(STAT_IDX)?.DP_NAME ?? "";
    public string ACHV_STAT_DP => Texts.Fill("{0} +{1:#,0}", STAT_NAME, VALUE);

    /// <summary>The text that describes a VIP bonus, with its value.</summary>
    public string VIP_INFO_DESCRIPTION
        => string.Format(System.Globalization.CultureInfo.InvariantCulture, DESCRIPTION ?? "", VALUE);
}
