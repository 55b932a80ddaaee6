using System.Globalization;

namespace Larkfield;

/// <summary>Calls a method of a data manager and shows the result on its own object. By default this happens each time
/// the object is shown.</summary>
public abstract class ManagerSetter : Component
{
    public enum ActionPoint { AWAKE, START, ENABLE, NONE }

    /// <summary>The class name of the data manager, and the name of its method that returns the value to
    /// show.</summary>
    public string dataManager = "", dataMethod = "";

    /// <summary>The event of this component that calls `setData`. With NONE, other code must call it.</summary>
    public ActionPoint actionType = ActionPoint.ENABLE;

    public string DataManagerName { get => dataManager; set => dataManager = value; }
    public string GetInfoMethod { get => dataMethod; set => dataMethod = value; }

    protected override void OnCreated() => SetAt(ActionPoint.AWAKE);
    protected override void OnStarted() => SetAt(ActionPoint.START);
    protected override void OnEnabled() => SetAt(ActionPoint.ENABLE);

    void SetAt(ActionPoint point)
    {
        if (actionType == point)
            setData();
    }

    public List<object?> getListParam() => [];

    public void setData()
    {
        if (!Object.ActiveInHierarchy || ManagerMethod.Find(dataManager, dataMethod) is not { } method)
            return;
        var arguments = getListParam();
        if (method.Takes(arguments, dataMethod))
            Show(method, method.Call(arguments));
    }

    private protected abstract void Show(ManagerMethod method, object? result);
}

/// <summary>Calls a method of a data manager and shows the result in the object's `DataMapper`.</summary>
public class DataMapperSetter : ManagerSetter
{
    /// <summary>The name of the record class that the data manager's method returns. If empty, the manager's default
    /// class is used.</summary>
    public string data_type = "";
    public DataMapper? dataMapper;

    public void setDataType(string type) => data_type = type;
    public string getDataType() => data_type;

    private protected override void Show(ManagerMethod method, object? result)
        => drawToGrid(method.ElementType(data_type), result);

    /// <summary>Shows what the data manager's method has returned. If that is null, every widget shows its default
    /// value.</summary>
    public void drawToGrid(Type? dataType, object? result)
    {
        if (!dataMapper.Alive())
            dataMapper = Object.GetComponent<DataMapper>();
        if (dataType != null && dataMapper.Alive())
            dataMapper.setDataObject(result ?? Array.Empty<object>());
        else
            Log.Warning($"ListController - dataType: {dataType} / result :{result}");
    }

    /// <summary>Shows the data and then updates the layout, despite the name.</summary>
    public void setDataBeforeReposition()
    {
        setData();
        LayOut(Object.GetComponent<Table>());
        LayOut(GetComponentAbove<Table>());
    }

    static void LayOut(Table? table)
    {
        if (!table.Alive())
            return;
        table.Reposition();
        VLUtil.ResetPosition(table);
    }
}

/// <summary>Calls a method of a data manager and shows the result in the object's label.</summary>
public class LabelSetter : ManagerSetter
{
    const string Thousands = "{0:#,0}";

    /// <summary>The format of the label's text. "{0}" is replaced by the method's result.</summary>
    public string Format = "";

    /// <summary>The class name of the result. Some layouts set it, but it has no effect.</summary>
    public string data_type = "String";
    public string getDataType() => data_type;

    private protected override void Show(ManagerMethod method, object? result)
    {
        if (Object.GetComponent<Label>() is { } label)
            label.text = Write(result);
    }

    string Write(object? result)
    {
        var culture = CultureInfo.InvariantCulture;
        if (Format.Length == 0)
            return ValueText.Write(result);
        if (Format != Thousands)
            return string.Format(culture, Format, result);
        try
        {
            return string.Format(culture, Format, Convert.ToInt32(result, culture));
        }
        catch (Exception e) when (e is FormatException or OverflowException or InvalidCastException)
        {
            Log.Error(ValueText.Write(result));
            Log.Error(e.Message);
            return ValueText.Write(result);
        }
    }
}
