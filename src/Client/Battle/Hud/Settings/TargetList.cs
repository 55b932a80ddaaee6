namespace Larkfield;

/// <summary>Button that opens and closes the list of targets. While the list is open, the player can't switch off the
/// lock-on.</summary>
public class XUISwitchTarget : XUIBattleSetting
{
    const string ListTag = "SET_MONSTER_TAB";

    public SceneObject? ON, OFF;

    internal static bool IsListOpen => UIOnOffManager.getCurrentTag() == ListTag;

    public override void Set(KBattleScript script)
    {
        Clear();
        Active();
        UIOnOffManager.onTagChanged += Active;
        del += () => UIOnOffManager.onTagChanged -= Active;
        SetClick(Click);
    }

    static void Click()
    {
        if (IsListOpen)
            UIOnOffManager.RevertTag();
        else
            UIOnOffManager.SetByTag(ListTag, true);
    }

    public void Active()
    {
        XUIBattleSettingLockOn.LockOn = IsListOpen || XUIBattleSettingLockOn.wasLockOn;
        Show(ON, IsListOpen);
        Show(OFF, !IsListOpen);
    }
}

/// <summary>Lists the hostile units near the hero in the grid on this object. Refreshes every three seconds while
/// active.</summary>
public class UITargetsInRange : Component
{
    const float RefreshSeconds = 3;

    // The number of targets that fit the view without scrolling.
    const int FewTargets = 3;

    /// <summary>The list shows enemies up to this distance from the hero, in metres.</summary>
    public float radius = 20;
    public int maxCount = 10;
    public UITarget? template;

    /// <summary>Shown while no target is in range.</summary>
    public SceneObject? emptyNotice;

    // One list row for each enemy in range, by the enemy's object id.
    readonly Dictionary<uint, UITarget> iii = [];

    public UITarget? SELECTED_TARGET
    {
        get;
        set
        {
            field.OrNull()?.SetSelected(false);
            field = value;
            value.OrNull()?.SetSelected(true);
        }
    }

    protected override void OnEnabled()
    {
        UpdateList();
        CallRepeatedly(nameof(UpdateList), RefreshSeconds, RefreshSeconds);
    }

    protected override void OnDisabled() => CancelCalls();

    public void UpdateList()
    {
        if (KBattleScript.s_instance.OrNull() is not { } scene || !template.Alive() || GetComponent<UIGrid>() is not { } grid)
            return;
        var units = scene.FindTargetInRadius(radius).Order(Comparer<ZUnitObject>.Create(UnitComparer)).Take(maxCount).ToList();
        foreach (var id in iii.Keys.Except(units.Select(unit => unit.x.ObjId)).ToList())
            if (iii.Remove(id, out var stale))
                stale.OrNull()?.Object.Destroy();
        grid.SetCustomSortedList(units.ConvertAll(ItemOf));
        grid.Reposition();
        emptyNotice.OrNull()?.SetActive(units.Count == 0);
        if (scene.getCurrentUnitObject()?.target is { } current && iii.TryGetValue(current.x.ObjId, out var item))
            SELECTED_TARGET = item;
        if (units.Count <= FewTargets)
            VLUtil.ResetPosition(grid);
    }

    UITarget ItemOf(ZUnitObject unit)
    {
        if (!iii.TryGetValue(unit.x.ObjId, out var item))
        {
            item = iii[unit.x.ObjId] = template!.Instantiate(Object);
            item.Name = $"TARGET_{unit.x.ObjId}";
        }
        if (item.GetHero() != unit)   // binding the same unit again would make its health bar flash at every refresh
            item.SetHero(unit);
        return item;
    }

    /// <summary>Orders units by kind of monster. Within a kind, elites and bosses come last.</summary>
    public static int UnitComparer(ZUnitObject? a, ZUnitObject? b) => a == null || b == null ? 0
        : (a.mobIdx, a.isBoss, a.isElite, a.x.ObjId).CompareTo((b.mobIdx, b.isBoss, b.isElite, b.x.ObjId));

    /// <summary>Returns a stat of the unit as a whole number or, if there is no such stat, a field of its info record.
    /// Empty if neither exists.</summary>
    public static string GetValue(ZUnitObject x, string nameOfField)
        => x.GetValueByKeyName(nameOfField)?.value.ToString() ?? (XUI.TryReadField(x.x, nameOfField, out var text) ? text : "");
}

/// <summary>An entry of the target list.</summary>
public class UITarget : Component
{
    /// <summary>The highlight of this entry in the target list. Visible while the entry's unit is the hero's
    /// target.</summary>
    public SceneObject? selectedLayer;

    ZUnitObject? _x;

    public ZUnitObject? GetHero() => _x;

    public void SetHero(ZUnitObject? x)
    {
        Object.SetActive(x != null);
        if (x == null)
            return;
        _x = x;
        XUIHeroElement.SetBelow(Object, x);
    }

    /// <summary>Makes the unit in this row of the target list the hero's target. The layout calls this when the row is
    /// touched.</summary>
    public void SetTarget()
    {
        if (_x != null)
            KBattleScript.s_instance.OrNull()?.OnClickUnit2(_x);
        GetComponentAbove<UITargetsInRange>().OrNull()?.SELECTED_TARGET = this;
    }

    public void SetSelected(bool flag) => selectedLayer.OrNull()?.SetActive(flag);
}
