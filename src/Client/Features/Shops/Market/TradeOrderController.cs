namespace Larkfield;

/// <summary>The buttons that sort the market's listings. Clicking the active button again reverses the order.</summary>
public class TradeOrderController : Component
{
    public TradeListController? tradeListController;
    public SceneObject[] OrderList = [];

    /// <summary>The sort button that is highlighted at the start, and the direction of its arrow, "ASC" or "DESC". The
    /// list itself isn't sorted until the player clicks a button.</summary>
    public string FIRST_ORDER_TARGET = "", FIRST_ORDER_TYPE = "";

    protected override void OnStarted()
    {
        foreach (var button in OrderList)
        {
            if (FIRST_ORDER_TARGET != "" && button.GetComponent<TradeOrderNodeController>().OrNull()?.ORDER_TARGET == FIRST_ORDER_TARGET)
            {
                if (!button.GetComponent<DataMapper>().Alive())
                {
                    Log.Error("No Data Mapper");
                    return;
                }
                button.Bind(new rk.OrderNode
                {
                    IS_SELECTED = true, ORDER_TYPE = FIRST_ORDER_TYPE, ORDER_TARGET = FIRST_ORDER_TARGET
                });
            }
            button.GetOrAddComponent<UIButtonHandler>().handler = () => ClickNode(button);
        }
    }

    public void ClickNode(SceneObject obj)
    {
        foreach (var button in OrderList)
        {
            if (button.GetComponent<DataMapper>().OrNull()?.getData<rk.OrderNode>() is not { } order)
                continue;
            order.IS_SELECTED = ReferenceEquals(button, obj);
            order.ORDER_TYPE = !order.IS_SELECTED ? "" : order.ORDER_TYPE == "DESC" ? "ASC" : "DESC";
            button.Bind(order);
        }
        if (obj.GetComponent<DataMapper>().OrNull()?.getData<rk.OrderNode>() is { } chosen)
            tradeListController.OrNull()?.setOrderInfo(chosen);
    }
}

public class TradeOrderNodeController : Component
{
    public string ORDER_TARGET = "";

    protected override void OnStarted()
    {
        if (this.Bound<rk.OrderNode>() == null)
            Object.Bind(new rk.OrderNode { ORDER_TARGET = ORDER_TARGET });
    }
}
