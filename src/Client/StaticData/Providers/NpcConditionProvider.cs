namespace Larkfield;

/// Where NPCs stand while quests go on.
public partial class NpcConditionProvider : DataProviderQueryCached<rk.NpcCondition>
{
    public override string RESOURCE_NAME => "NPC_CONDITION";
}
