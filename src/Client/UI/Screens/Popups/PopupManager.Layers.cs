using System.Numerics;

namespace Larkfield;

// The parent objects of popups: the layers below the popup root, and the anchors at corners and edges of the screen.
public partial class PopupManager
{
    // Large enough to cover the whole screen, even if it is wider than 16:9.
    static readonly Vector3 CoverSize = new(2000, 1000, 0);

    static SceneObject? _bg_layer, _hidden_layer, _show_layer, _loading_layer, _scene_layer, _tutorial_layer, _notice_layer;
    static SceneObject? _TopLeft, _TopRight, _BottomLeft, _BottomRight, _TopCenter, _BottomCenter, _LeftCenter, _RightCenter;

    public static SceneObject? BGLayer => Layer(ref _bg_layer, mineObject, "10_Background");
    public static SceneObject? HiddenLayer => Layer(ref _hidden_layer, mineObject, "00_Backup");
    public static SceneObject? ShowLayer => Layer(ref _show_layer, mineObject, "90_Show");
    public static SceneObject? LoadingLayer => Layer(ref _loading_layer, mineObject, "93_Loading/LoadingPopup");
    public static SceneObject? SceneLayer => Layer(ref _scene_layer, mineObject, "91_Scene");
    public static SceneObject? TutorialLayer => Layer(ref _tutorial_layer, mineObject, "92_Tutorial");
    public static SceneObject? NoticeLayer => Layer(ref _notice_layer, mineObject, "99_Notice");

    public static SceneObject? TopLeft => Layer(ref _TopLeft, ShowLayer, "Container_TopLeft");
    public static SceneObject? TopRight => Layer(ref _TopRight, ShowLayer, "Container_TopRight");
    public static SceneObject? BottomLeft => Layer(ref _BottomLeft, ShowLayer, "Container_BottomLeft");
    public static SceneObject? BottomRight => Layer(ref _BottomRight, ShowLayer, "Container_BottomRight");
    public static SceneObject? TopCenter => Layer(ref _TopCenter, ShowLayer, "Container_TopCenter");
    public static SceneObject? BottomCenter => Layer(ref _BottomCenter, ShowLayer, "Container_BottomCenter");
    public static SceneObject? LeftCenter => Layer(ref _LeftCenter, ShowLayer, "Container_LeftCenter");
    public static SceneObject? RightCenter => Layer(ref _RightCenter, ShowLayer, "Container_RightCenter");

    // Finds a layer by its path and caches it. Searches again if the cached one was destroyed, because each start of
    // the game creates a new popup root.
    static SceneObject? Layer(ref SceneObject? known, SceneObject? below, string path)
    {
        if (!known.Alive())
            known = below.Alive() ? below.Find(path) : null;
        return known;
    }

    /// <summary>Shows or hides the dark background behind popups.</summary>
    public static bool setBGLayer(bool show)
    {
        if (BGLayer is not { } layer)
        {
            Log.Error("BGLayer is null");
            return false;
        }
        layer.SetActive(show);
        return true;
    }

    /// <summary>Sets the background according to the popup's `PopupConfig`, and returns that component.</summary>
    public static PopupConfig? applyPopupConfig(SceneObject? popup)
    {
        if (!popup.Alive())
            return null;
        var config = popup.GetComponent<PopupConfig>();
        if (config is { dontAddToList: true })
        {
            dontAddList.Add(popup);
            config.onClose = () => dontAddList.Remove(popup);
        }
        if (BGLayer is not { } layer)
            return config;
        if (layer.GetComponentBelow<Sprite>(includeInactive: true) is { } sprite)
            sprite.Enabled = config is not { isBackOn: false };
        if (layer.GetComponent<BoxCollider>() is { } collider)
            collider.Enabled = config is not { isColliderOn: false };
        return config;
    }

    // Adds a collider that blocks clicks outside a popup.
    static void _AddBGCollider(SceneObject popup)
    {
        if (IsDialogue(popup) || popup.GetComponent<PopupConfig>() is { isBackOn: false }
            || popup.GetComponent<BoxCollider>().Alive())
            return;
        popup.AddComponent<BoxCollider>().size = CoverSize;
    }

    public static void setAnchorPosition(SceneObject popup, PopupConfig? config = null)
    {
        if (getAnchorPosition(popup, config) is { } parent)
            popup.SetParent(parent.Object);
    }

    /// <summary>Returns the parent for a popup, or null if there are no layers.</summary>
    public static Transform? getAnchorPosition(SceneObject popup, PopupConfig? config = null)
    {
        if (ShowLayer is not { } show)
        {
            Log.Error("showLayer is empty!!");
            return null;
        }
        var asked = config.OrNull() ?? popup.GetComponent<PopupConfig>();
        var layer = (asked.OrNull()?.popupLayer switch
        {
            PopupConfig.PopupLayer.NOTICE => NoticeLayer,
            PopupConfig.PopupLayer.TUTORIAL => TutorialLayer,
            PopupConfig.PopupLayer.SCENE => SceneLayer,
            _ => null,
        }).OrNull() ?? show;
        layer.SetActive(true);
        if (layer != show || popup.GetComponent<PopupAnchorController>() is not { } anchor)
            return layer.Transform;
        var container = anchor.anchor switch
        {
            PopupAnchorController.ANCHOR_TYPE.TOP_LEFT => TopLeft,
            PopupAnchorController.ANCHOR_TYPE.TOP_RIGHT => TopRight,
            PopupAnchorController.ANCHOR_TYPE.BOTTOM_LEFT => BottomLeft,
            PopupAnchorController.ANCHOR_TYPE.BOTTOM_RIGHT => BottomRight,
            PopupAnchorController.ANCHOR_TYPE.TOP_CENTER => TopCenter,
            PopupAnchorController.ANCHOR_TYPE.BOTTOM_CENTER => BottomCenter,
            PopupAnchorController.ANCHOR_TYPE.RIGHT_CENTER => RightCenter,
            PopupAnchorController.ANCHOR_TYPE.LEFT_CENTER => LeftCenter,
            PopupAnchorController.ANCHOR_TYPE.CENTER => show,
            _ => null,
        };
        return container.Alive() ? container.Transform : null;
    }

    /// <summary>Creates an object from a popup template at its anchor, and shows it at once, outside the popup queue.
    /// Used for toasts.</summary>
    public static SceneObject? InstantiatePopupAnchored(string name)
    {
        var template = VLSceneManager.IsLeaving ? null : VLAssetManager.Load<SceneObject>(VLAssetManager.POPUP, name);
        if (!template.Alive())
            return null;
        var anchor = getAnchorPosition(template);
        var made = template.InstantiateAt(anchor.Alive() ? anchor.Position : default, anchor.Alive() ? anchor.Object : null,
            active: true);
        made.GetOrAddComponent<Panel>();
        Raise(made);
        return made;
    }

    /// <summary>Opens a tutorial popup on its own layer, outside the popup queue. While it is open, notifications about
    /// matches and the guild are held back.</summary>
    public static SceneObject? showTutorialPopup(string name) => ShowOnTutorialLayer(name, holdsNews: true);

    public static SceneObject? showDirectWarp(string name) => ShowOnTutorialLayer(name, holdsNews: false);

    static SceneObject? ShowOnTutorialLayer(string name, bool holdsNews)
    {
        if (VLSceneManager.IsLeaving)
            return null;
        var popup = TutorialLayer is { } layer
            ? VLAssetManager.InstantiateToParentZeroPos<SceneObject>(VLAssetManager.POPUP, name, layer.Transform,
                false) : null;
        if (!popup.Alive())
        {
            Log.Error("NO POPUP : " + name);
            return null;
        }
        popup.Name = name;
        if (holdsNews && (popup.GetComponent<VLLua>().Alive() || popup.GetComponent<TutorialCloser>().Alive()))
            popup.AddComponent<TutorialHoldController>();
        popup.SetActive(true);
        return popup;
    }

    /// <summary>Creates a tutorial as a child of the popup root. It is still hidden.</summary>
    public static SceneObject? showTutorial(string name)
        => mineObject.Alive() && !VLSceneManager.IsLeaving
            ? VLAssetManager.InstantiateXToParent<SceneObject>(VLAssetManager.QUEST_SCENE, name, mineObject.Transform,
                false) : null;

    public static void clearTutorial()
    {
        if (TutorialLayer is { } layer)
            layer.DestroyChildren();
    }

    /// <summary>Shows or hides the loading cover, which blocks the screen while the game waits for the server.
    /// `alphaAnim` fades it in.</summary>
    public static void showLoadingPopup(bool show, bool alphaAnim = false)
    {
        if (LoadingLayer is not { } layer)
            return;
        layer.SetActive(show);
        if (!show || layer.GetComponentBelow<UIAnimationController>(includeInactive: true) is not { } animation)
            return;
        if (alphaAnim)
            animation.UITweenerON();
        else if (animation.GetComponent<Panel>() is { } panel)
            panel.alpha = 1;
    }

    public static bool IsActiveLoadingPopup() => LoadingLayer is { ActiveInHierarchy: true };

    public static SceneObject? getSlot(string name) => VLAssetManager.Instantiate(VLAssetManager.SLOT, name, true);

    public static SceneObject? getSlotWithParent(string name, Transform parent)
        => VLAssetManager.InstantiateXToParent<SceneObject>(VLAssetManager.SLOT, name, parent, true);

    public static SceneObject? getSlotWithParentLocalPos(string name, Transform parent, Vector3 localPosition)
        => VLAssetManager.InstantiateLLToParentLocalPos<SceneObject>(VLAssetManager.SLOT, name, parent, localPosition, true);
}
