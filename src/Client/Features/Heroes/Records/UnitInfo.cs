using Larkfield;

namespace rk;

public partial class UnitInfo
{
    public Hero? HERO => hero ??= MainDataProvider.getHeroProvider()?.getInfo(HERO_IDX);
}
