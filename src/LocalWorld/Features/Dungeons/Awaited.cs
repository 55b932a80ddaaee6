using RC;

namespace Larkfield.LocalWorld;

/// A line goes when its handler comes.
[AwaitedCalls(
    typeof(dungeon.get_time_dungeon_list_res),
    typeof(raid.get_field_boss_result_res))]
static class AwaitedDungeons;
