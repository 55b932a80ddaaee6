using Larkfield;

namespace rk;

// Display properties of an event reward or an exchange item. They are calculated on each access.
public partial class EventReward
{
    const string Currency = "RESOURCE";

    bool IsItem => REWARD_TYPE == "ITEM";
    Item? KnownItem => IsItem ? MainDataProvider.getItemProvider()?.getInfo(REWARD_VALUE) : null;
    long Balance => MainDataManager.getUserInfoDataManager()?.getUserResource(REWARD_TYPE).ALL_AMT ?? 0;

    public string REWARD_CATE_TYPE
        => MainDataProvider.getUserResourceTypeProvider()?.isUserResource(REWARD_TYPE) == true ? Currency : REWARD_TYPE ?? "";

    public int USER_MATERIAL_CNT => MainDataManager.getItemDataManager()?.getUserItemCountByInvenType(REWARD_VALUE, "") ?? 0;
    public string MATERIAL_CNT_DP => REWARD_CATE_TYPE == Currency ? Texts.Fill("{0:#,0} / {1:#,0}", Balance, REWARD_VALUE)
        : Texts.Fill("{0:#,0} / {1:#,0}", USER_MATERIAL_CNT, REWARD_CNT);
    public bool IS_MAKABLE => REWARD_CATE_TYPE == Currency ? Balance >= REWARD_VALUE : USER_MATERIAL_CNT >= REWARD_CNT;
    public int REWARD_AMOUNT => REWARD_CATE_TYPE == Currency ? REWARD_VALUE : REWARD_CNT;
    public string REWARD_DP => $"{REWARD_AMOUNT}";

    public string DP_SPRITE_NAME => REWARD_CATE_TYPE switch
    {
        Currency => CostUtil.getCostSprite(REWARD_TYPE),
        "ITEM" => KnownItem?.ITEM_SPRITE,
        "TITLE" or "HERO_EXP" or "PVP_EXP" or "ACP" => MainDataProvider.getTypeInfoProvider()?.getTypeInfo(REWARD_TYPE!)?.SPRITE_NAME,
        "NPC_EXP" => MainDataProvider.getNpcProvider()?.getInfo(REWARD_VALUE)?.PORTRAIT_NAME,
        _ => null,
    } ?? "";

    public string DP_ITEM_GRADE_NAME => KnownItem?.ITEM_GRADE_NAME ?? "";
    public string ITEM_GRADE => KnownItem?.ITEM_GRADE ?? "";
}
