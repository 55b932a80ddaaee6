using RC;

namespace Larkfield.LocalWorld;

/// There are no guilds yet, and so none of their goals. The line goes when the handler comes.
[AwaitedCalls(typeof(quest.get_guild_achievement_res))]
static class AwaitedCollections;
