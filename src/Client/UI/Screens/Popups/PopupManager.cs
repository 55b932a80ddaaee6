namespace Larkfield;

/// <summary>
/// The popups of the game. They wait in one queue; its front is on show, over a dimmed screen.
///
/// - One opened with `isFirst` lies over the front, and both stay visible; only the upper one can be touched.
/// - One opened without it waits until those before it are closed.
/// - A popup is an object with the name of its template. Closing destroys it before the call returns.
///
/// The component stands on the popup root; all else is static. Main thread only.
/// </summary>
public partial class PopupManager : Component
{
    // The template that darkens other popups behind the front one.
    const string Shade = "PopupShade";

    /// <summary>Called once, after the next popup that closes.</summary>
    public static event EventManager.VoidDelegate? onPopupClose;

    /// <summary>The object below which all popups stand.</summary>
    public static SceneObject? mineObject;

    public static readonly List<SceneObject> list = [], dontAddList = [];
    public static readonly List<SceneObject> listRebirth = [];

    /// <summary>The last object that was shown for each template.</summary>
    public static readonly Dictionary<string, SceneObject> popup_dic = [];

    /// <summary>Entries 0 to this one are on show together; later ones wait.</summary>
    public static int max_idx;

    static bool was_rebirth_popup_on;

    // The bulk selection that is open.
    static SceneObject? auto_popup;

    protected override void OnStarted()
    {
        mineObject = Object;
        foreach (var layer in (SceneObject?[])[HiddenLayer, BGLayer, LoadingLayer])
            layer.OrNull()?.SetActive(false);
        foreach (var layer in (SceneObject?[])[ShowLayer, SceneLayer, TutorialLayer, NoticeLayer])
            layer.OrNull()?.SetActive(true);
    }

    /// <summary>Forgets all popups. Called at the return to the title: the next start has a popup root of its
    /// own.</summary>
    public static void Clear(bool isAll = false)
    {
        mineObject = _esPopup = auto_popup = null;
        list.Clear();
        listToast.Clear();
        dontAddList.Clear();
        listRebirth.Clear();
        popup_dic.Clear();
        ClearNotices();
        max_idx = 0;
        was_rebirth_popup_on = false;
        onPopupClose = null;
    }

    /// <summary>Opens a popup by its template's name. A live one of this name is used again, unless `duplication` asks
    /// for another.</summary>
    public static SceneObject? showPopup(string name, bool isFirst = false, bool duplication = false)
    {
        if (VLSceneManager.IsLeaving || !setBGLayer(true))
            return null;
        if (ShowLayer.Alive() && !ShowLayer.ActiveInHierarchy)
            CloseSidePopups(name);
        if (!duplication && FindShown(name) is { } shown)
        {
            shown.SetActive(false);   // hiding it ends its countdown, whose action may close it
            setBGLayer(true);
            if (shown.Alive())
                return _showPopup(shown, name, isFirst);
        }
        var popup = VLAssetManager.Instantiate(VLAssetManager.POPUP, name, false);
        if (popup.Alive())
            return _showPopup(popup, name, isFirst);
        Log.Error("NO POPUP : " + name);
        ShowFront();   // sets the backdrop up as what is open needs it
        return null;
    }

    /// <summary>Opens a popup of a quest scene.</summary>
    public static SceneObject? showQuestScene(string name, bool isFirst = false)
    {
        if (VLSceneManager.IsLeaving)
            return null;
        setBGLayer(true);
        var popup = FindShown(name).OrNull() ?? VLAssetManager.Instantiate(VLAssetManager.QUEST_SCENE, name, false);
        if (popup.Alive())
            return _showPopup(popup, name, isFirst);
        Log.Error("NO SCENE Prefab : " + name);
        ShowFront();
        LoadingController.OnBG();
        return null;
    }

    static SceneObject? FindShown(string name)
    {
        if (popup_dic.TryGetValue(name, out var shown) && shown.Alive())
            return shown;
        popup_dic.Remove(name);
        return null;
    }

    // Closes the popups at the left edge when a dialogue begins. It hides the ordinary ones, but these would be in its
    // way when it ends.
    static void CloseSidePopups(string except)
    {
        if (!LeftCenter.Alive())
            return;
        foreach (var popup in LeftCenter.Children.ToArray())
            if (popup.ActiveSelf && popup.Name != except
                && popup.GetComponent<PopupAnchorController>() is { anchor: PopupAnchorController.ANCHOR_TYPE.LEFT_CENTER })
                close(popup);
    }

    /// <summary>Places an object that exists and puts it into the queue.</summary>
    public static SceneObject _showPopup(SceneObject popup, string name, bool isFirst = false)
    {
        popup.Name = name;
        popup.GetOrAddComponent<Panel>();   // gives the popup its own place in the drawing order, and for touches
        var config = applyPopupConfig(popup);
        popup.SetActive(false);
        if (popup.GetComponent<RebirthPopupController>().Alive())
            listRebirth.Add(popup);
        popup.GetOrAddComponent<PopupTurn>().Number++;
        if (IsDialogue(popup))
        {
            ShowLayer.OrNull()?.SetActive(false);
            isFirst = true;
            if (SceneLayer.Alive())
                popup.SetParent(SceneLayer);
        }
        else
        {
            setAnchorPosition(popup, config);
            popup.GetOrAddComponent<EnterKeyAnswer>();
        }
        popup.TakeLayer(popup.Parent.OrNull()?.Layer ?? 0);
        popup.Transform.LocalPosition = default;
        popup.Transform.LocalScale = new(1);
        DropDead();
        list.Remove(popup);
        if (config is { dontAddToList: true })
        {
            Raise(popup);
            popup.SetActive(true);
            ShowFront();   // gives the backdrop back to the queue
        }
        else
        {
            Enqueue(popup, isFirst || list.Count == 1 && SceneLayer.Alive() && list[0].Parent == SceneLayer);
        }
        popup_dic[name] = popup;
        _AddBGCollider(popup);
        return popup;
    }

    static void Enqueue(SceneObject popup, bool toFront)
    {
        if (list.Count == 0)
            max_idx = 0;   // popups that were closed one by one leave it raised, and then no new one would ever wait
        if (toFront && list.Count > 0)
        {
            max_idx++;
            list.Insert(0, popup);
        }
        else
        {
            list.Add(popup);
        }
        rearrange();
    }

    static bool IsDialogue(SceneObject popup) => popup.GetComponent<IQuestDialogue>().Alive();

    /// <summary>Shows the popups that are to be on show and hides those that wait. The front is drawn above the others
    /// and darkens them.</summary>
    public static void rearrange()
    {
        DropDead();
        var entries = list.ToArray();   // what a popup does when it is shown may change the queue
        for (var i = entries.Length - 1; i >= 0; i--)
            if (entries[i].Alive())
            {
                if (i <= max_idx)
                    Raise(entries[i]);
                entries[i].SetActive(i <= max_idx);
            }
        if (list.Count > 0 && list[0].Alive() && list[0].ActiveInHierarchy)
            ApplyFront(list[0]);
    }

    // Moves a popup above all others of its layer.
    static void Raise(SceneObject popup)
    {
        for (var o = popup; o.Parent.Alive() && o.Parent != mineObject; o = o.Parent)
            if (o.SiblingIndex != o.Parent.Children.Count - 1)
                o.SiblingIndex = int.MaxValue;
    }

    // Takes popups out of the queue that destroyed themselves, or nothing behind them would ever be closed.
    static void DropDead()
    {
        for (var i = list.Count - 1; i >= 0; i--)
            if (!list[i].Alive())
            {
                Log.Error($"list[i] is null {i}");
                list.RemoveAt(i);
            }
    }

    /// <summary>Moves a popup of the queue.</summary>
    public static void ChangeIndexOfList(SceneObject popup, int index = 0)
    {
        if (list.Remove(popup))
            list.Insert(Math.Clamp(index, 0, list.Count), popup);
    }

    /// <summary>Closes the front popup, or all of them and every toast.</summary>
    public static void close(bool isAll = false)
    {
        closePopup(isAll);
        TellClosed();
    }

    static void closePopup(bool isAll)
    {
        DropDead();
        max_idx = Math.Max(0, max_idx - (isAll ? list.Count : 1));
        foreach (var popup in list.Take(isAll ? list.Count : 1).ToArray())   // one that closes may open another
            Remove(popup);
        ShowFront();
        if (isAll)
            CloseToast();
    }

    /// <summary>Closes a popup wherever it stands in the queue.</summary>
    public static void close(SceneObject? popup)
    {
        DropDead();
        if (popup.Alive())
            Remove(popup);
        ShowFront();
        TellClosed();
    }

    /// <summary>Returns an action that closes the popup that is in front now. It does nothing when that popup is gone
    /// or has been shown again for something else.
    ///
    /// Take it when a request is sent and call it when the reply comes: by then the hero may have died, and `close()`
    /// would take away the rebirth dialog. A dialog whose button is being pressed closes by itself, so the one behind
    /// it is meant.</summary>
    public static Action CloserOfFront()
        => CloserOf(list.Find(popup => popup.Alive() && popup != PopupConfirmHandler.Answered) is { } front ? [front] : []);

    /// <summary>Returns an action that closes all popups that are open now, as `CloserOfFront` does for one.</summary>
    public static Action CloserOfAll() => CloserOf(list.ToArray());

    static Action CloserOf(SceneObject[] own)
    {
        var turns = Array.ConvertAll(own, PopupTurn.Of);
        return () =>
        {
            for (var i = 0; i < own.Length; i++)
                if (list.Contains(own[i]) && PopupTurn.Of(own[i]) == turns[i])
                {
                    if (LastPopup() == own[i])
                        close();
                    else
                        close(own[i]);
                }
        };
    }

    /// <summary>Closes the first popup of this name.</summary>
    public static void close(string name)
    {
        if (GetPopupFromExistList(name) is { } popup)
            close(popup);
    }

    [ResetAt(Moment.Title)]
    static void ClearAll() => Clear(true);

    static void Remove(SceneObject popup)
    {
        if (!list.Remove(popup))
            return;
        listRebirth.RemoveAll(p => !p.Alive() || p == popup);
        if (popup_dic.TryGetValue(popup.Name, out var known) && ReferenceEquals(known, popup))
            popup_dic.Remove(popup.Name);
        popup.Destroy();
    }

    static void ShowFront()
    {
        if (LastPopup() is not { } front)
            return;
        ApplyFront(front);
        front.SetActive(true);
    }

    // Sets the backdrop up as the front wants it. The backdrop lies below all popups, so the front brings a shade for
    // those behind it.
    static void ApplyFront(SceneObject front)
    {
        var isDimming = applyPopupConfig(front) is not { isBackOn: false }
            && list.Exists(p => p != front && p.Alive() && p.ActiveInHierarchy);
        foreach (var popup in list)
            if (popup.Alive())
                SetShade(popup, isDimming && popup == front);
    }

    static void SetShade(SceneObject popup, bool on)
    {
        if (popup.Find(Shade) is { } shade)
            shade.SetActive(on);
        else if (on && VLAssetManager.Load<SceneObject>(VLAssetManager.POPUP, Shade) is { } template)
            template.Instantiate(popup, prepare: made => made.Name = Shade);
    }

    static void TellClosed()
    {
        var listeners = onPopupClose;
        onPopupClose = null;
        listeners.Raise();
    }

    /// <summary>The front of the queue.</summary>
    public static SceneObject? LastPopup()
    {
        DropDead();
        if (list.Count > 0)
            return list[0];
        if (BGLayer.Alive())
            setBGLayer(false);
        return null;
    }

    public static bool isPopupOn(bool what = false) => list.Exists(p => p.Alive());

    /// <summary>Whether the map or a popup lies over the field. A popup that lets touches through leaves the field to
    /// the player.</summary>
    public static bool IsFieldCovered => UIOnOffManager.getCurrentTag() == WorldmapController.Tag
        || list.Exists(p => p.Alive() && p.GetComponent<PopupConfig>() is not { isColliderOn: false });

    /// <summary>Whether the front popup keeps touches from this object, which is no part of it.</summary>
    internal static bool IsCovered(SceneObject thing)
    {
        if (list.Find(p => p.Alive()) is not { } front || front.GetComponent<PopupConfig>() is { isColliderOn: false }
            || front.Transform.LocalScale == default)   // the popup has been moved aside for a scene
            return false;
        for (var at = thing; at.Alive(); at = at.Parent)
            if (ReferenceEquals(at, front))
                return false;
        return true;
    }

    public static bool isFullSizePopupOn()
        => isPopupOn() || dontAddList.Exists(p => p.Alive()) || listToast.Exists(t => t.Alive() && t.Name == DefaultToast);

    public static SceneObject? GetPopupFromExistList(string name) => list.Find(p => p.Alive() && p.Name == name);
    public static bool hasPopup(string name) => GetPopupFromExistList(name).Alive();

    public static void setAutoPopup(SceneObject? popup) => auto_popup = popup;
    public static SceneObject? getAutoPopup() => auto_popup;
    public static bool CheckAutoOpen() => auto_popup.Alive();

    public static void CloseRebirthPopups()
    {
        foreach (var popup in listRebirth.Distinct().ToArray())
            close(popup);
    }

    /// <summary>Called when a dialogue begins: remembers whether a rebirth was on offer.</summary>
    public static void CheckRebirthOpen() => was_rebirth_popup_on |= listRebirth.Exists(p => p.Alive());

    /// <summary>Called at the end of a dialogue: offers the rebirth again if it was on offer before.</summary>
    public static void CheckRebirthPopup()
    {
        if (!was_rebirth_popup_on)
            return;
        was_rebirth_popup_on = false;
        MainDataManager.getUnitDataManager()?.ShowRebirthConfirm();
    }
}

/// <summary>Marks the component of a dialogue scene. Its popup hides the ordinary ones and lies on the scene
/// layer.</summary>
public interface IQuestDialogue;
