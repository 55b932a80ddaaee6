using Larkfield;

namespace rk;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public partial class Raid
{
    public bool IS_OPEN => false;
    public bool IS_LOCKED => false;
    public int EXP => 0;
    public Stage? STAGE { get => stage ??= MainDataProvider.getStageProvider()?.getInfo(STAGE_IDX); set => stage = value; }
}
