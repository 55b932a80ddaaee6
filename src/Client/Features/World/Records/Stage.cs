using Larkfield;

namespace rk;

public partial class Stage
{
    public Dungeon? DUNGEON_INFO => MainDataProvider.getDungeonProvider()?.getStageDungeonInfo(ModeKey);
    public Raid? RAID_INFO => MainDataProvider.getRaidProvider()?.getStageRaidInfo(ModeKey);

    /// Modes belong to the base of a variant.
    int ModeKey => BASE_STAGE_IDX >= 1 ? BASE_STAGE_IDX : STAGE_IDX;
}
