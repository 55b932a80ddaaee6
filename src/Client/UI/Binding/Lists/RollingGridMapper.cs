using System.Collections;
using System.Numerics;
using System.Runtime.InteropServices;

namespace Larkfield;

/// <summary>Shows a long list with a small number of slots, which are reused while the player scrolls. Requires a
/// scroll view around the grid. `pool_size` must cover the visible lines and two more.</summary>
public partial class RollingGridMapper : GridMapper
{
    public int pool_size = 4;

    /// <summary>The initial position of new slots, before the grid positions them.</summary>
    public Vector3 position;

    /// <summary>Whether the visible slots are updated each time the list is shown.</summary>
    public bool resetDataOnEnable;

    /// <summary>The scroll view that moves the list. If null, the nearest one among the parent objects is
    /// used.</summary>
    public ScrollView? draggablePanel;
    [State] public bool IsInit;

    readonly List<SceneObject> pool = [];

    // The index of the element that each pooled slot shows, or -1 if it must be bound again.
    readonly List<int> shownIndex = [];
    readonly Dictionary<object, string> name_dic = new(ReferenceEqualityComparer.Instance);
    int max_per_line = 1, last_index = -1;
    bool is_vertical = true;

    protected override void OnCreated() => Init();

    protected override void OnEnabled()
    {
        if (resetDataOnEnable)
            reloadDrawedData();
    }

    protected override void OnDestroyed()
    {
        if (draggablePanel.Alive())
            draggablePanel.Panel.onClipMove -= OnMove;
        base.OnDestroyed();
    }

    void Init()
    {
        if (IsInit || Object.GetComponent<UIGrid>() is not { } found)
            return;
        grid = found;
        grid.Enabled = false;   // disable the grid's automatic layout, because this class controls it
        grid.Object.DestroyChildren();
        max_per_line = Math.Max(1, grid.maxPerLine);
        draggablePanel = draggablePanel.OrNull() ?? GetComponentAbove<ScrollView>();
        if (draggablePanel.Alive())
        {
            draggablePanel.Panel.onClipMove += OnMove;
            is_vertical = draggablePanel.CanMoveVertically;
        }
        IsInit = true;
    }

    /// <summary>Replaces the list. `add` has no effect here.</summary>
    public override void setData(IEnumerable? list, bool add)
    {
        if (showLoading)
            HeldLoading.Take(ref show_loading);
        try
        {
            Init();
            if (!draggablePanel.Alive())
                Log.Error($"{Object.Path} needs a grid and a view around it");
            else if (list != null)
                Draw([.. list.Cast<object?>()]);
        }
        finally
        {
            HeldLoading.Release(ref show_loading);
        }
    }

    void Draw(List<object?> elements)
    {
        PreparePool();
        var before = data_list;
        data_list = elements;
        name_dic.Clear();
        sortData();
        if (isKeptInPlace && before != null)
            KeepOrder(before);
        drawList();
    }

    void PreparePool()
    {
        pool.RemoveAll(slot => !slot.Alive());
        foreach (var slot in pool)
            slot.SetActive(false);
        while (pool.Count > pool_size)
        {
            pool[^1].Destroy();
            pool.RemoveAt(pool.Count - 1);
        }
        while (pool.Count < pool_size)
            pool.Add(PrefabMananger.SlotInstantiateToParentLocalPos(child_key, grid!.Transform, position, false).OrNull()
                ?? throw new InvalidOperationException($"{Object.Path} needs the slot template \"{child_key}\""));
    }

    void drawList()
    {
        drawed_list ??= [];
        drawed_list.Clear();
        shownIndex.Clear();
        shownIndex.AddRange(Enumerable.Repeat(-1, pool.Count));
        last_index = -1;
        resetSlots();
        RepositionAndResetPosition(false);
    }

    // Shows the list's visible elements in the slots.
    void resetSlots()
    {
        var count = data_list?.Count ?? 0;
        var first = grid!.GetFirstSeenIndex(count, is_vertical);
        if (first == last_index)
            return;
        last_index = first;
        // near the end of the list, always show its last lines
        if (first + 2 * max_per_line >= count)
            first = max_per_line * Math.Max(count / max_per_line - 2, 0);
        drawed_list!.Clear();
        for (var i = first; i < count && drawed_list.Count < pool.Count; i++)
            ShowElement(i);
        grid.SetCustomSortedList(drawed_list);
        grid.fillBefore = first;
        grid.fillAfter = Math.Max(0, count - drawed_list.Count - first);
        grid.RepositionForRollingGrid();
    }

    // Shows an element in a slot. An element always uses the same slot, so it isn't bound again while it stays visible.
    void ShowElement(int index)
    {
        var at = index % pool.Count;
        var (slot, element) = (pool[at], data_list![index]);
        if (slot.GetComponent<DataMapper>() is not { } mapper)
            throw new InvalidOperationException($"The slot template \"{child_key}\" needs a DataMapper on its top object");
        drawed_list!.Add(mapper);
        if (shownIndex[at] == index)
            return;
        shownIndex[at] = index;
        mapper.setData(element);
        slot.SetActive(true);
        if (name_exp.Length > 0)
            slot.Name = name_exp.Replace("{}", getName(element));
    }

    /// <summary>Updates the visible slots. All others are bound again when they become visible.</summary>
    public override void reloadDrawedData()
    {
        for (var at = 0; at < shownIndex.Count; at++)
            if (!drawed_list!.Contains(pool[at].GetComponent<DataMapper>()!))
                shownIndex[at] = -1;
        base.reloadDrawedData();
    }

    string getName(object? element)
    {
        if (element == null)
            return "";
        if (!name_dic.TryGetValue(element, out var name))
            name_dic[element] = name = GetNamingValue(element);
        return name;
    }

    /// <summary>Called when the list was scrolled or its visible area has changed.</summary>
    public virtual void OnMove(Panel panel)
    {
        if (IsInit && pool.Count > 0 && this.Alive())
            resetSlots();
    }

    public override void RepositionAndResetPosition(bool new_child)
    {
        if (!grid.Alive())
            return;
        grid.Reposition(false);
        VLUtil.ResetPosition(grid);
        VLUtil.ResetMomentumAmount(grid);
    }

    /// <summary>Scrolls the list until this element is in view.</summary>
    internal void BringIntoView(object element)
    {
        var index = data_list?.IndexOf(element) ?? -1;
        if (index < 0 || !draggablePanel.Alive())
            return;
        var line = index / max_per_line;
        draggablePanel.ResetPosition();
        draggablePanel.MoveRelative(is_vertical ? new(0, line * grid!.cellHeight, 0) : new(-line * grid!.cellWidth, 0, 0));
        draggablePanel.RestrictWithinBounds(instant: true);
    }

    /// <summary>Fills all visible slots of the list with their data again.</summary>
    public void ResetGrid()
    {
        Log.Error("ResetGrid");
        last_index = -1;
        if (drawed_list == null)
            return;
        CollectionsMarshal.AsSpan(shownIndex).Fill(-1);
        resetSlots();
    }
}
