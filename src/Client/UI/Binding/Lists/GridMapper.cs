using System.Collections;

namespace Larkfield;

/// <summary>A slot that shows whether it is the chosen one of its list.</summary>
public interface ISelectableSlot
{
    void OnSelected(bool flag);

    /// <summary>Called when the list is hidden while this slot is selected.</summary>
    void SetEnd();
}

/// <summary>Draws a list: a copy of the template `child_key` for each element, bound to it, on the cells of the UIGrid
/// beside this. Slots are made in the list's order and then sorted by their names, unless `useManualPosition` says to
/// leave them.</summary>
public partial class GridMapper : Component
{
    /// <summary>The template of the slots. Its top object needs a DataMapper.</summary>
    public string child_key = "";

    /// <summary>Whether the slots keep the order of the list, instead of being sorted by their names.</summary>
    public bool useManualPosition;

    /// <summary>The names of slots, by which they are sorted: "{}" stands for the element's own name, see
    /// `property_name`.</summary>
    public string name_exp = "";

    /// <summary>Whether the loading popup covers the screen while this draws.</summary>
    public bool showLoading;

    /// <summary>Whether the grid is laid out before the view goes back to its start, and not after.</summary>
    public bool repositionFirst = true;

    /// <summary>The field of the elements that names them; when there is none, the property.</summary>
    public string property_name = "", property_name2 = "";
    [State] public UIGrid? grid;
    [State] public List<DataMapper>? drawed_list;
    [State] public List<object?>? data_list;
    [State] public bool show_loading;
    ISelectableSlot? selectedSlot;

    /// <summary>The slot that is selected. Only one is at a time.</summary>
    public ISelectableSlot? SelectedSlot
    {
        get => selectedSlot;
        set
        {
            if (selectedSlot.Alive())
                selectedSlot.OnSelected(false);
            selectedSlot = value;
            if (value.Alive())
                value.OnSelected(true);
        }
    }

    protected override void OnCreated() => InitGrid();

    public void InitGrid()
    {
        if (!grid.Alive())
            grid = Object.GetComponent<UIGrid>();
    }

    protected override void OnDisabled()
    {
        if (!selectedSlot.Alive())
            return;
        selectedSlot.SetEnd();
        SelectedSlot = null;
    }

    protected override void OnDestroyed()
    {
        HeldLoading.Release(ref show_loading);
        if (!grid.Alive())
            return;
        grid.SetCustomSortedList<DataMapper>(null);
        VLUtil.DestroyAllChildren(grid);
    }

    /// <summary>Draws the list in place of the last one, or after it. Null leaves everything as it is.</summary>
    public virtual void setData(IEnumerable? list, bool add)
    {
        if (showLoading)
            HeldLoading.Take(ref show_loading);
        try
        {
            InitGrid();
            if (!grid.Alive())
                Log.Error("No Grid");
            else if (list != null)
                Draw([.. list.Cast<object?>()], add);
        }
        finally
        {
            HeldLoading.Release(ref show_loading);
        }
    }

    void Draw(List<object?> elements, bool add)
    {
        data_list = elements;
        if (!add || drawed_list == null)
        {
            Object.DestroyChildren();
            drawed_list = [];
        }
        foreach (var element in elements)
        {
            AddSlot(element);
            if (!ReferenceEquals(data_list, elements))
                return;   // a slot had another list drawn meanwhile
        }
        SortSlots();
        RepositionAndResetPosition(false);
    }

    void AddSlot(object? element)
    {
        // inactive until it has its data, so that its components find that when they start
        var slot = PrefabMananger.SlotInstantiateToParent(child_key, grid!.Transform, false);
        if (!slot.Alive() || slot.GetComponent<DataMapper>() is not { } mapper)
            throw new InvalidOperationException(
                $"{Object.Path} needs the slot template \"{child_key}\" with a DataMapper on its top object");
        drawed_list!.Add(mapper);
        mapper.setData(element);
        if (name_exp.Length > 0)
            NameSlot(mapper, element);
        slot.SetActive(true);
    }

    void NameSlot(DataMapper slot, object? element)
        => slot.Object.Name = slot.sortKey = name_exp.Replace("{}", GetNamingValue(element));

    private protected string GetNamingValue(object? element)
    {
        if (element == null)
            return "";
        var member = PropertyMapper.GetReflectGet(element.GetType(), property_name) is { IsField: true } field ? field
            : PropertyMapper.GetReflectGet(element.GetType(), property_name2) is { IsField: false } property ? property : null;
        return member == null ? "" : ValueText.Write(member.Get(element));
    }

    void SortSlots()
    {
        if (!useManualPosition)
            drawed_list = [.. drawed_list!.OrderBy(slot => slot.sortKey, StringComparer.CurrentCulture)];
        grid!.SetCustomSortedList(drawed_list);
    }

    /// <summary>Lays the grid out and shows its start.</summary>
    public virtual void RepositionAndResetPosition(bool new_child)
    {
        if (!grid.Alive())
            return;
        if (repositionFirst)
            grid.Reposition(new_child);
        VLUtil.ResetMomentumAmount(grid);
        VLUtil.ResetPosition(grid);
        if (!repositionFirst)
            grid.Reposition(new_child);
        focusCallback();
    }

    public void focusCallback()
    {
        if (Object.GetComponent<GridCallBack>() is { } callback)
            VLUtil.Invoke2(callback, callback.Focus, 0.5f, "");
    }

    /// <summary>Shows what has changed in the elements.</summary>
    public virtual void reloadDrawedData()
    {
        var slots = getDrawedDataMapperList();
        for (var i = 0; i < slots.Count; i++)
            slots[i].reloadData();
    }

    public virtual void ReloadDrawedDataNow() => reloadDrawedData();

    /// <summary>Shows what has changed in the elements, and names, sorts and places the slots anew.</summary>
    public void reloadDrawedDataAndOrder()
    {
        if (drawed_list == null)
            return;
        foreach (var slot in drawed_list.ToArray())
        {
            slot.reloadData();
            if (!useManualPosition)
                NameSlot(slot, slot.data);
        }
        if (!useManualPosition)
            SortSlots();
        RepositionAndResetPosition(false);
    }

    /// <summary>Closes the gaps that hidden slots leave.</summary>
    public void redrawActiveData()
    {
        if (!grid.Alive())
            return;
        grid.SetCustomSortedList(getDrawedDataMapperList().FindAll(slot => slot.Alive() && slot.Object.ActiveSelf));
        RepositionAndResetPosition(false);
    }

    public List<DataMapper> getDrawedDataMapperList() => drawed_list ?? [];

    /// <summary>Chooses the field that names the elements. A list uses a field or a property: "NONE" stands for the
    /// other one.</summary>
    public virtual void setPropertyName(string name) => Choose(name, ref property_name, ref property_name2);
    public virtual void setPropertyName2(string name) => Choose(name, ref property_name2, ref property_name);
    public virtual string getPropertyName() => property_name;
    public virtual string getPropertyName2() => property_name2;

    static void Choose(string name, ref string chosen, ref string other)
    {
        if (name is not ("" or "NONE"))
            other = "NONE";
        chosen = name;
    }

    public string nameKey
    {
        get => (property_name != "NONE" ? property_name : property_name2) is { Length: > 0 } name ? name : "NONE";
        set => SetUnlessNone(value, ref property_name, ref property_name2);
    }

    private protected static void SetUnlessNone(string value, ref string field, ref string property)
    {
        if (field != "NONE")
            field = value;
        else if (property != "NONE")
            property = value;
    }
}

/// <summary>A second list on one object.</summary>
public class ExtraGridMapper : GridMapper;
