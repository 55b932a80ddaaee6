using Larkfield;

namespace rk;

public partial class Challenge
{
    Stage? stage;
    public Stage? STAGE => stage ??= MainDataProvider.getStageProvider()?.getInfo(STAGE_IDX);
}
