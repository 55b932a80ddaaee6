namespace Larkfield;

/// On the loading screen of a match: it stays until the server says that all are ready, but no longer than HOLD_ON_MAX seconds.
public class PVPFieldLoadingController : Component
{
    const string TimeOut = "pvploading";

    protected override void OnEnabled()
    {
        LoadingController.SetCloseByServer(true);
        LoadingController.AddLoadingDoneEvent(OnLoadDone);
        if (GetComponentAbove<DataMapper>().OrNull()?.getData<rk.Stage>() is { } stage)
            VLUtil.Invoke2(this, _exceptionHandling, stage.HOLD_ON_MAX, TimeOut);
    }

    protected override void OnDisabled()
    {
        LoadingController.SetCloseByServer(false);
        Object.Parent.OrNull()?.SetActive(false);
        VLUtil.CancelInvoke2(this, TimeOut);
    }

    public void OnLoadDone() => MainDataManager.getPvpDataManager()?.sendLoadingDoneMsg();

    public void _exceptionHandling()
    {
        if (!this.Alive() || !Object.ActiveInHierarchy)
            return;
        if (LoadingController.isLoadingStatus())
        {
            LoadingController.SetCloseByServer(false);
            MainDataManager.userInfoMgr?.EnterLobby(null);
        }
        else
            LoadingController.SetLoadingOnlyUI(false, true);
    }
}
