namespace Larkfield;

/// <summary>A button and the screen that it opens.</summary>
[LayoutData]
public class OneMenuLink
{
    public SceneObject? BtnLayer;
    public string TargetSceneString = "";
}

/// <summary>Makes each button in `MenuList` open its screen.</summary>
public class MenuController : Component
{
    public OneMenuLink[]? MenuList;

    protected override void OnStarted()
    {
        foreach (var link in MenuList ?? [])
            if (link.BtnLayer.Alive() && link.TargetSceneString != "")
                link.BtnLayer.AddComponent<EventTrigger>().onClick.Add(() => showMenuLayer(link.TargetSceneString));
    }

    public void showMenuLayer(string sceneName) => MainSceneItem.LoadScenes(sceneName, true, null, true);
}

/// <summary>A button that opens a screen, optionally with certain tabs selected.</summary>
public class SceneLoadBtnController : Component
{
    /// <summary>Whether to close all other screens first.</summary>
    public bool NoDepth;
    public bool HideMainUI;
    public string SceneName = "";
    public TabConfig[]? tabConfigs;

    protected override void OnStarted() => Object.GetOrAddComponent<EventTrigger>().onClick.Add(() => showMenuLayer(SceneName));

    public void showMenuLayer(string sceneName)
    {
        if (sceneName == "UI_Trade")
            MainDataManager.getUserInfoDataManager()?.CheckContentsBlock("TRADE", () => Open(sceneName));
        else
            Open(sceneName);
    }

    // Opens the screen. `Check` wraps the whole change, so that the player is asked about unsaved changes only once.
    void Open(string sceneName) => MenuChangeChecker.Check(() =>
    {
        if (NoDepth)
            MainSceneItem.UnloadAllUI(true, false);
        if (HideMainUI)
            MainUIManager.OffMainUI();
        ChooseTabs();
        if (MainSceneItem.peek_scene() != sceneName)
            MainSceneItem.TakeOffStack(sceneName);
        MainSceneItem.LoadScenes(sceneName, true, null, false);
    });

    /// <summary>Selects this button's tabs in advance, so that the screen opens with them.</summary>
    protected void ChooseTabs()
    {
        foreach (var tab in tabConfigs ?? [])
            VLTabManager.setTabMenu(tab.TabGroup, tab.TabKey);
    }
}

/// <summary>Loads a menu template below its object, unless it is already there.</summary>
public class MenuUILoader : Component
{
    /// <summary>The name of the menu template to load. By default, the object's own name.</summary>
    public string MenuPrefabName = "";

    protected override void OnStarted()
    {
        if (MenuPrefabName == "")
            MenuPrefabName = Object.Name;
        var name = MenuPrefabName[(MenuPrefabName.LastIndexOf('/') + 1)..];
        if (Object.Find(name).Alive())
            return;
        var made = VLAssetManager.InstantiateToParentZeroPos<SceneObject>(VLAssetManager.MENU, MenuPrefabName, Transform, true);
        if (made.Alive())
            made.Name = name;
    }
}
