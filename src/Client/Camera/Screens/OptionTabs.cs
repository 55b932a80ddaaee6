using System.Numerics;

namespace Larkfield;

/// <summary>One choice in a row of the options screen. Its object has a `Toggle`.</summary>
public abstract class OptionTabItem : Component
{
    public string TabKey = "";

    /// <summary>Bound to the tab's button. Whoever refuses the choice selects the old tab again.</summary>
    public void Choose()
    {
        if (GetComponentAbove<OptionTabRow>() is not { } row)
            return;
        row.resetTab(TabKey);
        row.tabClicked(TabKey);
    }
}

/// <summary>A row of choices of which one is on.</summary>
public abstract class OptionTabRow : Component
{
    public delegate void Handler(string tabKey);

    public string defaultTabKey = "";
    [State] public Handler? onTabChange;

    /// <summary>A list that the chosen key filters.</summary>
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

    /// <summary>Shows a key as chosen, without acting on it. An empty one means the default.</summary>
    public virtual void resetTab(string? tabKey)
    {
        var key = string.IsNullOrEmpty(tabKey) ? defaultTabKey : tabKey;
        foreach (var tab in tabs ??= Object.GetComponentsBelow<OptionTabItem>(includeInactive: true))
            tab.GetComponent<Toggle>().OrNull()?.Set(tab.TabKey == key, notify: false);
    }
}

public class GraphicOptionTabItem : OptionTabItem
{
    /// <summary>The mark of the recommended choice, and what is tinted when the choice is above it.</summary>
    public SceneObject? recommendObj, focus;
}

public class GraphicOptionTabController : OptionTabRow
{
    /// <summary>The recommendation that the row shows: graphics level, share of units, frame rate or none.</summary>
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
