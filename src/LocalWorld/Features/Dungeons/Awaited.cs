using RC;

namespace Larkfield.LocalWorld;

/// There are no dungeons or matches yet. A line goes when its handler comes.
[AwaitedCalls(
    typeof(dungeon.get_time_dungeon_list_res))]
static class AwaitedDungeons;
