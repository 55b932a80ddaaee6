namespace Larkfield;

/// <summary>Calculates what an item's level, tier and fusion add to one of its original stats ("ori"). The formulas are
/// settings: `setting` returns the value of a setting key, or null if there is none.</summary>
public sealed class ItemBonuses(Func<string, string?> setting)
{
    public int OfLevel(string? tabType, int level, int ori)
        => Formulas.Value(setting("LEVELUP_STAT_" + tabType), ("LEVEL", level), ("ori", ori));

    public int OfTier(string? itemType, int tier, int ori)
        => Formulas.Value(setting("TIERUP_STAT_" + itemType) ?? setting("TIERUP_STAT"), ("TIER", tier), ("ori", ori));

    public int OfFusion(string? tabType, int fusion, int ori) => Fusion("FUSION_STAT_", tabType, fusion, ori);

    public int OfSecondFusion(string? tabType, int fusion, int ori)
        => fusion == 0 ? 0 : Fusion("FUSION2_STAT_", tabType, fusion, ori);

    int Fusion(string prefix, string? tabType, int fusion, int ori)
        => Formulas.Value(setting(prefix + tabType) ?? setting(prefix + "WEAPON"), ("FUSION_LV", fusion), ("ori", ori));
}
