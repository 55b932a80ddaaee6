using RC;

namespace Larkfield.LocalWorld;

/// Heroes have no equipment sets or talents yet. A line goes when its handler comes.
[AwaitedCalls(
    typeof(unit.get_unit_equip_set_list_res),
    typeof(unit.get_unit_talent_list_res))]
static class AwaitedHeroes;
