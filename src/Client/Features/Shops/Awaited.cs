namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public partial class ItemDataManager
{
    public List<rk.Trade>? SearchTradeList;

    public void setTradeSearchItem(rk.Item? row) { }

    public void searchMyPurchaseTradeList(int page, Action? cb)
        => RC.trade.my_purchase_trade_list(Server, page, OnReply<RC.trade.my_purchase_trade_list_res>(_ => cb?.Invoke()));
}

public partial class TradeListController : Component
{
    public bool CheckRegist() => false;
}

public partial class TradeRegisterController : Component
{
    public void showTradeEquipItemLayer(rk.UserItem ui) => Awaited.Tell();
    public void showTradeItemLayer(rk.UserItem ui) => Awaited.Tell();
}

public partial class TradeEquipInfoPopoupController : Component
{
    public void showCrystalLayer(rk.UserItemOpt? socket) => Awaited.Tell();
}
