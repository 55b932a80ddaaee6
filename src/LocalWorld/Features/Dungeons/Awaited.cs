using RC;

namespace Larkfield.LocalWorld;

/// There are no dungeons or matches yet. A line goes when its handler comes.
[AwaitedCalls(
    typeof(dungeon.get_time_dungeon_list_res),
    typeof(raid.get_field_boss_result_res),
    typeof(tryCount.load_all_try_count_res))]
static class AwaitedDungeons;
