namespace Larkfield;

/// <summary>A screen that can keep the player in its current menu, such as to ask about unsaved changes.
/// `subMenuPreJobs` returns whether he may leave.</summary>
public interface ISubMenuPreController
{
    bool subMenuPreJobs();
}

/// <summary>A layer that a `SubMenuController` shows or hides by its `tag`. `shortCut` is the name of the layer's
/// object in the screen's `ShortCutListPreset`.</summary>
[LayoutData]
public class OneSubMenu
{
    public string tag = "", shortCut = "";
}

/// <summary>Shows the layers of a screen by their tags, such as "INFO,SKILL". Has its own history for the back key.
/// When the history is empty, the back key closes the screen.</summary>
public class SubMenuController : Component
{
    /// <summary>The object whose `ShortCutListPreset` contains the layers that `menuLayers` refers to by
    /// name.</summary>
    public SceneObject? shortCutObj;
    public string defaultTag = "";
    public OneSubMenu[]? menuLayers;

    /// <summary>An object whose `ISubMenuPreController` can prevent this screen from closing.</summary>
    public SceneObject? interfaceTarget;

    readonly Dictionary<OneSubMenu, Transform> menu_dic = [];
    readonly Dictionary<string, ShortCutAtItem> dicShortCut = [];
    readonly Stack<string> menu_stack = [];
    [State] public string currentTag = "";

    protected override void OnStarted()
    {
        menu_dic.Clear();
        if (shortCutObj.Alive() && shortCutObj.GetComponent<ShortCutListPreset>() is { } preset)
            foreach (var item in preset.GetItems())
                dicShortCut[item.atName] = item;
        foreach (var menu in menuLayers ?? [])
            if (getShorCut(menu.shortCut)?.tr is { } layer && layer.Alive())
            {
                menu_dic[menu] = layer;
                layer.Object.SetActive(menu.tag == defaultTag);
            }
        currentTag = defaultTag;
    }

    protected override void OnEnabled()
    {
        menu_stack.Clear();
        showLayer(defaultTag, false, "");
    }

    /// <summary>Shows the layers with the given tags. If `keepPrevious` is set, the current layers stay visible, except
    /// those in `hideLayerTag`.</summary>
    public void showLayer(string tag, bool keepPrevious, string hideLayerTag)
    {
        var before = currentTag;
        currentTag = tag.Replace(" ", "");
        var shown = currentTag.Split(',').ToHashSet();
        if (keepPrevious)
            shown.UnionWith(before.Split(',').Except(hideLayerTag.Split(',')));
        foreach (var (menu, layer) in menu_dic)
            if (layer.Alive())
                layer.Object.SetActive(shown.Contains(menu.tag));
    }

    public void goLayer(string layerName, bool keepPrevious, string hideLayerTag)
    {
        menu_stack.Push(currentTag);
        showLayer(layerName, keepPrevious, hideLayerTag);
    }

    public void goBack()
    {
        if (menu_stack.TryPop(out var tag))
            showLayer(tag, false, "");
        else if (FindGuard() is not { } guard || guard.subMenuPreJobs())
            MainSceneItem.UnloadUI();
    }

    ISubMenuPreController? FindGuard()
        => GetComponent<ISubMenuPreController>() ?? interfaceTarget.OrNull()?.GetComponent<ISubMenuPreController>();

    public void goHome() => MainSceneItem.UnloadAllUI(true, true);

    public ShortCutAtItem? getShorCut(string atName) => dicShortCut.GetValueOrDefault(atName);

    public Transform? getMenuLayer(string tag)
        => Array.Find(menuLayers ?? [], m => m.tag == tag) is { } menu ? menu_dic.GetValueOrDefault(menu) : null;
}

/// <summary>A button that switches to other layers of a screen.</summary>
[UnusedHere]
public class SubMenuItem : Component
{
    public string nextLayerTag = "", hideLayerTag = "";
    public bool keepPrevious;

    ISubMenuPreController? subMenuPre;

    /// <summary>Shows the layers that this button leads to. The back key returns to the previous ones.</summary>
    public void goNext() => Go(c => c.goLayer(nextLayerTag, keepPrevious, hideLayerTag));

    public void show() => Go(c => c.showLayer(nextLayerTag, keepPrevious, hideLayerTag));

    void Go(Action<SubMenuController> step)
    {
        subMenuPre ??= GetComponent<ISubMenuPreController>();
        if ((subMenuPre == null || subMenuPre.subMenuPreJobs()) && GetComponentAbove<SubMenuController>() is { } controller)
            step(controller);
    }
}
