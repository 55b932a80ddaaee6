using Larkfield;

namespace rk;

public partial class DiceRewardToast
{
    static long OwnSeq => Session.vsession?.userInfo?.USER_SEQ ?? 0;

    /// <summary>The prize in the form in which the main hero would receive it.</summary>
    public Item? ITEM => REWARD_TYPE == "ITEM" && MainDataProvider.getItemProvider() is { } items
        && items.getInfo(REWARD_VALUE) is { } item ? items.ForMainHero(item) : null;
    public string? CATE_TYPE
        => MainDataProvider.getUserResourceTypeProvider()?.isUserResource(REWARD_TYPE) == true ? "RESOURCE" : REWARD_TYPE;
    public Reward REWARD => r ??= new() { REWARD_TYPE = REWARD_TYPE, REWARD_VALUE = ITEM?.ITEM_IDX ?? REWARD_VALUE };

    /// <summary>The result text, with the winner's name and the number rolled.</summary>
    public string DP_RESULT_MSG => USER_SEQ == 0 ? L.T("파티원들이 모두 주사위를 포기했습니다.")!
        : USER_SEQ != OwnSeq ? Texts.Fill("<{0}>님이 {1}점으로 획득하였습니다.", USER_NAME, MAX_DICE_NO)
        : Texts.Fill(DISASSEMBLED ? "{0}점으로 획득하여 분해하였습니다!" : "{0}점으로 획득하였습니다!", MAX_DICE_NO);

    public string ANIM_STATE => STATUS != "DONE" ? "" : USER_SEQ != 0 && USER_SEQ == OwnSeq ? "DONE_SUCCESS" : "DONE_FAIL";

    /// <summary>Whether the main hero's bag is full. Items won then arrive by mail.</summary>
    public bool HERO_INVEN_INFO_FULL
        => MainDataManager.getUnitDataManager()?.MAIN_UNIT is not { UNIT_SEQ: not 0 } hero || hero.HERO_INVEN_FULL;

    public DiceRewardToast clone()
    {
        var copy = (DiceRewardToast)MemberwiseClone();
        copy.r = null;
        return copy;
    }
}

public partial class DiceReward
{
    Item? Item => REWARD_TYPE == "ITEM" ? MainDataProvider.getItemProvider()?.getInfo(REWARD_VALUE) : null;
    TypeInfo? Type => MainDataProvider.getTypeInfoProvider()?.getTypeInfo(REWARD_TYPE);

    public string DP_SPRITE_NAME
    {
        get
        {
            if (_dp_name == "")
                _dp_name = REWARD_TYPE switch
                {
                    "ITEM" => Item?.ITEM_SPRITE,
                    "TITLE" or "HERO_EXP" or "PVP_EXP" or "ACP" => Type?.SPRITE_NAME,
                    "NPC_EXP" => MainDataProvider.getNpcProvider()?.getInfo(REWARD_VALUE)?.PORTRAIT_NAME,
                    _ => CostUtil.getCostSprite(REWARD_TYPE),
                } ?? "";
            return _dp_name;
        }
    }

    public string DP_VALUE => Item is { } item ? REWARD_CNT < 2 ? item.ITEM_NAME ?? "" : Texts.Fill("{0} x{1}", item.ITEM_NAME, REWARD_CNT)
        : REWARD_TYPE is "HERO_EXP" or "PVP_EXP" or "ACP" ? Type?.NAME?.Split('|')[0] ?? ""
        : Texts.Number(REWARD_VALUE);

    /// <summary>The number in the corner of a slot: the amount of a currency or the number of items. Empty for a single
    /// item.</summary>
    public string DP_COUNT => REWARD_TYPE != "ITEM" ? Texts.Number(REWARD_VALUE) : REWARD_CNT < 2 ? "" : $"{REWARD_CNT}";
}

public partial class UserDamageInfo
{
    public UnitInfo? UNIT_INFO => UnitInfo;
    public Hero? HERO => UnitInfo?.HERO;
    public DamageStatistics? DAMAGE_STAT => DamageStat;
    public long APPLY_DAMAGE => DamageStat?.ApplyDamage ?? 0;
}
