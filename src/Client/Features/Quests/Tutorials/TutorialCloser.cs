namespace Larkfield;

/// <summary>The skip button of a tutorial. It asks for confirmation and logs each skip. The back key does the same,
/// because otherwise it would leave the screen that the tutorial explains, or offer to quit the game.</summary>
public class TutorialCloser : Component
{
    const int AboveTutorials = 1000001;
    const string SortingLayer = "2";

    /// <summary>The object to destroy when the tutorial is skipped. If null, the object with the tutorial's script is
    /// used.</summary>
    public SceneObject? TutorialLayer;

    /// <summary>Whether this component's own object is the tutorial. Skipping then destroys that object instead of
    /// `TutorialLayer`.</summary>
    public bool IS_INTRO_POPUP;

    /// <summary>Whether to switch the bag to the layout `TYPE_3` for this tutorial. It isn't `TYPE_5`, despite the
    /// field's name.</summary>
    public bool USING_INVEN_5;

    /// <summary>Whether this is the last tutorial of the game. Completing it then shows a closing message.</summary>
    public bool isLast;

    [State] public SceneObject? popup;

    /// <summary>True until the player completes or skips the tutorial. If the tutorial is destroyed before, that is
    /// logged as skipping it.</summary>
    [State] public bool is_force_off = true;

    DeviceBackController? back;

    protected override void OnEnabled()
    {
        back = Object.GetOrAddComponent<DeviceBackController>();
        // If the player can do other things during the tutorial, the back key first closes what he opens, such as the menu.
        back.isLastResort = GetComponentBelow<FieldCover>(includeInactive: true) is { isOn: false };
        back.d_back.back_type = back.isLastResort ? BACK_TYPE.ETC : BACK_TYPE.TUTORIAL;
        back.d_back.event_cb.Set(GoBack);
        back.RefreshSetting();
        FindLayer().OrNull()?.SetActive(true);
        if (USING_INVEN_5 && MainDataManager.itemMgr is { } items && items.INVEN_TAB_TYPE != InvenTabType.TYPE_3)
            items.INVEN_TAB_TYPE = InvenTabType.TYPE_3;
    }

    // While a popup or another screen hides the tutorial, the back key closes that.
    protected override void OnUpdate() => back.OrNull()?.Enabled = GetComponent<Panel>() is not { alpha: 0 }
        && GetComponentBelow<TutorialSpotlight>() is not { IsAway: true };

    // The last step of some tutorials is to leave the screen, which the player may also do with the back key.
    void GoBack()
    {
        if (GetComponentBelow<TutorialItemController>() is { targetObject: { Name: "Back" } } step)
            step.OnClick();
        else
            closePopup();
    }

    protected override void OnDisabled() => MainDataManager.getUnitDataManager()?.Fire("onTutorialEnd");

    SceneObject? FindLayer()
    {
        if (!TutorialLayer.Alive())
        {
            var script = IS_INTRO_POPUP ? GetComponentBelow<VLLua>(includeInactive: true) : GetComponent<VLLua>();
            TutorialLayer = script.OrNull()?.Object;
        }
        return TutorialLayer;
    }

    public void closePopup()
    {
        FindLayer();
        if (popup.Alive())
        {
            PopupManager.close(popup);
            popup = null;
            return;
        }
        popup = PopupManager.showConfirmPopup2(L.T("튜토리얼 중단"), L.T("튜토리얼을 건너뛰시겠습니까?"),
            L.T("(건너뛴 튜토리얼은 다시 하실 수 없습니다.)"), Skip, () => popup = null, "TutorialClosePopup");
        if (popup.OrNull()?.Find("Panel") is not { } panel)
            return;
        var order = panel.GetOrAddComponent<Panel>();
        (order.depth, order.sortingLayer) = (AboveTutorials, SortingLayer);
        // a collider larger than the screen blocks taps on everything behind the popup
        panel.GetOrAddComponent<BoxCollider>().size = new(2500, 2500, 0);
    }

    void Skip()
    {
        is_force_off = false;
        popup = null;
        SendLog();
        (IS_INTRO_POPUP ? Object : TutorialLayer.OrNull() ?? Object).Destroy();
    }

    /// <summary>Marks the tutorial as completed, so that it isn't logged as skipped.</summary>
    public void SetForceOff()
    {
        is_force_off = false;
        if (isLast)
            MainDataManager.questMgr?.ShowTutorialFinishEffect();
    }

    protected override void OnDestroyed()
    {
        if (is_force_off && !VLSceneManager.IsLeaving)
            SendLog();
    }

    void SendLog() => VLLogUtil.SendTutorialLog(1, 33, "T", TutorialLayer is { } layer ? layer.Name : Name);
}
