using System.Collections;

namespace Larkfield;

/// <summary>Marks what fills a grid.</summary>
public interface IGridDrawer;

/// <summary>Fills the grid on its object with what a method of a state manager returns. The arguments come from the
/// layout: those of a subclass, the filter, what is typed into `filterInput`, and `parameter`, as far as they are
/// there. By default it draws when it is first shown. A draw that is asked for while it is hidden waits until
/// then.</summary>
public class ListController : Component, IGridDrawer
{
    /// <summary>The class name of the manager, and its method.</summary>
    public string dataManager = "", dataMethod = "";

    /// <summary>The record class of the elements; empty: the manager knows it.</summary>
    public string data_type = "";
    public string parameter = "";

    /// <summary>The mapper of a record that is shown elsewhere on the screen. Subclasses take their arguments from
    /// it.</summary>
    public DataMapper? prevDataMapper;

    /// <summary>The filter's value. It is looked up in the settings under the prefix and the filter's name.</summary>
    public string FilterSettingPrefix = "", filterValue = "";
    public InputField? filterInput;

    /// <summary>The list draws each time it is shown when both are true, else only the first time.</summary>
    public bool drawDirect, refreshOnEnable = true;

    /// <summary>Whether new elements come after the old ones instead of replacing them.</summary>
    public bool drawAdd;
    public bool redraw = true;
    public GridMapper? gridMapper;
    [State] public DataManager? dm;

    /// <summary>Raised once, after the next draw.</summary>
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

    /// <summary>The first arguments for the manager's method. Subclasses give them.</summary>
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
        if (!gridMapper.Alive())
            gridMapper = Object.GetComponent<GridMapper>();
        if (dataType != null && gridMapper.Alive())
            gridMapper.setData(result == null ? Array.Empty<object>() : result as IEnumerable, drawAdd);
        else
            Log.Warning($"ListController - dataType: {dataType} / result :{result}");
    }

    /// <summary>Called when a slot was touched; `param` has what it shows. Returns true when there is nothing more to
    /// do.</summary>
    public virtual bool listItemClicked(object?[] param)
    {
        Log.Info("listcontrol clicked");
        return true;
    }
}

/// <summary>Stands on a slot and reports touches to the list around it.</summary>
public class ListItemController : Component
{
    protected override void OnEnabled()
    {
        if (Object.GetComponent<UIButtonHandler>().Alive())
            return;
        // a touch reaches OnClick by its name; the handler is for code that presses the button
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
