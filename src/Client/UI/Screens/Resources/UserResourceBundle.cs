namespace Larkfield;

public enum UserResourceBundleType { GOLD = 1, GEM, RED_GEM, PVP_POINT, SEASON_TOKEN, GUILD_TOKEN, FRIEND_POINT }

/// A currency's place in the bar.
[LayoutData]
public class UserResourceBundleObject
{
    public UserResourceBundleType resourceType;
    public SceneObject? target;

    /// Shown on screens that don't say what they want.
    public bool isDefault;
}

/// A currency that is shown on some tabs only.
[LayoutData]
public class UserResourceTabConfig
{
    public UserResourceBundleType Resource;
    public List<string>? TabNames;
}

/// Stands on a screen and says which currencies the bar shows there.
public class UserResourceBundleConfig : Component
{
    public UserResourceBundleType[]? Resources;
    public UserResourceTabConfig[]? TabConfigs;
}

/// The bar of the player's currencies.
public class UserResourceBundleController : Component
{
    // A button that leads into the store names its tab: the next bar to appear begins there. Until then no tab counts, for the
    // store's own tabs are switched while it is loaded.
    static bool onEnableNotChange;
    static string openTabName = "";

    public UserResourceBundleObject[]? resourceList;
    readonly Dictionary<UserResourceBundleType, UserResourceBundleObject> resourceDic = [];
    Table? table;
    UserResourceBundleConfig? bundleConfig;
    UserResourceTabConfig[]? tabConfigs;
    string currentTabName = "";

    protected override void OnCreated()
    {
        foreach (var slot in resourceList ?? [])
        {
            Show(slot, false);
            resourceDic[slot.resourceType] = slot;
        }
        table = Object.GetComponent<Table>();
        bundleConfig = GetComponentAbove<UserResourceBundleConfig>();
        InitUserResourceBundle();
    }

    protected override void OnStarted()
    {
        if (!onEnableNotChange)
            return;
        onEnableNotChange = false;
        InitUserResourceBundle();
        OnChangeTab(openTabName);
    }

    public static void SetNotChange(string tabName) => (onEnableNotChange, openTabName) = (true, tabName);

    public void InitUserResourceBundle()
    {
        var config = bundleConfig.OrNull();
        foreach (var slot in resourceDic.Values)
            Show(slot, config == null ? slot.isDefault : config.Resources?.Contains(slot.resourceType) == true);
        tabConfigs = config.OrNull()?.TabConfigs;
        if (config == null)
            currentTabName = "";
        else
            OnChangeTab(currentTabName);
        LayOut();
    }

    /// For the tabs of the screen.
    public void OnChangeTab(string tabName)
    {
        if (onEnableNotChange)
            return;
        if (tabConfigs == null)
            currentTabName = tabName;
        foreach (var tab in tabConfigs ?? [])
            if (resourceDic.TryGetValue(tab.Resource, out var slot))
                Show(slot, tab.TabNames?.Contains(tabName) == true);
        LayOut();
    }

    static void Show(UserResourceBundleObject slot, bool on)
    {
        if (slot.target.Alive())
            slot.target.SetActive(on);
    }

    void LayOut()
    {
        if (table.Alive())
            table.Reposition();
    }
}
