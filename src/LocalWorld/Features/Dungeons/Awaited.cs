using RC;

namespace Larkfield.LocalWorld;

/// A line goes when its handler comes.
[AwaitedCalls(
    typeof(raid.get_field_boss_result_res))]
static class AwaitedDungeons;
