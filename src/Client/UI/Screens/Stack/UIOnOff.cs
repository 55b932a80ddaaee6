using System.Numerics;

namespace Larkfield;

/// <summary>Shows and hides parts of the HUD by tags. A tag defines for each of its parts whether it is visible. If
/// several managers define the same tag, all of them apply it.</summary>
public class UIOnOffManager : Component
{
    public string defaultTag = "";
    public List<UIOnOffSet> list = [];

    public static event EventManager.VoidDelegate? onTagChanged;

    static readonly List<UIOnOffManager> l = [];
    static string _curTag = "", _lastTag = "";

    readonly Dictionary<string, UIOnOffObject[]> dic = [];

    protected override void OnCreated()
    {
        l.Add(this);
        foreach (var set in list)
            dic[set.tag] = set.objList ?? [];
        if (defaultTag != "")
            SetByTag(defaultTag, true);
    }

    protected override void OnDestroyed() => l.Remove(this);

    /// <summary>Switches the screens to a named view, such as "SET_MAP", by showing and hiding the parts that are
    /// listed for it. With `setCurrent`, `RevertTag` can later return to the previous view.</summary>
    public static void SetByTag(string tag, bool setCurrent)
    {
        if (MainUIManager.GetNoSceneLoading())
            return;
        if (setCurrent && tag != _curTag)
            (_lastTag, _curTag) = (_curTag, tag);
        foreach (var manager in l.ToArray())
            foreach (var part in manager.dic.GetValueOrDefault(tag) ?? [])
                if (part.go.Alive() && part.go.GetComponent<UIOnOffLayer>() is { } layer)
                    layer.Do(part.IsActive);
        onTagChanged.Raise();
    }

    public static void RevertTag()
    {
        if (_lastTag != "")
            SetByTag(_lastTag, true);
    }

    public static SceneObject? FindObject(string tag, string objName)
        => l.SelectMany(m => m.dic.GetValueOrDefault(tag) ?? []).FirstOrDefault(p => p.go.Alive() && p.go.Name == objName)?.go;

    /// <summary>Hides most of the HUD for a scene, or shows it again. Has no effect outside of dungeons, raids and
    /// flights.</summary>
    public static void SetEventMode(bool flag)
    {
        var stage = MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE;
        if (stage is not ({ IS_RAID: true } or { IS_DUNGEON: true }) && KBattleScript.s_instance.OrNull()?.isFlying != true)
            return;
        if (flag)
            PopupManager.CloseRebirthPopups();
        SetByTag(flag ? "HIDE_ALL" : "SHOW_ALL", true);
        if (flag)
            VLFindMinimapCamera.MinimapOff();
    }

    public static string getCurrentTag() => _curTag;
    public static string getLastTag() => _lastTag;
}

[LayoutData]
public class UIOnOffSet
{
    public string tag = "";
    public UIOnOffObject[]? objList;
}

[LayoutData]
public class UIOnOffObject
{
    public bool IsActive;

    /// <summary>The part of the HUD to show or hide. It must have a `UIOnOffLayer` component.</summary>
    public SceneObject? go;
}

/// <summary>A part of the HUD. Shows or hides all `UIOnOff` objects below it.</summary>
public class UIOnOffLayer : Component
{
    [State] public UIOnOff[]? objectArr;

    protected override void OnCreated() => objectArr = [.. Object.GetComponentsBelow<UIOnOff>(includeInactive: true)];

    public void Do(bool IsActive)
    {
        if (objectArr == null)
            OnCreated();
        foreach (var o in objectArr!)
            if (o.Alive())
                o.Do(IsActive);
    }
}

/// <summary>Defines how an object is hidden. Objects that must keep running are moved off the screen or made
/// transparent instead of being deactivated.</summary>
public class UIOnOff : Component
{
    public enum ActionType { Active, Alpha_pos, Alpha, Position }

    /// <summary>Whether the object stays as it is when parts of the HUD are shown or hidden.</summary>
    public bool except;
    public Vector3 HIDE_POS = new(-10000, 0, 0);
    public ActionType actionType;

    public void Do(bool IsActive)
    {
        if (except)
            return;
        switch (actionType)
        {
            case ActionType.Active:
                Object.SetActive(IsActive);
                break;
            case ActionType.Alpha_pos when GetComponent<Widget>() is { } widget:
                widget.alpha = IsActive ? 1 : 0;
                break;
            case ActionType.Alpha_pos or ActionType.Alpha when GetComponent<Panel>() is { } panel:
                panel.alpha = IsActive ? 1 : 0;
                break;
            case ActionType.Position:
                Transform.LocalPosition = IsActive ? default : HIDE_POS;
                break;
        }
    }
}

/// <summary>Hides the whole HUD while this object is active.</summary>
public class UIOnOffController : Component
{
    protected override void OnEnabled()
    {
        Log.Error("## Scene Change Start");
        UIOnOffManager.SetByTag("HIDE_ALL", true);
        MainUIManager.SetNoSceneLoading(true);
    }

    protected override void OnDisabled()
    {
        MainUIManager.SetNoSceneLoading(false);
        UIOnOffManager.SetByTag("SHOW_ALL", true);
        Log.Error("## Scene Change End");
    }
}

/// <summary>Lets buttons show or hide the parts of the HUD that belong to a tag, and return to the previous
/// tag.</summary>
public class UIOnOffAction : Component
{
    public string tag_name = "";

    public void SetUIOnOff() => UIOnOffManager.SetByTag(tag_name, true);
    public void GoBack() => UIOnOffManager.RevertTag();
}

/// <summary>Resets a part of the HUD to its initial state after each loading screen. Buttons can also use it to open
/// and close that part.</summary>
[UnusedHere]
public class MainUIInitializer : Component
{
    public enum ActionType { Active, Position, Scale }

    public ActionType actionType;
    public bool IsActiveOnStart = true;
    [State] public bool flag = true;
    [State] public Vector3 startPosition, startScale;

    Action? start;

    protected override void OnStarted()
    {
        startPosition = Transform.LocalPosition;
        startScale = Transform.LocalScale;
        start = () => action(IsActiveOnStart);
        LoadingController.s_instance.OrNull()?.AddNoResetEvent(start);
    }

    protected override void OnDestroyed()
    {
        if (start != null)
            LoadingController.s_instance.OrNull()?.RemoveNoResetEvent(start);
    }

    void action(bool b)
    {
        flag = b;
        if (actionType == ActionType.Scale)
            Transform.LocalScale = flag ? startScale : default;
        else if (actionType == ActionType.Position)
            Transform.LocalPosition = flag ? startPosition : new(-10000, 0, 0);
        else
            Object.SetActive(flag);
    }

    public void toggle() => action(!flag);
}
