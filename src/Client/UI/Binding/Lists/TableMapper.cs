using System.Collections;

namespace Larkfield;

/// <summary>Shows a list whose rows can have different heights.</summary>
public class TableMapper : GridMapper
{
    [State] public Table? table;

    protected override void OnCreated()
    {
        FindTable();
        base.OnCreated();
    }

    bool FindTable()
    {
        if (!table.Alive())
            table = Object.GetComponent<Table>();
        return table.Alive();
    }

    protected override void OnDestroyed() => VLUtil.DestroyAllChildren(table);

    public override void setData(IEnumerable? list, bool add)
    {
        if (!Begin(add) || list == null)
            return;
        foreach (var element in list)
            AddRow(element);
        Reposition();
    }

    bool Begin(bool add)
    {
        if (!FindTable())
        {
            Log.Error("No Table");
            return false;
        }
        if (!add)
            VLUtil.DestroyAllChildren(table);
        return true;
    }

    SceneObject AddRow(object? element)
    {
        var row = PrefabMananger.SlotInstantiateToParentLocalPos(child_key, table!.Transform, default, false).OrNull()
            ?? throw new InvalidOperationException($"{Object.Path} needs the slot template \"{child_key}\"");
        if (row.GetComponent<DataMapper>() is { } mapper)
            mapper.setData(element);
        if (name_exp.Length > 0)
            row.Name = name_exp.Replace("{}", GetNamingValue(element));
        row.SetActive(true);
        return row;
    }

    /// <summary>Shows the floors of the tower in the order of the list. `childsCallback` is called with the slot that
    /// was tapped.</summary>
    public void setTowerData(IEnumerable list, bool add, Action<Transform>? childsCallback)
    {
        if (!Begin(add))
            return;
        drawed_list ??= [];
        if (!add)
            drawed_list.Clear();
        foreach (var floor in list)
        {
            var row = AddRow(floor);
            drawed_list.Add(row.GetComponent<DataMapper>()!);
            if (childsCallback != null)
                row.GetOrAddComponent<UIButtonHandler>().handler = () => childsCallback(row.Transform);
        }
        AddEnd("TowerLayerBottomSlot", 0);
        AddEnd("TowerLayerTopSlot", int.MaxValue);
        Reposition();
    }

    void AddEnd(string template, int place)
    {
        if (PrefabMananger.SlotInstantiateToParentLocalZero(template, table!.Transform) is { } end)
            end.SiblingIndex = place;
    }

    /// <summary>Returns the slot of a floor of the tower. For a floor above the last one, returns the last one's
    /// slot.</summary>
    public Transform? getTowerData(int floor)
    {
        floor = Math.Min(floor, MainDataProvider.getChallengeProvider()?.INFINITE_END_FLOOR ?? floor);
        return drawed_list?.Find(slot => slot.Alive() && slot.data is rk.Challenge challenge && challenge.DP_ORDER == floor)
            .OrNull()?.Transform;
    }

    /// <summary>Updates the layout and scrolls to the first row.</summary>
    public void Reposition()
    {
        Reposition2();
        VLUtil.ResetPosition(table!);
    }

    public void Reposition2()
    {
        if (FindTable())
            table!.Reposition();
    }
}
