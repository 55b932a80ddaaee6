using RC;

namespace Larkfield.LocalWorld;

/// Items have no options yet. A line goes when its handler comes.
[AwaitedCalls(
    typeof(item.get_item_opt_list_res),
    typeof(item.get_changed_item_opt_list_res))]
static class AwaitedItems;
