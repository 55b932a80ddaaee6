namespace Larkfield;

// Sorting of long lists.
public partial class RollingGridMapper
{
    public enum SortOrder { Ascend, Descend, None }

    public SortOrder sortOrder;

    /// <summary>The list is sorted by the field `sortKey_field` or, if that is "NONE", by the property
    /// `sortKey_property`. If both are "NONE", it keeps its order.</summary>
    public string sortKey_field = "", sortKey_property = "";

    public string sortKey
    {
        get => sortKey_field == "NONE" ? sortKey_property : sortKey_field;
        set => SetUnlessNone(value, ref sortKey_field, ref sortKey_property);
    }

    public void setSortKey(string sort) => sortKey = sort;
    public string getSortKey() => sortKey;

    /// <summary>Sorts the list by the field or property `sortKey`, and switches between ascending and descending
    /// order.</summary>
    public void toggleSort(string sortKey)
    {
        this.sortKey = sortKey;
        sortOrder = sortOrder == SortOrder.Ascend ? SortOrder.Descend : SortOrder.Ascend;
        redraw();
    }

    public void redraw()
    {
        if (!IsInit || data_list == null)
            return;
        sortData();
        drawList();
    }

    // Sorts the elements, which must all be of the same class. `SortOrder.None` sorts in descending order.
    void sortData()
    {
        if (sortKey == "NONE" || data_list!.Count == 0 || data_list[0] is not { } first
            || FindSortValue(first.GetType()) is not { } valueOf)
            return;
        var sorted = data_list.OrderBy(valueOf).ToList();   // sorts texts by the rules of the current language
        if (sortOrder != SortOrder.Ascend)
            sorted.Reverse();
        data_list = sorted;
    }

    // Puts the elements that were in the list before into their former order, and those that are new after them.
    void KeepOrder(List<object?> before)
    {
        var places = new Dictionary<object, int>();
        foreach (var element in before)
            places.TryAdd(KeyOf(element), places.Count);
        data_list = [.. data_list!.OrderBy(element => places.GetValueOrDefault(KeyOf(element), int.MaxValue))];
    }

    static object KeyOf(object? element) => (element as IListedRecord)?.ListKey ?? element ?? "";

    Func<object?, object?>? FindSortValue(Type type)
    {
        if (typeof(IComparable).IsAssignableFrom(type))
            return element => element;
        if (PropertyMapper.GetReflectGet(type, sortKey) is not { } member)
            Log.Error("No Property or Field: " + sortKey);
        else if (typeof(IComparable).IsAssignableFrom(Nullable.GetUnderlyingType(member.Type) ?? member.Type))
            return member.Get;
        else
            Log.Error(member.IsField ? "Unknown Type : " + member.Type.Name
                : $"Unknown Type : qq=  {member.Type} {type} {sortKey} {member.Info.DeclaringType}False");
        return null;
    }
}
