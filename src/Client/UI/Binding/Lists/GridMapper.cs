using System.Collections;

namespace Larkfield;

/// <summary>A list slot that shows whether it is selected.</summary>
public interface ISelectableSlot
{
    void OnSelected(bool flag);

    /// <summary>Called when the list is hidden while this slot is selected.</summary>
    void SetEnd();
}

/// <summary>A record that is made anew whenever its list is read. The key tells which one it was before.</summary>
public interface IListedRecord
{
    object ListKey { get; }
}

/// <summary>Shows a list in the `UIGrid` on the same object. For each element it creates a slot from the prefab
/// `child_key` and binds the element to it. The slots are sorted by name, or keep the list's order if
/// `useManualPosition` is set.</summary>
public class GridMapper : Component
{
    /// <summary>The name of the prefab from which the list's slots are created. Its root object needs a
    /// `DataMapper`.</summary>
    public string child_key = "";

    /// <summary>Whether the slots keep the order of the list instead of being sorted by name.</summary>
    public bool useManualPosition;

    /// <summary>The pattern for the object names of the grid's slots. "{}" stands for the value of
    /// `property_name`.</summary>
    public string name_exp = "";

    /// <summary>Whether the loading popup covers the screen while the list is drawn.</summary>
    public bool showLoading;

    /// <summary>Whether to lay out the grid before scrolling to the start, rather than after it.</summary>
    public bool repositionFirst = true;

    /// <summary>Where each slot's name comes from: the field `property_name` or the property `property_name2` of the
    /// list's element.</summary>
    public string property_name = "", property_name2 = "";
    [State] public UIGrid? grid;
    [State] public List<DataMapper>? drawed_list;
    [State] public List<object?>? data_list;
    [State] public bool show_loading;
    ISelectableSlot? selectedSlot;
    private protected bool isKeptInPlace;

    /// <summary>The selected slot. Only one slot can be selected at a time.</summary>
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

    /// <summary>Shows the elements of `list`. With `add`, appends them to those already shown instead of replacing
    /// them. If `list` is null, nothing changes.</summary>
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

    /// <summary>Calls `redraw`, which shows the list again after its elements have changed. Keeps the scroll position.
    /// Unless the player has caused the change, long lists also keep their order and add what is new at the end, so that a
    /// click in this moment still hits what he has aimed at.</summary>
    public void KeepInPlace(Action redraw)
    {
        isKeptInPlace = !MainDataManager.IsPlayerAnswered;
        try
        {
            if (GetComponentAbove<ScrollView>() is { } view)
                view.KeepPosition(redraw);
            else
                redraw();
        }
        finally
        {
            isKeptInPlace = false;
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
                return;   // Creating the slot has made the grid draw another list, so this one is outdated.
        }
        SortSlots();
        RepositionAndResetPosition(false);
    }

    void AddSlot(object? element)
    {
        // keep the slot inactive until it has its data, because its components need it when they start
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

    /// <summary>Updates the grid's layout and scrolls to its start.</summary>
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

    /// <summary>Updates the visible slots after their elements have changed.</summary>
    public virtual void reloadDrawedData()
    {
        var slots = getDrawedDataMapperList();
        for (var i = 0; i < slots.Count; i++)
            slots[i].reloadData();
    }

    public virtual void ReloadDrawedDataNow() => reloadDrawedData();

    /// <summary>Updates the slots after their elements have changed, then renames, sorts and positions them.</summary>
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

    /// <summary>Updates the layout without the hidden slots, so that they leave no gaps.</summary>
    public void redrawActiveData()
    {
        if (!grid.Alive())
            return;
        grid.SetCustomSortedList(getDrawedDataMapperList().FindAll(slot => slot.Alive() && slot.Object.ActiveSelf));
        RepositionAndResetPosition(false);
    }

    public List<DataMapper> getDrawedDataMapperList() => drawed_list ?? [];

    /// <summary>Selects the field of the list's elements whose value names each slot. For a property instead of a
    /// field, call `setPropertyName2`.</summary>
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

/// <summary>A second `GridMapper` for the same object. It has its own type, because `GetComponent` returns only the
/// first component of a type.</summary>
[UnusedHere]
public class ExtraGridMapper : GridMapper;
