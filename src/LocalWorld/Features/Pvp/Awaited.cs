using RC;

namespace Larkfield.LocalWorld;

/// The player has fought nobody yet. A line goes when its handler comes.
[AwaitedCalls(
    typeof(pvp.get_user_pvp_record_info_res))]
static class AwaitedPvp;
