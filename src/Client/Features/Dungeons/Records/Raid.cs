using Larkfield;

namespace rk;

public partial class Raid
{
    public string MODE_TYPE => "RAID";
    public Quest? OPEN_QUEST => null;
    public UserQuest? OPEN_USER_QUEST => null;

    public Stage? STAGE
    {
        get => stage ??= MainDataProvider.getStageProvider()?.getInfo(STAGE_IDX);
        set => stage = value;
    }

    public List<Quest>? LOC_QUEST => locQuestList ??= MainDataProvider.getQuestProvider()?.getLocationQuestList(STAGE_IDX);

    public bool IS_OPEN => ModeGate.IsOpen(DISPLAY_CONDITION_KEY, OPEN_LV);
    public bool IS_LOCKED => ModeGate.IsLocked(DISPLAY_CONDITION_KEY);

    public UserTryCnt USER_TRY_COUNT_INFO => UserTryCnt.Of(TRY_CNT_IDX);
    public UserTryCnt CHARGE_TRY_COUNT_INFO => UserTryCnt.Of(CHARGE_TRY_CNT_IDX);

    /// <summary>The experience that the main hero gains from completing this raid once, at his current level.</summary>
    public int EXP => ModeGate.Experience(ref checked_lv, ref r_exp, LOC_QUEST, STAGE_IDX, STAGE);
}
