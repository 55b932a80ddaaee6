using RC;

namespace Larkfield.LocalWorld;

/// The player has no quests yet. A line goes when its handler comes.
[AwaitedCalls(
    typeof(quest.get_user_quest_res))]
static class AwaitedQuests;
