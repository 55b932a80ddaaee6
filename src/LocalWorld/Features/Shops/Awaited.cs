using RC;

namespace Larkfield.LocalWorld;

/// The player has bought nothing yet. A line goes when its handler comes.
[AwaitedCalls(
    typeof(trade.my_purchase_trade_list_res))]
static class AwaitedShops;
