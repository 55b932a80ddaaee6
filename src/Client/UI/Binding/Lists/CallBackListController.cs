using System.Collections;
using System.Numerics;

namespace Larkfield;

/// <summary>Shows a list that must first be loaded from the server. `preMethod` and `dataMethod` are the names of the
/// data manager's methods that load the list and return it.</summary>
public class CallBackListController : Component, IGridDrawer
{
    public string dataManager = "", preMethod = "", dataMethod = "", data_type = "";
    public DataMapper? prevDataMapper;
    public string parameter = "";

    /// <summary>The last selected tab. Subclasses can pass it as an argument when they request the list.</summary>
    public string tabTag = "";

    /// <summary>Whether to load and draw the list each time it is shown.</summary>
    public bool drawDirect;

    /// <summary>Whether the loading popup covers the screen until the list has arrived.</summary>
    public bool showLoading;

    /// <summary>Whether to scroll back to the start when the list is next shown. A list without a `prevDataMapper` is
    /// then also loaded again.</summary>
    public bool redraw;
    public bool resetPanelOnly;

    /// <summary>The panel's position when the list is scrolled to its start.</summary>
    public Vector3 panelPosition;
    public Vector2 clipOffset;
    public Panel? panel;
    public GridMapper? gridMapper;
    bool isLoadingHeld, keepsPlace;
    Routine? watch;

    public string DataManagerName { get => dataManager; set => dataManager = value; }
    public string GetPreLoadMethod { get => preMethod; set => preMethod = value; }
    public string GetListMethod { get => dataMethod; set => dataMethod = value; }
    public void setDataType(string type) => data_type = type;
    public string getDataType() => data_type;

    protected override void OnEnabled()
    {
        if (redraw)
            if (prevDataMapper.Alive())
                resetPanel();
            else
                doRedraw();
        var isDue = drawDirect;
        if (prevDataMapper.Alive())
        {
            prevDataMapper.addEvent(drawList);
            isDue |= prevDataMapper.getDataChanged();
        }
        if (isDue)
            drawList();
    }

    /// <summary>Removes the loading popup when the list is hidden, because the reply may never arrive.</summary>
    protected override void OnDisabled()
    {
        if (prevDataMapper.Alive())
            prevDataMapper.removeEvent(drawList);
        HeldLoading.Release(ref isLoadingHeld);
    }

    public void doRedraw()
    {
        resetPanel();
        if (!resetPanelOnly)
            drawList();
    }

    public void resetDrawList() => drawList();

    public void resetPanel()
    {
        redraw = false;
        if (!panel.Alive())
            panel = GetComponentAbove<Panel>();
        if (!panel.Alive())
            return;
        panel.Transform.LocalPosition = panelPosition;
        panel.clipOffset = clipOffset;
    }

    /// <summary>Requests the elements of this list from the server. When they have arrived, `cbDraw` shows
    /// them.</summary>
    public virtual void drawList() => Load(keepsPlace: false);

    /// <summary>Loads the list again after its elements have changed, and leaves in place what the player sees.</summary>
    public void Refresh() => Load(keepsPlace: true);

    void Load(bool keepsPlace)
    {
        this.keepsPlace = keepsPlace;
        var isAsked = false;
        if (showLoading && IsActiveAndEnabled)   // no loading popup for a hidden list
            HeldLoading.Take(ref isLoadingHeld);
        try
        {
            if (!keepsPlace && Object.Parent.Alive() && Object.Parent.GetComponent<ScrollView>() is { } view)
                view.ResetPosition();
            isAsked = Ask();
            if (isLoadingHeld)
            {
                watch?.Stop();
                watch = StartRoutine(EndWaitForRefused());
            }
        }
        finally
        {
            if (!isAsked)
                HeldLoading.Release(ref isLoadingHeld);
        }
    }

    // Removes the loading popup when no server call is pending any more. Nothing else would do that after a failed
    // call.
    IEnumerator EndWaitForRefused()
    {
        const float TimeToDraw = 0.5f;
        do
            yield return new WaitRealSeconds(TimeToDraw);
        while (Session.vsession is { OpenCalls: > 0 });
        HeldLoading.Release(ref isLoadingHeld);
    }

    bool Ask()
    {
        if (ManagerMethod.Find(dataManager, preMethod) is not { } method)
        {
            Log.Warning("pre method is null");
            return false;
        }
        var arguments = CollectArguments();
        arguments.Add((Action)cbDraw);
        method.Call(arguments);
        return true;
    }

    public virtual List<object?> getListParam() => [];

    List<object?> CollectArguments()
    {
        var arguments = getListParam();
        if (parameter.Length > 0)
            arguments.Add(parameter);
        return arguments;
    }

    /// <summary>Draws the list. The data manager calls this when the list has been loaded.</summary>
    public void cbDraw()
    {
        try
        {
            if (!this.Alive())
                return;
            if (ManagerMethod.Find(dataManager, dataMethod) is { } method)
                drawToGrid(method.ElementType(data_type), method.Call(CollectArguments()));
            else
                Log.Warning("load method is null");
        }
        finally
        {
            HeldLoading.Release(ref isLoadingHeld);
        }
    }

    public void drawToGrid(Type? dataType, object? result)
    {
        if (!gridMapper.Alive())
            gridMapper = Object.GetComponent<GridMapper>();
        if (dataType == null || result == null || !gridMapper.Alive())
            Log.Warning($"ListController - dataType: {dataType} / result :{result}");
        else if (keepsPlace)
            gridMapper.KeepInPlace(() => gridMapper.setData(result as IEnumerable, false));
        else
            gridMapper.setData(result as IEnumerable, false);
    }

    /// <summary>Draws the list again from the loaded data, without a new request.</summary>
    public virtual void redrawList()
    {
        Log.Info("CallBackListController redrawList");
        cbDraw();
    }

    public virtual void tabClicked(string tabKey)
    {
        if (tabKey == tabTag)
            return;
        tabTag = tabKey;
        doRedraw();
    }
}
