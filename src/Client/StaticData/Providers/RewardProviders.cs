namespace Larkfield;

/// Rewards of quests, products, ranks and other systems.
public partial class RewardProvider : DataProviderQueryCached<rk.Reward>
{
    public override string RESOURCE_NAME => "REWARD";
}

/// What drop groups give.
public partial class DropRewardProvider : DataProviderQueryCached<rk.DropReward>
{
    public override string RESOURCE_NAME => "DROP_REWARD";
}
