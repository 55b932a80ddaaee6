using RC;

namespace Larkfield.LocalWorld;

/// The player has no achievements or collections yet. A line goes when its handler comes.
[AwaitedCalls(
    typeof(quest.get_user_achievement_res),
    typeof(quest.get_guild_achievement_res),
    typeof(quest.get_user_collection_summary_res),
    typeof(quest.get_user_collection_res))]
static class AwaitedCollections;
