using Larkfield;

namespace rk;

public partial class ItemOption
{
    StatDef? Stat => MainDataProvider.getStatDefProvider()?.getInfo(ITEM_OPT_TYPE_IDX);

    public Item? ITEM => null;
    public string OPT_NAME => string.IsNullOrEmpty(ITEM_OPTION_NAME) ? ITEM_OPTION_NAME = Stat?.DP_NAME ?? "" : ITEM_OPTION_NAME;
    public string? OPT_ICON => Stat is { STAT_SPRITE: not "," } stat ? stat.STAT_SPRITE : "UI_Common_Icon_ArrowUp_01,AL_Common";
    public bool OPT_SHOW => OPT_VALUE > 0;
    public string OPT_VALUE_DP => OPT_SHOW ? Texts.Number(OPT_VALUE) : "";
    public string OPT_NAME_VALUE_DP => $"{OPT_NAME} +{OPT_VALUE}";
    public int COMPARE_DP => Math.Sign(COMPARE_VALUE);
    public string COMPARE_VALUE_DP => $"{Math.Abs(COMPARE_VALUE)}";

    // What the item's upgrades add to the base value, `OPT_ORI_VALUE`.

    public int LEVELUP_STAT => Bonus(ref levelBonus, LEVEL, ItemProvider.GetLevelUpStat);
    public int TIERUP_STAT => Bonus(ref tierBonus, TIER, ItemProvider.GetTierUpStat);
    public int FUSION_STAT => Bonus(ref fusionBonus, FUSION, ItemProvider.GetFusionStat);
    public int FUSION_STAT2 => Bonus(ref secondFusionBonus, FUSION2, ItemProvider.GetFusionStat2);

    // Returns the bonus for an upgrade step. Evaluates the formula only if the step has changed since the last call.
    int Bonus(ref (int Step, int Value) last, int step, Func<string?, int, int, int> formula)
    {
        if (last.Step != step)
            last = (step, formula(ITEM_CATEGORY, step, OPT_ORI_VALUE));
        return last.Value;
    }
}
