using System.Numerics;

namespace Larkfield;

/// <summary>One choice in a row of the options screen. Its object has a `Toggle`.</summary>
public abstract class OptionTabItem : Component
{
    public string TabKey = "";

    /// <summary>Selects this tab and tells the listeners. A listener can reject the choice by selecting the old tab
    /// again.</summary>
    public void Choose()
    {
        if (GetComponentAbove<OptionTabRow>() is not { } row)
            return;
        row.resetTab(TabKey);
        row.tabClicked(TabKey);
    }
}

/// <summary>A row of tabs of which one is selected.</summary>
public abstract class OptionTabRow : Component
{
    public delegate void Handler(string tabKey);

    public string defaultTabKey = "";
    [State] public Handler? onTabChange;

    /// <summary>An optional list that shows only the entries of the selected tab.</summary>
    public ListController? listController;

    List<OptionTabItem>? tabs;

    public void setDefaultTabKey(string tabKey) => defaultTabKey = tabKey;

    public void tabClicked(string tabKey)
    {
        onTabChange?.Invoke(tabKey);
        if (!listController.Alive())
            return;
        listController.SetFilter(tabKey);
        listController.doRedraw();
    }

    /// <summary>Selects the tab whose `TabKey` is `tabKey`, or the default tab if that is empty. Doesn't raise any
    /// events.</summary>
    public virtual void resetTab(string? tabKey)
    {
        var key = string.IsNullOrEmpty(tabKey) ? defaultTabKey : tabKey;
        foreach (var tab in tabs ??= Object.GetComponentsBelow<OptionTabItem>(includeInactive: true))
            tab.GetComponent<Toggle>().OrNull()?.Set(tab.TabKey == key, notify: false);
    }
}

public class GraphicOptionTabItem : OptionTabItem
{
    /// <summary>`recommendObj` marks the choice that is recommended for this device. `focus` is shown in a warning
    /// colour on choices above the recommended one.</summary>
    public SceneObject? recommendObj, focus;
}

public class GraphicOptionTabController : OptionTabRow
{
    /// <summary>The option that the player sets in this row: the graphics quality, the number of visible units, the
    /// frame rate, or (`FRAME`) after how many minutes without input the frame rate is lowered.</summary>
    public enum TABTYPE { GRAPHIC, UNIT, FPS, FRAME }

    public TABTYPE tabType;
    public Vector4 WarningLabelColor = new(1, 0, 0, 1);

    public override void resetTab(string? tabKey)
    {
        base.resetTab(tabKey);
        GraphicOptionWarningLabel.UpdateAll();
    }

    protected override void OnCreated()
        => GraphicOptionController.SetRecommendOption(tabType, Transform, WarningLabelColor);
}

public class CameraOptionTabItem : OptionTabItem;

public class CameraOptionTabController : OptionTabRow
{
    public enum CAMTABTYPE { VIEW, DISTANCE, BATTLE, AUTO, CUSTOM }

    public CAMTABTYPE tabType;

    protected override void OnCreated() => listController.OrNull()?.SetFilter(defaultTabKey);
}
