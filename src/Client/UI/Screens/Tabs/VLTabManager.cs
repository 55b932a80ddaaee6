namespace Larkfield;

/// <summary>
/// Switches the tabs and their content layers below this object. In each group, it highlights the tab with the selected
/// key and shows the layers with that key. Other code can select tabs by group name: `setTabMenu` sets the tab with
/// which the group opens next time, and `changeTabMenu` switches a group that is already shown.
///
/// The tabs are collected only once, so tabs that are added later are ignored.
/// </summary>
public class VLTabManager : Component
{
    static readonly Dictionary<string, string> defaultDic = [];
    static string chg_group_key = "", chg_tab_name = "";

    public static event EventManager.VoidDelegate? onTabChange;

    /// <summary>Whether the default tabs are selected each time this object is shown, not only the first
    /// time.</summary>
    public bool isDefaultOnEnable;

    /// <summary>Whether `onChange` runs before the layers are switched instead of afterwards.</summary>
    public bool CallOnTabChangeBeforeSetLayer;

    /// <summary>Whether to record in `OpenedTabList` which tabs the player has opened.</summary>
    public bool CheckUpdatedTab;

    /// <summary>Whether to switch tabs without asking about unsaved changes.</summary>
    public bool NoMenuChangeCheck;
    public EventList onChange = new();

    /// <summary>The `TabKey` of the tab that was selected last, in any group of tabs.</summary>
    [State] public string now_tabKey = "";

    /// <summary>The group of tabs that this component manages. If empty, it manages all groups of tabs below its
    /// object.</summary>
    public string tabGroup = "";
    [State] public List<string> OpenedTabList = [];

    /// <summary>The tabs and layers to manage. If the layout doesn't set them, all below this object are
    /// used.</summary>
    public VLTab[]? tabArr;
    public VLTabLayer[]? tabLayerArr;

    readonly Dictionary<string, List<VLTab>> TabMap = [];
    readonly Dictionary<string, List<VLTabLayer>> TabLayerMap = [];
    readonly Dictionary<string, string> DefaultKeyMap = [], shown = [];
    string default_group_key = "";
    bool didInit;

    [ResetAt(Moment.Exit)]
    static void Clear() => defaultDic.Clear();

    protected override void OnCreated() => Init();

    public void Init()
    {
        if (didInit)
            return;
        didInit = true;
        tabArr ??= [.. Object.GetComponentsBelow<VLTab>(includeInactive: true)];
        tabLayerArr ??= [.. Object.GetComponentsBelow<VLTabLayer>(includeInactive: true)];
        foreach (var tab in tabArr)
            if (IsOwn(tab.TabGroup))
                Take(tab);
        foreach (var layer in tabLayerArr)
            if (IsOwn(layer.TabGroup))
                VLUtil.AddDicList(TabLayerMap, layer.TabGroupKey, layer);
        if (!isDefaultOnEnable)
            ShowDefaults();
    }

    bool IsOwn(string group) => tabGroup.Length == 0 || group == tabGroup;

    void Take(VLTab tab)
    {
        var group = tab.TabGroupKey;
        if (!TabMap.ContainsKey(group))
            default_group_key = group;
        VLUtil.AddDicList(TabMap, group, tab);
        if (tab.IsDefault)
            DefaultKeyMap[group] = tab.TabKey;
        tab.Object.AddComponent<UIButtonHandler>().handler = () =>
        {
            setTab(group, tab.TabKey, false);
            if (shown.TryGetValue(group, out var key))
                // A touch lights the tab even if the switch to it is refused, so light the open tab again.
                LightTabs(group, key);
        };
    }

    void ShowDefaults()
    {
        foreach (var (group, key) in DefaultKeyMap.ToArray())
            setTab(group, key, true);
    }

    protected override void OnEnabled()
    {
        var preset = getTabMenu(tabGroup);
        var npc_key = Object.GetComponent<NpcMenuController>() is { } npc ? npc.GetNpcSkill() : "";
        if (preset.Length > 0)
            setTab(tabGroup, preset, true);
        else if (npc_key.Length > 0)
            setTab2(npc_key);
        else if (isDefaultOnEnable)
            ShowDefaults();
        onTabChange += changeTab;
    }

    protected override void OnDisabled() => onTabChange -= changeTab;

    /// <summary>Selects a tab, after asking about unsaved changes. With `allow_same`, also if the tab is already
    /// selected.</summary>
    public void setTab(string? group_key, string? tab_key, bool allow_same)
    {
        if (string.IsNullOrEmpty(group_key) || string.IsNullOrEmpty(tab_key))
            return;
        if (!allow_same && tab_key == now_tabKey && shown.GetValueOrDefault(group_key) == tab_key)
            // The tab is already shown. The group is compared too, because tabs in different groups may have the same
            // `TabKey`.
            return;
        if (NoMenuChangeCheck)
            _setTab(group_key, tab_key);
        else
            MenuChangeChecker.Check(() => _setTab(group_key, tab_key));
    }

    /// <summary>Selects a tab in the default group of tabs.</summary>
    public void setTab2(string tab_key)
    {
        Init();
        setTab(default_group_key, tab_key, true);
    }

    void _setTab(string group_key, string tab_key)
    {
        if (!this.Alive())
            return;   // the screen was closed while the player was being asked
        now_tabKey = shown[group_key] = tab_key;
        LightTabs(group_key, tab_key);
        if (CallOnTabChangeBeforeSetLayer)
            onChange.Run();
        foreach (var layer in TabLayerMap.GetValueOrDefault(group_key) ?? [])
            if (layer.Alive())
                layer.setTabLayer(tab_key);
        if (!CallOnTabChangeBeforeSetLayer)
            onChange.Run();
        if (CheckUpdatedTab && !OpenedTabList.Contains(now_tabKey))
            OpenedTabList.Add(now_tabKey);
    }

    void LightTabs(string group_key, string tab_key)
    {
        foreach (var tab in TabMap.GetValueOrDefault(group_key) ?? [])
            if (tab.Alive())
                tab.setTab(tab_key);
    }

    /// <summary>Returns the content of the selected tab in a group of tabs, or null.</summary>
    public SceneObject? getSelectedTabLayer(string group_key)
        => TabLayerMap.GetValueOrDefault(group_key)?.Find(layer => layer.Alive() && layer.Object.ActiveSelf).OrNull()?.Object;

    /// <summary>Sets the tab that will be selected when a screen with this group of tabs is next shown.</summary>
    public static void setTabMenu(string group_key, string defaultTab) => defaultDic[group_key] = defaultTab;
    public static void removeTabMenu(string group_key) => defaultDic.Remove(group_key);

    /// <summary>Returns the tab that `setTabMenu` has set for this group, and forgets it. Returns "" if none is
    /// set.</summary>
    public static string getTabMenu(string group_key) => defaultDic.Remove(group_key, out var tab) ? tab : "";

    internal readonly record struct Choice(string Group, string Tab);

    /// <summary>Returns the selected tabs of all visible groups below the object.</summary>
    internal static List<Choice> ChoicesBelow(SceneObject screen)
        => [.. from tabs in screen.GetComponentsBelow<VLTabManager>()
               where tabs.shown.ContainsKey(tabs.tabGroup)
               select new Choice(tabs.tabGroup, tabs.shown[tabs.tabGroup])];

    /// <summary>Makes the groups of a screen open with these tabs, except where `setTabMenu` has set another
    /// one.</summary>
    internal static void Restore(List<Choice> choices)
    {
        foreach (var (group, tab) in choices)
            defaultDic.TryAdd(group, tab);
    }

    /// <summary>Selects a tab wherever this group of tabs is visible.</summary>
    public static void changeTabMenu(string group_key, string tab_name)
    {
        (chg_group_key, chg_tab_name) = (group_key, tab_name);
        onTabChange.Raise();
    }

    public void changeTab()
    {
        if (tabGroup == chg_group_key)
            setTab(chg_group_key, chg_tab_name, false);
    }
}

/// <summary>The tab to select when a button opens a screen.</summary>
[LayoutData]
public class TabConfig
{
    public string TabGroup = "", TabKey = "";
}
