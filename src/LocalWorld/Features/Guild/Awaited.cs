using RC;

namespace Larkfield.LocalWorld;

/// Guilds have no skills, tree or wars yet. A line goes when its handler comes.
[AwaitedCalls(
    typeof(guild.get_guild_skill_list_res),
    typeof(guild.get_guild_tree_res),
    typeof(guild.get_guild_war_record_info_res),
    typeof(guild.load_guild_rvr_apply_info_res))]
static class AwaitedGuild;
