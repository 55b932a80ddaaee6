namespace Larkfield;

/// The steps of all quests.
public partial class QuestProvider() : DataProviderDicIntPK<rk.Quest>("QUEST_SEQ")
{
    public override string RESOURCE_NAME => "QUEST";
}
