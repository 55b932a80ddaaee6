namespace Larkfield;

/// <summary>The map screen, shown through the HUD tag "SET_WORLDMAP". Displays one of three layers: the world with its
/// locations, a location with its stages, or a single stage. Always opens on the current stage.</summary>
public class WorldmapController : Component
{
    public const string Tag = "SET_WORLDMAP";

    public SceneObject? AreaRoot, WorldMapArea, StageLayer, AreaButtonPrefab;

    /// <summary>The toggle that shows or hides names over heads and on map markers.</summary>
    public Toggle? OptNickname;

    protected override void OnEnabled()
    {
        if (MainDataManager.areaNpcMgr?.CURRENT_STAGE is { } stage && MainDataProvider.getAreaProvider() is { } areas)
        {
            if (areas.getAreaByStageIdx(stage.LOCATION_IDX, stage.STAGE_IDX, stage.BASE_STAGE_IDX) is { } area)
                areas.SELECTED_WORLD_AREA = area;
            goStage(stage);
        }
        initToggle();
        UIOnOffManager.SetByTag("HIDE_HUD", false);
        MainUIManager.OnOffMainCamera(false);   // Don't render the field, because the map covers it completely.
    }

    protected override void OnStarted() => Init();

    protected override void OnDisabled()
    {
        ShowOnly(null);
        UIOnOffManager.SetByTag("SHOW_HUD", false);
        MainUIManager.OnOffMainCamera(true);
    }

    /// <summary>Creates a button on the world map for each location, which is a group of stages.</summary>
    public void Init()
    {
        foreach (var row in (MainDataProvider.getAreaProvider()?.list ?? []).DistinctBy(row => row.LOCATION_IDX))
            AddButton(AreaButtonPrefab, AreaRoot, row, $"{row.LOCATION_IDX}", row.AREA_X, row.AREA_Y);
    }

    internal static void AddButton(SceneObject? template, SceneObject? parent, rk.Area row, string name, int x, int y)
    {
        if (!template.Alive() || !parent.Alive())
            return;
        var button = template.Instantiate(parent, active: false);
        button.Name = name;
        button.Transform.LocalPosition = new(x, y, 0);
        button.Bind(row);
        button.SetActive(true);
    }

    public void goStage(rk.Stage st)
    {
        StageLayer.Bind(st);
        ShowOnly(StageLayer);
    }

    public void goArea() => ShowOnly(WorldMapArea);
    public void goBack() => ShowOnly(AreaRoot);
    public void Close() => UIOnOffManager.SetByTag("SET_NORMAL", true);

    void ShowOnly(SceneObject? shown)
    {
        foreach (var layer in (SceneObject?[])[AreaRoot, WorldMapArea, StageLayer])
            if (layer.Alive() && layer != shown)
                layer.SetActive(false);
        shown.OrNull()?.SetActive(true);
    }

    public void initToggle() => OptNickname.OrNull()?.Set(MiniMapMarkerController.AreNamesShown, notify: false);

    public void ToggleNickname()
    {
        if (Toggle.Current is not { } toggle)
            return;
        KeyValueStore.Set(MotiveConst.OPT_MINIMAP_NICKNAME, toggle.value ? 1 : 0);
        XUIHeroTextMesh.SetDisplay(toggle.value);
        MiniMapMarkerController.SetDisplay(toggle.value);
    }
}

/// <summary>The layer with the stages of the selected location.</summary>
public class WorldmapAreaController : Component
{
    public SceneObject? LocationRoot, LocationButtonPrefab, GuardLayer;
    [State] public rk.Area? area;

    protected override void OnEnabled()
    {
        if (MainDataProvider.getAreaProvider() is not { SELECTED_WORLD_AREA: { } selected } areas)
            return;
        area = selected;
        Object.Bind(area);
        foreach (var row in areas.getStageList(area.LOCATION_IDX))
            WorldmapController.AddButton(LocationButtonPrefab, LocationRoot, row, row.STAGE_IDX ?? "", row.POSITION_X,
                row.POSITION_Y);
    }

    protected override void OnDisabled() => LocationRoot.OrNull()?.DestroyChildren();

    public void goBack() => GetComponentAbove<WorldmapController>().OrNull()?.goBack();
}

/// <summary>The button of a location on the world map.</summary>
public class AreaController : Component
{
    protected override void OnEnabled() => GetComponent<DataMapper>().OrNull()?.reloadData();

    public void OnAreaClick()
    {
        if (this.Bound<rk.Area>() is { } row && MainDataProvider.getAreaProvider() is { } areas)
            (areas.SELECTED_WORLD_AREA, areas.SELECTED_GUARD) = (row, null);
        GetComponentAbove<WorldmapController>().OrNull()?.goArea();
    }
}

/// <summary>A stage's button on the map of a location.</summary>
public class LocationController : Component
{
    [State] public rk.Area? a;

    public void OnLocationClick()
    {
        a = this.Bound<rk.Area>();
        if (a == null || MainDataProvider.getAreaProvider() is not { } areas)
            return;
        areas.SELECTED_WORLD_AREA = areas.SELECTED_GUARD = a;
        if (a.STAGE is { } stage)
            GetComponentAbove<WorldmapController>().OrNull()?.goStage(stage);
    }
}
