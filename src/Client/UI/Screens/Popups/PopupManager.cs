namespace Larkfield;

/// <summary>Manages the game's popups in one queue. The front popup is visible, over a dimmed screen.
///
/// - A popup opened with `isFirst` is placed on top of the front one. Both stay visible, but only the upper one can be
///   clicked.
/// - Any other popup waits until those before it are closed.
/// - A popup that lets clicks through holds back nothing, because the player may open others behind it. It lies behind
///   all visible popups that cover something, so Escape and `close` first close the window that the player is using.
/// - A popup object has the name of its template. Closing destroys it before the call returns.
///
/// The component is attached to the popup root; everything else is static. Use it only on the main thread.</summary>
public partial class PopupManager : Component
{
    // The template of the shade that darkens the popups behind the front one.
    const string Shade = "PopupShade";

    /// <summary>Called once, when the next popup closes. The handlers are then removed.</summary>
    public static event EventManager.VoidDelegate? onPopupClose;

    /// <summary>The popup root: the parent of all popups.</summary>
    public static SceneObject? mineObject;

    public static readonly List<SceneObject> list = [], dontAddList = [];
    public static readonly List<SceneObject> listRebirth = [];

    /// <summary>The most recently shown popup of each template, by the template's name.</summary>
    public static readonly Dictionary<string, SceneObject> popup_dic = [];

    /// <summary>The index of the last visible popup in `list`. Popups after it are waiting.</summary>
    public static int max_idx;

    static bool was_rebirth_popup_on;

    // The open popup in which the player selects many items at once, for example to sell them. Null if there is none.
    static SceneObject? auto_popup;

    protected override void OnStarted()
    {
        mineObject = Object;
        foreach (var layer in (SceneObject?[])[HiddenLayer, BGLayer, LoadingLayer])
            layer.OrNull()?.SetActive(false);
        foreach (var layer in (SceneObject?[])[ShowLayer, SceneLayer, TutorialLayer, NoticeLayer])
            layer.OrNull()?.SetActive(true);
    }

    /// <summary>Forgets all popups. Called when the game returns to the title, because the next start creates a new
    /// popup root. `isAll` has no effect.</summary>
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

    /// <summary>Opens a popup by the name of its template. Reuses an open popup with this name, unless `duplication` is
    /// true.</summary>
    public static SceneObject? showPopup(string name, bool isFirst = false, bool duplication = false)
    {
        if (VLSceneManager.IsLeaving || !setBGLayer(true))
            return null;
        if (ShowLayer.Alive() && !ShowLayer.ActiveInHierarchy)
            CloseSidePopups(name);
        if (!duplication && FindShown(name) is { } shown)
        {
            // Hiding the popup ends its countdown. The countdown's callback may destroy the popup, so check below that
            // it still exists.
            shown.SetActive(false);
            setBGLayer(true);
            if (shown.Alive())
                return _showPopup(shown, name, isFirst);
        }
        var popup = VLAssetManager.Instantiate(VLAssetManager.POPUP, name, false);
        if (popup.Alive())
            return _showPopup(popup, name, isFirst);
        Log.Error("NO POPUP : " + name);
        // This popup doesn't exist, so restore the background of the popups that are still open.
        ShowFront();
        return null;
    }

    /// <summary>Shows a scene of a quest, such as a dialogue. With `isFirst`, it appears in front of the popups that
    /// are already open.</summary>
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

    // Closes the popups at the left edge when a dialogue begins. Otherwise, they would appear again when it ends.
    static void CloseSidePopups(string except)
    {
        if (!LeftCenter.Alive())
            return;
        foreach (var popup in LeftCenter.Children.ToArray())
            if (popup.ActiveSelf && popup.Name != except
                && popup.GetComponent<PopupAnchorController>() is { anchor: PopupAnchorController.ANCHOR_TYPE.LEFT_CENTER })
                close(popup);
    }

    /// <summary>Shows an existing object as a popup, after those that are already waiting. With `isFirst`, shows it at
    /// once.</summary>
    public static SceneObject _showPopup(SceneObject popup, string name, bool isFirst = false)
    {
        popup.Name = name;
        // With its own panel, the popup is drawn and receives clicks separately from the others.
        popup.GetOrAddComponent<Panel>();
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
            // The background behind the popups was set up for this popup. Set it up again for the front popup in
            // `list`.
            ShowFront();
        }
        else
        {
            Enqueue(popup, isFirst || !list.Exists(IsCovering)
                || list.Count == 1 && SceneLayer.Alive() && list[0].Parent == SceneLayer);
        }
        popup_dic[name] = popup;
        _AddBGCollider(popup);
        return popup;
    }

    static void Enqueue(SceneObject popup, bool toFront)
    {
        if (list.Count == 0)
            // The queue is empty, so show only its first popup, which is the one added below.
            max_idx = 0;
        if (toFront && list.Count > 0)
        {
            max_idx++;
            list.Insert(IsCovering(popup) ? 0 : FirstNotCovering(), popup);
        }
        else
        {
            list.Add(popup);
        }
        rearrange();
    }

    // Returns the index of the first popup that lets clicks through or isn't shown yet. Those before it cover the field.
    static int FirstNotCovering()
    {
        var index = list.FindIndex(p => !p.ActiveSelf || !IsCovering(p));
        return index < 0 ? list.Count : index;
    }

    static bool IsDialogue(SceneObject popup) => popup.GetComponent<IQuestDialogue>().Alive();

    /// <summary>Whether a quest's talk is open.</summary>
    internal static bool IsDialogueOpen => list.Exists(popup => popup.Alive() && IsDialogue(popup));

    /// <summary>Shows the popups of `list` up to the index `max_idx`, and hides the others. The first one is in front
    /// and darkens those behind it.</summary>
    public static void rearrange()
    {
        DropDead();
        var entries = list.ToArray();   // Iterates over a copy, because showing a popup may change the queue.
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

    // Removes destroyed popups from the queue. Otherwise, they would block the popups behind them.
    static void DropDead()
    {
        for (var i = list.Count - 1; i >= 0; i--)
            if (!list[i].Alive())
            {
                Log.Error($"list[i] is null {i}");
                list.RemoveAt(i);
            }
    }

    /// <summary>Moves a popup to another position in the queue.</summary>
    public static void ChangeIndexOfList(SceneObject popup, int index = 0)
    {
        if (list.Remove(popup))
            list.Insert(Math.Clamp(index, 0, list.Count), popup);
    }

    /// <summary>Closes the front popup. `isAll` closes all popups and all toasts that can't wait on.</summary>
    public static void close(bool isAll = false)
    {
        closePopup(isAll);
        TellClosed();
    }

    static void closePopup(bool isAll)
    {
        DropDead();
        max_idx = Math.Max(0, max_idx - (isAll ? list.Count : 1));
        // Iterates over a copy, because closing a popup may open another.
        foreach (var popup in list.Take(isAll ? list.Count : 1).ToArray())
            Remove(popup);
        ShowFront();
        if (isAll)
            CloseToast();
    }

    /// <summary>Closes a popup, whatever its position in the queue.</summary>
    public static void close(SceneObject? popup)
    {
        DropDead();
        if (popup.Alive())
            Remove(popup);
        ShowFront();
        TellClosed();
    }

    /// <summary>Returns an action that closes the popup that is in front now. Use it for the reply to a request,
    /// because another popup may be in front by then.</summary>
    public static Action CloserOfFront()
        => CloserOf(list.Find(popup => popup.Alive() && popup != PopupConfirmHandler.Answered) is { } front ? [front] : []);

    /// <summary>Returns an action that closes all popups that are open now, but none that open later.</summary>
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

    /// <summary>Closes the popup with this name. If there are several, closes the front one.</summary>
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
        if (!IsCovering(front) && list.Find(IsCovering) is { } waiting)
        {
            // It has waited for a popup that has just closed, but needn't wait for those that let clicks through.
            list.Remove(waiting);
            max_idx = Math.Max(0, list.FindLastIndex(p => p.ActiveSelf));   // `close(popup)` leaves it as it is
            Enqueue(waiting, toFront: true);
            return;
        }
        ApplyFront(front);
        front.SetActive(true);
    }

    // Darkens everything behind the front popup, including the other popups.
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

    /// <summary>Returns the front popup of the queue, or null. Hides the background if no popup is open.</summary>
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

    /// <summary>Whether the map or a popup covers the field. Popups that let clicks through don't count.</summary>
    public static bool IsFieldCovered => IsMapOpen || list.Exists(IsCovering);

    // Whether the popup keeps clicks from what lies behind it.
    static bool IsCovering(SceneObject popup)
        => popup.Alive() && popup.GetComponent<PopupConfig>() is not { isColliderOn: false };

    /// <summary>The popup that the back key closes, or null. A popup that lets clicks through and can't be closed by this key
    /// doesn't keep it from others, either.</summary>
    internal static SceneObject? ForBackKey
        => list.Find(p => IsCovering(p) || p.Alive() && p.GetComponent<PopupConfig>() is not { IgnoreDeviceBack: true });

    /// <summary>The question about a party that lies above a quest's scene or tutorial and can be clicked there, or null. The
    /// keys that usually go on with the scene or skip it then answer this question.</summary>
    internal static SceneObject? AboveScene
        => MainDataManager.partyMgr?.Question is { } question
            && (NewQuestSceneManager.IsSceneShown || MainDataManager.userInfoMgr is { IS_TUTORIAL_PLAYING: true })
            && question.GetComponentsBelow<Button>().Exists(button => Pointers.IsInReach(button.Object)) ? question : null;

    static bool IsMapOpen => UIOnOffManager.getCurrentTag() == WorldmapController.Tag;

    /// <summary>Whether the front popup or the open map keeps the player from clicking on this object.</summary>
    internal static bool IsCovered(SceneObject thing)
    {
        if (list.Find(p => p.Alive()) is not { } front || front.GetComponent<PopupConfig>() is { isColliderOn: false }
            // A cut scene hides popups by a scale of 0. A hidden popup doesn't block clicks.
            || front.Transform.LocalScale == default)
            return IsMapOpen && !thing.GetComponentAbove<WorldmapController>().Alive()
                // The map doesn't cover popups on top of it, such as the notes on its margin.
                && !thing.GetComponentAbove<PopupConfig>().Alive();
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

    /// <summary>Remembers whether the popup that offers to revive the hero is open. Called before a cut scene closes
    /// all popups, so that `CheckRebirthPopup` can show the offer again.</summary>
    public static void CheckRebirthOpen() => was_rebirth_popup_on |= listRebirth.Exists(p => p.Alive());

    /// <summary>Reopens the offer to revive the hero, if a dialogue has hidden it. Called when the dialogue
    /// ends.</summary>
    public static void CheckRebirthPopup()
    {
        if (!was_rebirth_popup_on)
            return;
        was_rebirth_popup_on = false;
        MainDataManager.getUnitDataManager()?.ShowRebirthConfirm();
    }
}

/// <summary>Marks the component that controls a quest dialogue. When its popup opens, `PopupManager` hides all ordinary
/// popups.</summary>
public interface IQuestDialogue;
