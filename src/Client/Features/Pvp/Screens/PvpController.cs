namespace Larkfield;

/// <summary>A screen with the list of PvP modes and the details of the selected one.</summary>
public class PvpController : Component, IToggleChecker
{
    public DataMapper? infoDataMapper;
    public VLTab? listTab, infoTab;
    VLTabManager? tabs;

    public event EventManager.VoidDelegate? onToggleValueChanged;

    protected override void OnEnabled() => updateLayer();
    protected override void OnDisabled() => PvpDataManager.SELECTED_PVP = null;

    public void updateLayer()
    {
        var mode = PvpDataManager.SELECTED_PVP;
        if (!tabs.Alive())
            tabs = GetComponentAbove<VLTabManager>();
        if (tabs.Alive() && listTab.Alive() && infoTab.Alive())
            tabs.setTab2((mode != null ? infoTab : listTab).TabKey);
        if (infoDataMapper.Alive() && mode != null)
            infoDataMapper.setData(mode);
    }

    public void JoinPvp()
    {
        if (PvpDataManager.SELECTED_PVP is not { } mode)
            return;
        CancelPvp();   // removes the listener of an earlier request, so that it isn't called twice
        MainDataManager.getPvpDataManager()?.setVoidDelegate("onPvpAboutBegin", aboutToBegin);
        MainDataManager.getMatchDataManager()?.MatchBegin("PVP", mode.PVP_IDX, false);
    }

    public void CancelPvp() => MainDataManager.getPvpDataManager()?.removeVoidDelegate("onPvpAboutBegin", aboutToBegin);

    public void aboutToBegin()
    {
        CancelPvp();
        PopupManager.close();
    }

    public void goToList() => PvpDataManager.SELECTED_PVP = null;

    public bool getToggleValue(string type) => false;
    public void checkToggleValue() => onToggleValueChanged.Raise();
    public void onPvpStatusChanged() => onToggleValueChanged.Raise();
}
