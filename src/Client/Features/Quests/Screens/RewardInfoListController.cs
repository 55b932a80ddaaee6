namespace Larkfield;

/// <summary>Lists the rewards of a quest.</summary>
[UnusedHere]
public class RewardInfoListController : Component
{
    public DataMapper? dataMapper;

    protected override void OnCreated()
    {
        if (dataMapper.Alive())
            dataMapper.addEvent(setList);
    }

    public void setList()
    {
        if (dataMapper.OrNull()?.getData<rk.Quest>() is not { } quest || GetComponent<GridMapper>() is not { } grid)
            return;
        grid.setData(MainDataProvider.getRewardProvider()?.getList("QUEST", "MAIN", quest.QUEST_IDX), false);
    }
}
