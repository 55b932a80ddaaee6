using Larkfield;

namespace rk;

public partial class StageMonster
{
    public Monster? MONSTER { get => mon ??= MainDataProvider.getMonsterProvider()?.getInfo(MOB_IDX); set => mon = value; }
}
