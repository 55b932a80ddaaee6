namespace Larkfield;

/// <summary>Shows the rewards for disassembling an item, in a layout with or without a bonus section.</summary>
[UnusedHere]
public class DisassemblePopupHandler : Component
{
    public SceneObject? BonusExist, BonusEmpty;
    public UIGrid? rwd_grid_on, rwd_grid_off, bns_grid;

    bool is_empty;

    public void drawDropRewardList(SceneObject? obj, rk.DropReward[]? rwdList, rk.BonusReward[]? bonuses)
    {
        is_empty = string.IsNullOrEmpty(bonuses?.FirstOrDefault()?.ITEM_GRADE);
        setLayer();
        (is_empty ? rwd_grid_off : rwd_grid_on).OrNull()?.Fill("DisassembleResultSlot", (rwdList ?? []).Select(RowOf));
        if (!is_empty)
            bns_grid.OrNull()?.Fill("BonusResultSlot", bonuses!);
    }

    static rk.Item RowOf(rk.DropReward reward)
    {
        var row = MainDataProvider.getItemProvider()?.getInfo(reward.REWARD_VALUE) ?? new();
        row.DISASSEMBLE_CNT = reward.REWARD_CNT;
        return row;
    }

    public void setLayer()
    {
        BonusExist.OrNull()?.SetActive(!is_empty);
        BonusEmpty.OrNull()?.SetActive(is_empty);
    }
}
