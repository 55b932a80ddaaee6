namespace Larkfield;

/// <summary>A list entry for one mode on a page of the mode selector.</summary>
public class ModeListSlotController : SecondsComponent
{
    /// <summary>The frame that is visible while this slot is selected.</summary>
    public SceneObject? SELECT_FRAME;
    public Label? matching_lb;
    [State] public DataMapper? dm;
    bool matched;

    public rk.Mode? Mode => Object.GetComponent<DataMapper>().OrNull()?.getData<rk.Mode>();

    protected override void OnEnabled()
    {
        dm = Object.GetComponent<DataMapper>();
        if (dm.Alive() && ModeSlotController.getSelectMode() is { } chosen)
            SetSelectFrame(Mode?.MODE_IDX == chosen.MODE_IDX);
    }

    /// <summary>Selects a mode when the list appears, unless one of the list is already selected.</summary>
    protected override void OnStarted()
    {
        if (Mode is not { } own)
            return;
        matched = own.IS_MATCHING;
        if (ModeSlotController.getSelectMode() is { } chosen ? chosen.KEY != own.KEY : own.DP_ORDER == 1)
            onSelectedMode();
    }

    protected override void OnSecond() => setWaitingLabel();

    public void setWaitingLabel()
    {
        if (Mode is not { MODE_TYPE.Length: > 0 } own)
            return;
        if (own.IS_MATCHING != matched)
        {
            matched = own.IS_MATCHING;
            if (!matched && matching_lb.Alive())
                matching_lb.text = "";
            dm.OrNull()?.reloadData();
        }
        else if (matched && matching_lb.Alive())
            matching_lb.text = own.MATCHING_TIME_DP;
    }

    public void SetSelectFrame(bool isSelected) => SELECT_FRAME.OrNull()?.SetActive(isSelected);

    public void onSelectedMode()
    {
        if (Mode is not { } own)
            Log.Error("No DataMapper!");
        else if (!own.IS_LOCKED)
            GetComponentAbove<ModeSlotController>().OrNull()?.changeSelectedMode(own);
        else if (own.DISPLAY_COND?.LOCKED_STRING_DP is { Length: > 0 } reason)
            MainDataManager.Toast(reason);
    }
}
