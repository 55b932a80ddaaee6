namespace Larkfield;

/// What quest steps ask for.
public partial class QuestConditionProvider : DataProviderQueryCached<rk.QuestCondition>
{
    public override string RESOURCE_NAME => "QUEST_CONDITION";
}

/// What a hero of some level should improve.
public partial class GrowthGuideProvider : DataProviderQueryCached<rk.GrowthGuide>
{
    public override string RESOURCE_NAME => "GROWTH_GUIDE";
}

/// Pages of the web guide.
public partial class GameGuideProvider() : DataProviderDicString<rk.GameGuide>(row => row.GUIDE_KEY)
{
    public override string RESOURCE_NAME => "GAME_GUIDE";
}
