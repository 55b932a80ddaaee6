using Larkfield;

namespace rk;

public partial class LootItem
{
    Npc? Friend => TYPE == "NPC_EXP" ? MainDataProvider.getNpcProvider()?.getInfo(VALUE) : null;

    /// <summary>Whether the player has already seen this on a screen, as what a summon gives. The HUD shows it only if it is
    /// better than what he wears.</summary>
    internal bool IsSeen { get; set; }

    public Item? ITEM => TYPE == "ITEM" ? MainDataProvider.getItemProvider()?.getInfo(VALUE) : null;
    public string? CATE_TYPE => MainDataProvider.getUserResourceTypeProvider()?.isUserResource(TYPE) == true ? "RESOURCE" : TYPE;
    public string SPRITE
        => CATE_TYPE == "RESOURCE" ? CostUtil.getCostSprite(TYPE) : ITEM?.ITEM_SPRITE ?? Friend?.PORTRAIT_NAME
            ?? (TYPE == "HERO_EXP" ? MainDataProvider.getTypeInfoProvider()?.getTypeInfo(TYPE)?.SPRITE_NAME : null) ?? "";

    /// <summary>What the number in `NAME` counts: a currency or experience. Empty for other loot.</summary>
    public string AMOUNT_OF => CATE_TYPE == "RESOURCE" ? CostUtil.getCostTypeName(TYPE)
        : TYPE == "HERO_EXP" ? MainDataProvider.getTypeInfoProvider()?.getTypeInfo(TYPE)?.NAME?.Split('|')[0] ?? "" : "";

    public string NPC_REWARD => $"{NAME} +{CNT}";

    public string? NAME => ITEM is { } item ? CNT < 2 ? item.ITEM_NAME : $"{item.ITEM_NAME} x{Texts.Number(CNT)}"
        : Friend is { } npc ? Texts.Fill("_NPC_NAME_ 친밀도").Replace("_NPC_NAME_", npc.NPC_NAME)
        : Texts.Number(VALUE);
}
