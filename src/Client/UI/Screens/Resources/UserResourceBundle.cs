namespace Larkfield;

public enum UserResourceBundleType { GOLD = 1, GEM, RED_GEM, PVP_POINT, SEASON_TOKEN, GUILD_TOKEN, FRIEND_POINT }

/// <summary>A currency's place in the bar.</summary>
[LayoutData]
public class UserResourceBundleObject
{
    public UserResourceBundleType resourceType;
    public SceneObject? target;

    /// <summary>Whether the currency is shown on screens that don't say what they want.</summary>
    public bool isDefault;
}

/// <summary>A currency that is shown on some tabs only.</summary>
[LayoutData]
public class UserResourceTabConfig
{
    public UserResourceBundleType Resource;
    public List<string>? TabNames;
}

/// <summary>Stands on a screen and says which currencies the bar shows there.</summary>
public class UserResourceBundleConfig : Component
{
    public UserResourceBundleType[]? Resources;
    public UserResourceTabConfig[]? TabConfigs;
}

/// <summary>The bar of the player's currencies.</summary>
public class UserResourceBundleController : Component
{
    // Whether the bar ignores tabs for now. A button that leads into the store names its tab, and the next bar to
    // appear begins there; until then the store's own tabs are switched while it is loaded.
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

    /// <summary>Called by the tabs of the screen.</summary>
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
