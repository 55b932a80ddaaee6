using RC;

namespace Larkfield.LocalWorld;

/// The player has no guild yet. A line goes when its handler comes.
[AwaitedCalls(
    typeof(guild.get_guild_info_res))]
static class AwaitedGuild;
