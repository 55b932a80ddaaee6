using RC;

namespace Larkfield.LocalWorld;

/// <summary>Makes dolls ask what has changed in their bags, as clients do. Until then, the server keeps what was
/// removed.</summary>
[DollRules]
static class BagDolls
{
    static readonly DollRule[] Rules =
    [
        DollRule.On("INVEN_UPDATE", seconds: 2, (doll, _) => doll.Call<item.get_changed_item_list_res>(long.MaxValue)),
        DollRule.On("INVEN_UPDATE", seconds: 2, (doll, _) => doll.Call<item.get_changed_item_opt_list_res>(long.MaxValue)),
    ];
}
