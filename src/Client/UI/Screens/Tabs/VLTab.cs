namespace Larkfield;

/// <summary>The button of a tab. It shows its selected state with whatever toggle or checkbox is on its
/// object.</summary>
public class VLTab : Component
{
    public string TabGroup = "DEFAULT", TabKey = "";

    /// <summary>Whether this tab is selected when the group opens.</summary>
    public bool IsDefault;

    public string TabGroupKey => TabGroups.Key(TabGroup);

    protected override void OnCreated() => HideFlatRate("CASH_STORE");
    protected override void OnEnabled() => HideFlatRate("ACCESS_EVENT");

    // Hides a tab for passes with daily rewards ("FLATRATE") if the store doesn't sell them.
    void HideFlatRate(string group)
    {
        if (TabGroup == group && TabKey.Contains("FLATRATE", StringComparison.Ordinal)
            && KeyValueStore.GetText("FLATRATE_YN", "Y") == "N")
            Object.SetActive(false);
    }

    public virtual void setTab(string tab_key)
    {
        var on = TabKey == tab_key;
        if (Object.GetComponent<Toggle>() is { } toggle)
            toggle.value = on;
        if (Object.GetComponent<VLCheckBox>() is { } box)
            box.setChecked(on);
        if (Object.GetComponent<CheckToggleController>() is { } look)
            look.setToggleStatus(on);
        if (Object.GetComponent<VLDropDownTab>() is { } dropDown)
            dropDown.setTab(tab_key);
    }

    /// <summary>Selects this tab as if the player had tapped it, for example when the back key leads back to
    /// it.</summary>
    public void DoBack()
    {
        if (Object.GetComponent<UIButtonHandler>() is { } button)
            button.handler?.Invoke();
    }
}

/// <summary>Content that is shown while one of its tabs is selected. `TabKey` lists the tabs, such as
/// "ARMOR,WEAPON".</summary>
public class VLTabLayer : Component
{
    public string TabGroup = "DEFAULT", TabKey = "";
    string[]? list;

    public string TabGroupKey => TabGroups.Key(TabGroup);

    public void setTabLayer(string tab_key) => Object.SetActive((list ??= TabKey.Split(',')).Contains(tab_key));
}

static class TabGroups
{
    public static string Key(string? group) => string.IsNullOrEmpty(group) ? "_default" : group;
}

/// <summary>A tab that expands a list of sub-tabs below it.</summary>
public class VLDropDownTab : VLTab
{
    /// <summary>The object that holds the sub-tabs.</summary>
    public SceneObject? childSlots;
    public bool IsLeaf = true;
    [State] public bool IsOpen;
    VLTabManager? tm;

    public bool CompareTabKey(string tab_key) => tab_key == TabKey;

    public override void setTab(string tab_key)
    {
        if (IsOpen && CompareTabKey(tab_key))
            return;
        IsOpen = CompareTabKey(tab_key);
        if (IsLeaf || !childSlots.Alive())
            return;
        childSlots.SetActive(IsOpen);
        ChooseDefault(childSlots);
        if (GetComponentAbove<Table>() is { } table)
            table.Reposition();
    }

    // When the player opens this tab, selects the default sub-tab.
    void ChooseDefault(SceneObject children)
    {
        if (!tm.Alive())
            tm = FindManager();
        if (tm.Alive() && tm.now_tabKey == TabKey && children.GetComponentsBelow<VLTab>().Find(tab => tab.IsDefault) is { } first)
            first.DoBack();
    }

    VLTabManager? FindManager()
    {
        for (var o = Object; o.Alive(); o = o.Parent)
            if (o.ActiveInHierarchy && o.GetComponents<VLTabManager>().Find(m => m.tabGroup == TabGroup) is { } manager)
                return manager;
        return null;
    }
}
