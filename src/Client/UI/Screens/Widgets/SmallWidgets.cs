using System.Numerics;

namespace Larkfield;

/// Closes the gap in its row when a buff comes or goes.
public class BuffIconController : Component
{
    protected override void OnEnabled() => Reposition();
    protected override void OnDisabled() => Reposition();

    void Reposition() => Object.Parent.OrNull()?.GetComponent<UIGrid>().OrNull()?.Reposition(false);
}

public class ChangeLayerPositionUtil : Component
{
    public SceneObject?[]? targets;
    public Vector3 Distance;

    /// Moves them on with each call.
    public void ChangePosition()
    {
        foreach (var target in targets ?? [])
            if (target.Alive())
                target.Transform.LocalPosition += Distance;
    }

    /// The field without colours, and with them again.
    public void SetGray()
    {
        if (World.Find("Main Camera") is not { } camera)
            return;
        if (camera.GetComponents<ColorCorrection>().Find(c => c.saturation == 0) is { } effect)
            effect.Enabled = !effect.Enabled;
        else
            camera.AddComponent<ColorCorrection>().saturation = 0;
    }
}

public class ChapterOnClickEventHandler : Component
{
    public void OnClick() => MainDataManager.getQuestDataManager()?.Fire("onChapterSelected");
}

/// Chooses its row by itself when the tree says that it is open.
public class CollectionSelector : Component
{
    protected override void OnEnabled()
    {
        if (GetComponent<DataMapper>() is { } mapper && mapper.getData<rk.TreeviewNode>() is { IS_OPEN: true })
            Object.Send("OnClick");
    }
}

public class GridController : Component
{
    public float Strength;

    /// Lets the view glide back to its beginning.
    public void ResetPosition()
    {
        if (GetComponent<SpringPanel>().Alive())
            SpringPanel.Begin(Object, default, 8);
    }
}

/// Lists what a quest gives.
public class RewardInfoListController : Component
{
    public DataMapper? dataMapper;

    protected override void OnCreated()
    {
        if (dataMapper.Alive())
            dataMapper.addEvent(setList);
    }

    public void setList()
    {
        if (dataMapper.OrNull()?.getData<rk.Quest>() is not { } quest || GetComponent<GridMapper>() is not { } grid)
            return;
        grid.setData(MainDataProvider.getRewardProvider()?.getList("QUEST", "MAIN", quest.QUEST_IDX), false);
    }
}

public class TeamInfoController : Component
{
    public string teamType = "";
    public DataMapper? datamapper;

    protected override void OnCreated() => datamapper = GetComponent<DataMapper>();
    protected override void OnEnabled() => setTeamInfo();

    public void setTeamInfo()
    {
        if (datamapper.Alive())
            Log.Error("TEAM 삭제중");
    }
}

/// Shows the main hero's experience. What was gained since the last look is told to the bar once.
public class UnitExpController : Component
{
    const float Delay = 0.1f;

    [State] public rk.UnitInfo? unitInfo;
    public VLSliderAnimation? slider_anim;

    /// The hero shown last.
    [State] public int hero_idx, lv;

    protected override void OnEnabled() => OnSelectedUnitChanged();

    public void OnSelectedUnitChanged() => CallLater(nameof(Show), Delay);

    void Show()
    {
        if (!MainDataManager.instance.Alive() || MainDataManager.getUnitDataManager()?.getMainUnit() is not { } hero)
            return;
        (unitInfo, hero_idx, lv) = (hero, hero.HERO_IDX, hero.LEVEL);
        if (GetComponent<DataMapper>() is { } mapper)
            mapper.setData(hero);
        if (hero.LEVEL_INCREMENT > 0 && slider_anim.Alive())
            slider_anim.onEndOfAnimation(() => hero.LEVEL_INCREMENT = 0);
    }
}

/// Writes what a download brings to a file as it comes, so that large ones need no memory.
public sealed class VLDownloadHandlerScript(byte[] buffer, string path, object? patchScript) : IDisposable
{
    readonly FileStream fileStream = new(path, FileMode.Create, FileAccess.Write);

    public byte[] Buffer => buffer;
    public object? PatchScript => patchScript;

    public bool ReceiveData(byte[]? data, int dataLength)
    {
        if (data == null || dataLength < 1)
            return false;
        fileStream.Write(data, 0, dataLength);
        return true;
    }

    public void CompleteContent() => fileStream.Dispose();
    public void Dispose() => CompleteContent();
}

// Values that layouts give to others.

public class DataController : Component
{
    public string data = "";
}

public class GridInitializer : Component
{
    public SceneObject? gridMapper;
    public Component? tabManager;
    public bool resetPanelOnly;
    public Vector3 panelPos;
    public Vector2 clipOffset;
    public string tabKey = "";
}

public class SpotWallController : Component
{
    public int polygon, sizeX, sizeY;
}

public class UpdateAnchorUtil : Component
{
    public bool IncludeChildren;
    public Component?[]? targets;

    public void updateAnchors() { }
}

// Probes for those who build layouts.

public class DescPositionChecker : Component
{
    protected override void OnStarted() => Log.Error("DescPositionChecker???");
}

public class DisableChecker : Component
{
    protected override void OnEnabled() => Log.Error("Enable");
    protected override void OnDisabled() => Log.Error("Disable");
}
