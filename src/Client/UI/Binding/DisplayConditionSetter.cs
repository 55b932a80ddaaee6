namespace Larkfield;

/// <summary>Locks a button while its feature isn't available to the player. A cover over the button shows the reason
/// when it is tapped. The unlock condition is bound to the object's `DataMapper`.</summary>
public class DisplayConditionSetter : Component
{
    public string SYSTEM_TYPE = "";
    public int SYSTEM_KEY;

    /// <summary>The cover over the button. Visible while the button's feature is locked.</summary>
    public SceneObject? LockedButton;
    DataMapper? dm;
    UIButtonHandler? handler;

    protected override void OnCreated()
    {
        dm = Object.GetComponent<DataMapper>();
        if (MainDataManager.getUnitDataManager() is { } heroes)
            heroes.onLeaderChanged += CheckAfterLoads;
    }

    protected override void OnDestroyed()
    {
        if (MainDataManager.getUnitDataManager() is { } heroes)
            heroes.onLeaderChanged -= CheckAfterLoads;
        if (LoadingController.s_instance.Alive())
            LoadingController.s_instance.RemoveNoResetEvent(doCheck);
    }

    // The new main hero may not have unlocked this feature. So check again each time a loading screen ends.
    void CheckAfterLoads()
    {
        if (!LoadingController.s_instance.Alive())
            return;
        LoadingController.s_instance.RemoveNoResetEvent(doCheck);
        LoadingController.s_instance.AddNoResetEvent(doCheck);
    }

    protected override void OnEnabled() => doCheck();

    public void doCheck()
    {
        if (!dm.Alive() || !dm.class_name.Equals(nameof(rk.DisplayCondition), StringComparison.OrdinalIgnoreCase))
            return;
        var dc = MainDataProvider.getDisplayConditionProvider()?.getInfoTrue(SYSTEM_TYPE, SYSTEM_KEY);
        if (dc != null)
            dm.setData(dc);
        if (!LockedButton.Alive())
            return;
        LockedButton.SetActive(dc is { IS_OPEN: false });
        if (dc == null)
            return;
        if (!handler.Alive())
            handler = LockedButton.GetOrAddComponent<UIButtonHandler>();
        handler.handler = () =>
        {
            if (dc.LOCKED_STRING_DP is { Length: > 0 } text)
                PopupManager.ToastAlert(text, "ToastAlertPopup", 2, false, false);
        };
    }
}
