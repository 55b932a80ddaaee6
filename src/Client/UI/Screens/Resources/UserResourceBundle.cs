namespace Larkfield;

public enum UserResourceBundleType { GOLD = 1, GEM, RED_GEM, PVP_POINT, SEASON_TOKEN, GUILD_TOKEN, FRIEND_POINT }

/// <summary>The slot of a currency in the resource bar.</summary>
[LayoutData]
public class UserResourceBundleObject
{
    public UserResourceBundleType resourceType;
    public SceneObject? target;

    /// <summary>Whether the currency is visible on screens without a `UserResourceBundleConfig`.</summary>
    public bool isDefault;
}

/// <summary>A currency that is visible only on certain tabs.</summary>
[LayoutData]
public class UserResourceTabConfig
{
    public UserResourceBundleType Resource;
    public List<string>? TabNames;
}

/// <summary>Attached to a screen. Defines which currencies the resource bar shows there.</summary>
public class UserResourceBundleConfig : Component
{
    public UserResourceBundleType[]? Resources;
    public UserResourceTabConfig[]? TabConfigs;
}

/// <summary>The resource bar, which shows the player's currencies.</summary>
public class UserResourceBundleController : Component
{
    // Whether to ignore changes of tabs while the store opens, so that the bar shows the currencies for `openTabName`.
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

    /// <summary>Updates the visible currencies. Called when the screen's tab changes.</summary>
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
