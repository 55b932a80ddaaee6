using Larkfield;

namespace rk;

public partial class Stage
{
    public Dungeon? DUNGEON_INFO => MainDataProvider.getDungeonProvider()?.getStageDungeonInfo(ModeKey);
    public Raid? RAID_INFO => MainDataProvider.getRaidProvider()?.getStageRaidInfo(ModeKey);

    public string IS_CHALLENGE_STAGE => MainDataProvider.getChallengeProvider() is { } challenges
        && (challenges.hasChallengeStage(STAGE_IDX) || BASE_STAGE_IDX >= 1 && challenges.hasChallengeStage(BASE_STAGE_IDX)) ? "Y" : "N";

    public bool IS_QUEST_STAGE => IS_MODE_STAGE == "Y" || IS_CHALLENGE_STAGE == "Y";

    /// Who dies here may choose between the free and the paid revival.
    public bool HAS_BOTH_REBIRTH => ON_DEAD == "REBIRTH_FREE" && ON_DEAD_OPT == "REBIRTH_PAID";

    /// Modes belong to the base of a variant.
    int ModeKey => BASE_STAGE_IDX >= 1 ? BASE_STAGE_IDX : STAGE_IDX;
}
