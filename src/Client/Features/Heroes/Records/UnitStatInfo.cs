using Larkfield;

namespace rk;

public partial class UnitStatInfo
{
    /// <summary>Returns the stat with this name, or 0 if it is missing.</summary>
    public int getVal(string key)
        => BattleProvider.GetStatIdxByName(key) is var id and not 0 ? STAT?.GetValueOrDefault(id) ?? 0 : 0;

    public int P_ATT => getVal("P_ATT");
    public int M_ATT => getVal("M_ATT");
    public int P_DEF => getVal("P_DEF");
    public int M_DEF => getVal("M_DEF");
    public int ALL_ATT => P_ATT + M_ATT;
    public int ALL_DEF => P_DEF + M_DEF;

    public int HP_MAX
    {
        get
        {
            if (hp_max >= 0)
                return hp_max;
            hs ??= MainDataProvider.getHeroStatProvider()?.getInfo(HERO_IDX);
            return hs is null or { HERO_IDX: 0 } ? 0
                : hp_max = StatArithmetic.HpMax(hs, STAT ?? [], BattleProvider.GetStatIdxByName);
        }
    }
}
