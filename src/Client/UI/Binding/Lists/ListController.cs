using System.Collections;
using System.Diagnostics.CodeAnalysis;

namespace Larkfield;

/// <summary>Implemented by the components that fill a grid with the entries of a list.</summary>
public interface IGridDrawer;

/// <summary>Fills the grid on its object with the list that a method of a data manager returns. By default the list is
/// drawn when it is first shown. A draw requested while it is hidden waits until then.</summary>
public class ListController : Component, IGridDrawer
{
    /// <summary>Where the list comes from: the class name of a data manager, and the name of its method that returns
    /// the list.</summary>
    public string dataManager = "", dataMethod = "";

    /// <summary>The class name of the records in the list, such as "UserAchievement". If empty, it is the class that
    /// the data manager's `getDataType` returns.</summary>
    public string data_type = "";
    public string parameter = "";

    /// <summary>Contains the record on which this list depends, such as the hero whose skills it shows.</summary>
    public DataMapper? prevDataMapper;

    /// <summary>Together, they are the key under which the list's filter is stored in the settings.</summary>
    public string FilterSettingPrefix = "", filterValue = "";
    public InputField? filterInput;

    /// <summary>If both are true, the list is redrawn each time it is shown, not only the first time.</summary>
    public bool drawDirect, refreshOnEnable = true;

    /// <summary>Whether new elements are appended to the list instead of replacing it.</summary>
    public bool drawAdd;
    public bool redraw = true;
    public GridMapper? gridMapper;
    [State] public DataManager? dm;

    /// <summary>Raised once, when the list is next drawn. All listeners are then removed.</summary>
    public event EventManager.VoidDelegate? onDrawDone;

    public string DataManagerName { get => dataManager; set => dataManager = value; }
    public string GetListMethod { get => dataMethod; set => dataMethod = value; }
    public void setDataType(string type) => data_type = type;
    public string getDataType() => data_type;

    protected override void OnEnabled()
    {
        if (redraw || refreshOnEnable && drawDirect)
            drawList();
    }

    public void SetParameter(string param) => parameter = param;

    public void SetFilter(string val)
    {
        if (filterValue != val)
            SetFilterDraw(val);
    }

    public void SetFilterDraw(string val)
    {
        filterValue = val;
        drawList();
    }

    public void doRedraw() => drawList();

    /// <summary>Draws the list again after its elements have changed, and leaves in place what the player sees.</summary>
    public void Refresh()
    {
        if (FindGrid())
            gridMapper.KeepInPlace(drawList);
        else
            drawList();
    }

    public virtual void drawList() => _drawList();

    public virtual void _drawList()
    {
        redraw = !IsActiveAndEnabled;
        if (redraw)
            return;
        if (ManagerMethod.Find(dataManager, dataMethod) is not { } method)
        {
            Log.Warning("load method is null");
            return;
        }
        dm = method.Manager;
        var arguments = CollectArguments();
        if (!method.Takes(arguments, dataMethod))
        {
            arguments.ForEach(a => Log.Error(ValueText.Write(a)));
            return;
        }
        var result = method.Call(arguments);
        drawToGrid(method.ElementType(data_type), result);
        var done = onDrawDone;
        onDrawDone = null;
        done.Raise();
    }

    /// <summary>Returns arguments for the data manager's method that supplies the list. The values of the list's
    /// filters are added after them.</summary>
    public virtual List<object?> getListParam() => [];

    List<object?> CollectArguments()
    {
        var arguments = getListParam();
        if (filterValue.Length > 0)
            arguments.Add(MainDataProvider.getSettingProvider()?.getInfo(FilterSettingPrefix + filterValue) is { } setting
                ? setting.SETTING_VALUE?.Replace(" ", "").ToUpperInvariant() : filterValue);
        if (filterInput.Alive())
            arguments.Add(filterInput.value);
        if (parameter.Length > 0)
            arguments.Add(parameter);
        return arguments;
    }

    public void drawToGrid(Type? dataType, object? result)
    {
        if (dataType != null && FindGrid())
            gridMapper.setData(result == null ? Array.Empty<object>() : result as IEnumerable, drawAdd);
        else
            Log.Warning($"ListController - dataType: {dataType} / result :{result}");
    }

    [MemberNotNullWhen(true, nameof(gridMapper))]
    bool FindGrid()
    {
        if (!gridMapper.Alive())
            gridMapper = Object.GetComponent<GridMapper>();
        return gridMapper.Alive();
    }

    /// <summary>Called when the player taps a slot of the list. `param` contains the record that the slot shows.
    /// Returns false if the tap needs no further handling.</summary>
    public virtual bool listItemClicked(object?[] param)
    {
        Log.Info("listcontrol clicked");
        return true;
    }
}

/// <summary>Reports taps on its list slot to the surrounding `ListController`.</summary>
[UnusedHere]
public class ListItemController : Component
{
    protected override void OnEnabled()
    {
        if (Object.GetComponent<UIButtonHandler>().Alive())
            return;
        // Handles only clicks made by code. For a real tap, the engine itself calls `OnClick`.
        Object.AddComponent<UIButtonHandler>().handler = () =>
        {
            if (!UIButtonHandler.IsTouched)
                OnClick();
        };
    }

    public virtual void OnClick()
    {
        if (GetComponentAbove<ListController>() is not { } list || Object.GetComponent<DataMapper>() is not { } mapper)
            return;
        var isOfClass = mapper.data != null && VLReflection.getTypeByCName(mapper.class_name) is { } type
            && type.IsInstanceOfType(mapper.data);
        list.listItemClicked([isOfClass ? mapper.data : null]);
    }
}
