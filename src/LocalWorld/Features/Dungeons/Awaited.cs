using RC;

namespace Larkfield.LocalWorld;

/// There are no dungeons or matches yet. A line goes when its handler comes.
[AwaitedCalls(
    typeof(raid.get_field_boss_result_res))]
static class AwaitedDungeons;
