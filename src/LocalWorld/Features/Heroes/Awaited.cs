using RC;

namespace Larkfield.LocalWorld;

/// Heroes have no talents, seals or stones yet. A line goes when its handler comes.
[AwaitedCalls(
    typeof(unit.get_unit_talent_list_res),
    typeof(unit.get_all_uniq_passive_res),
    typeof(unit.get_aw_stone_info_res))]
static class AwaitedHeroes;
