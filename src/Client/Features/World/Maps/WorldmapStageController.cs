using System.Collections;
using System.Numerics;

namespace Larkfield;

/// <summary>The map of one stage, with an info popup beside it. The current stage is rendered live by a camera. Other
/// stages show a picture with icons for NPCs and party members. All layers use the centre of the map as their
/// origin.</summary>
public class WorldmapStageController : Component
{
    /// <summary>The most recently opened map.</summary>
    public static WorldmapStageController? instance;

    public SceneObject? MinimapCamLayer, MinimapTexLayer, MinimapTexBGLayer, FocusLayer;
    public string allyPrefab = "Minimap_Party_2", focusPrefab = "Minimap_Focus";

    /// <summary>The interval between requests for the party members' positions, in seconds.</summary>
    public float refresh = 2;

    SceneObject? popup, focusMarker;
    Routine? coMemberPos;
    List<SceneObject>? members;
    rk.Stage? stage;

    /// <summary>Returns the stage whose map is open, or null if none is.</summary>
    public static rk.Stage? GetStage() => instance.OrNull()?.stage;
    public static void SetMinimapFocus(rk.Npc npc) => instance.OrNull()?.setMinimapFocus(npc);
    public static void SetMinimapFocus(rk.StageMonster mob) => instance.OrNull()?.setMinimapFocus(mob);
    public static void InitFocus() => instance.OrNull()?.focusMarker.OrNull()?.SetActive(false);

    static bool IsInParty => MainDataManager.partyMgr?.InParty(false) == true;
    WorldmapController? Map => GetComponentAbove<WorldmapController>();

    protected override void OnEnabled()
    {
        instance = this;
        stage = this.Bound<rk.Stage>();
        if (stage == null)
            return;
        openInfoPopup();
        if (!MinimapCamLayer.Alive() || !MinimapTexLayer.Alive() || MainDataManager.areaNpcMgr?.CURRENT_STAGE == null)
            return;
        var isLive = stage.IS_CURRENT_STAGE;
        MinimapCamLayer.SetActive(isLive);
        MinimapTexLayer.SetActive(!isLive);
        MinimapTexBGLayer.OrNull()?.SetActive(!isLive);
        if (!isLive)
            setMinimapTexture();
    }

    protected override void OnDisabled()
    {
        if (popup.Alive())
            PopupManager.close(popup);
        stage = null;
        stopCor();
    }

    void openInfoPopup()
    {
        popup = PopupManager.showPopup("WorldMapInfo2", isFirst: true);
        if (!popup.Alive() || popup.GetComponentBelow<WorldmapInfoController>(includeInactive: true) is not { } info)
            return;
        info.Object.Bind(stage!);
        info.Init(() => popup.OrNull()?.SetActive(false));
        // The popup is a part of the map, so the back key must close both.
        popup.GetOrAddComponent<PopupConfirmHandler>().onBack = () => Map.OrNull()?.Close();
    }

    public void goArea() => Map.OrNull()?.goArea();
    public void goWorld() => Map.OrNull()?.goBack();

    /// <summary>Returns to the location's map, or to the world map if the stage belongs to no location.</summary>
    public void goBack()
    {
        if (stage is { AREA_INFO.AREA_IDX: 0 })
            goWorld();
        else
            goArea();
    }

    // --- The picture of the minimap, and the icons on it

    void setMinimapTexture()
    {
        MinimapTexLayer!.DestroyChildren();
        if (stage?.MINIMAP_SPRITE is { Length: > 0 } picture)
            VLAssetManager.InstantiateToParentZeroPos<SceneObject>(VLAssetManager.MINIMAP, picture,
                MinimapTexLayer!.Transform, true);
        if (IsInParty)
            coMemberPos = StartRoutine(GetMemberPos());
        drawNpcIcons();
    }

    vq.SpotPos? FindSpot(string? spotName)
        => stage == null ? null : BattleProvider.Current?.GetSpot(stage.FIELD_NAME ?? "", spotName ?? "");

    static SceneObject? AddIcon(string template, SceneObject layer, Vector3 at)
        => VLAssetManager.InstantiateLLToParentLocalPos<SceneObject>(VLAssetManager.PREF_UNIT, template,
            layer.Transform, at, true);

    void drawNpcIcons()
    {
        if (stage == null || MainDataProvider.getNpcConditionProvider() is not { } conditions)
            return;
        foreach (var row in conditions.getNowNpcConditionDic(stage.STAGE_IDX, check_lv: true).Values)
            if (row is { DP_YN: not "N" })
                _drawNpcIcon(row.NPC_IDX, row.SPOT_NAME);
    }

    void _drawNpcIcon(int npcIdx, string? spotName)
    {
        if (MainDataProvider.getNpcProvider()?.getInfo(npcIdx) is { NPC_NAME.Length: > 0, MARKER_NAME: not "," } npc
            && !NPCManager.IsUnneededHealer(npc) && FindSpot(spotName) is { } spot)
            AddIcon("Minimap_NPC", MinimapTexLayer!, VLUtil.ToMinimapPos(spot, stage!)).Bind(npc);
    }

    // --- The positions of the party's members on the map

    IEnumerator GetMemberPos()
    {
        while (IsInParty)
        {
            MainDataManager.partyMgr!.GetMemberPosition(drawMembers);
            yield return new WaitSeconds(refresh);
        }
        clear();
    }

    // Draws icons for the party members. The reply may arrive after the map was closed.
    void drawMembers(List<rk.UserPos> posList)
    {
        if (allyPrefab == "" || stage is null or { MAP_WIDTH: 0 } or { MAP_HEIGHT: 0 })
        {
            stopCor();
            return;
        }
        clear();
        foreach (var member in posList)
        {
            if (member.STAGE_IDX != stage.STAGE_IDX || member.USER_SEQ == Session.vsession?.userInfo?.USER_SEQ)
                continue;
            var at = VLUtil.ToMinimapPos(new() { X = member.X, Y = member.Y, Z = member.Z }, stage);
            if (AddIcon(allyPrefab, MinimapTexLayer!, at) is not { } icon)
                continue;
            icon.GetComponent<MiniMapMarkerController>().OrNull()?.SetName(member.USER_NAME);
            members!.Add(icon);
        }
    }

    void clear()
    {
        foreach (var icon in members ?? [])
            icon.OrNull()?.Destroy();
        members = [];
    }

    void stopCor()
    {
        coMemberPos?.Stop();
        coMemberPos = null;
    }

    // --- The marker that points out an NPC or a monster on the map

    public void setMinimapFocus(rk.Npc npc)
    {
        if (stage != null && MainDataProvider.getNpcConditionProvider()?.getNowNpcCondition(stage.STAGE_IDX, npc.NPC_IDX,
            true) is { } row)
            _setMinimapFocus(string.IsNullOrEmpty(row.SPOT_NAME) ? npc.SPOT_NAME : row.SPOT_NAME);
    }

    public void setMinimapFocus(rk.StageMonster mob) => _setMinimapFocus(mob.SPOT_NAME);

    void _setMinimapFocus(string? spotName)
    {
        if (FindSpot(spotName) is not { } spot || !FocusLayer.Alive())
            return;
        var at = ThroughLevelCamera(spot) ?? VLUtil.ToMinimapPos(spot, stage!);
        if (!focusMarker.Alive())
            focusMarker = AddIcon(focusPrefab, FocusLayer, at);
        focusMarker.OrNull()?.Transform.LocalPosition = at;
        focusMarker.OrNull()?.SetActive(true);
    }

    // Converts a place in the field to a position on the stage map. Null if the level has no map camera of its own.
    Vector3? ThroughLevelCamera(vq.SpotPos spot)
    {
        if (!stage!.IS_CURRENT_STAGE
            || MapSettingController.instance.OrNull()?.Object.GetComponentBelow<Camera>() is not { } camera
            || EventCamera.Find(MotiveConst.LAYER_UI) is not { } ui)
            return null;
        var seen = camera.WorldToViewport(spot.ToWorldPosition()) * new Vector3(camera.Viewport.Z, camera.Viewport.W, 1);
        return FocusLayer!.Transform.ToLocal(ui.Camera.ViewportToWorld(seen)) with { Z = 0 };
    }
}
