using RC;

namespace Larkfield.LocalWorld;

/// The player has no guild yet. A line goes when its handler comes.
[AwaitedCalls(
    typeof(guild.get_guild_info_res),
    typeof(guild.get_member_list_res))]
static class AwaitedGuild;
