namespace Larkfield;

/// <summary>Handles the recharge buttons. Each opens the store tab that sells one currency.</summary>
public class RechargeController : Component
{
    /// <summary>The scenes that contain the store's tabs. In these, a recharge button only switches the tab, because
    /// the store is already open.</summary>
    public List<string> findManagerSceneList = [];

    /// <summary>The bar with the player's currencies. When a button opens a shop, the bar switches to the currencies of
    /// that shop.</summary>
    public UserResourceBundleController? urbd;

    List<VLTabManager>? managerList;

    protected override void OnEnabled()
    {
        if (Object.Scene is { } scene && findManagerSceneList.Contains(scene.Name))
            managerList = Object.Root.GetComponentsBelow<VLTabManager>(includeInactive: true);
    }

    public void OpenShop_GLD() => Open(CostUtil.CashTab, "STORE_GOLD");
    public void OpenShop_GEM() => Open(CostUtil.CashTab, "STORE_GEM");
    public void OpenShop_RGem() => Open(CostUtil.CashTab, "STORE_REDGEM");
    public void OpenShop_GTK() => Open("STORE", "STORE_GUILD_TK");
    public void OpenShop_USEITEM() => Open("STORE", "STORE_USEITEM");
    public void OpenShop_PVP_POINT() => Open("STORE", "STORE_MEDAL");

    void Open(string topTab, string shopTab)
    {
        if (managerList != null)
        {
            CostUtil.SelectTabs(managerList, topTab, shopTab);
            return;
        }
        if (urbd.Alive())
            UserResourceBundleController.SetNotChange(shopTab);
        CostUtil.LoadStore(topTab, shopTab);
    }
}
