namespace Larkfield;

/// <summary>Runs the field that the player is in. It applies the battle server's messages to the field's objects, the
/// HUD and the camera, and sends the player's commands. One instance serves all fields. Main thread only.
///
/// Each topic has its own file. A server message is handled by the `CMD_…` method that takes its type.</summary>
public partial class KBattleScript : Component, IKBattleScript
{
    /// <summary>The current battle scene, or null.</summary>
    public static KBattleScript? s_instance;

    public static WorldParams worldParam = new();

    public readonly KBattleUICache uiCache = new();

    /// <summary>The field's state. Null only inside `BeginBattle`, between two fields, and after `EndBattle`.</summary>
    public KBattleData data = null!;

    /// <summary>What drives the field's camera. Null until the first level has loaded.</summary>
    public CameraControl? camCon;

    /// <summary>The parent of all objects of a skill preview.</summary>
    public Transform? simulateRoot;

    readonly Dictionary<string, C> UItag2Context = [];

    public KBattleScript()
    {
        worldParam = new();
        AddHandlers();
    }

    public Transform? broot { get; set; }
    public Camera? mainCamera { get; set; }
    public FieldSetting? fieldSetting { get; set; }

    // The local player's id in this battle.
    public uint playerId { get; set; }
    public uint campIndex { get; set; }
    public long guildSeq { get; set; }
    public int partyId { get; set; }

    public string getUnitAnimType => fieldSetting?.def.FieldType == FieldSetting.TownType ? "town" : "battle";

    static BattleProvider? Tables => MainDataProvider.instance.OrNull()?.battleProv;

    // The running field's data, if there is one.
    static KBattleData? Running => s_instance.OrNull()?.data;

    /// <summary>Sends a message to the battle server. Without a connection it is dropped.</summary>
    public void Send(vq.IPacketEncoder e) => data?.net?.Send(e);

    // --- Finding units and other objects of the field

    public ZUnitObject? getCurrentUnitObject() => data?.selectedUnitObject;
    public PlayerInfo GetMyPlayerInfo() => data.myPlayerInfo;

    public static ZUnitObject? getSelectedUnitObject() => Running?.selectedUnitObject;
    public static SceneObject? getSelectedUnit() => getSelectedUnitObject()?.mgoUnit?.gameObject;

    /// <summary>Whether this is the id of the hero that the player controls. True for every id while there is no such
    /// hero.</summary>
    public static bool IsSelectedUnitId(uint id) => getSelectedUnitObject() is not { } unit || unit.x.ObjId == id;

    public static IDisplayObject? getObjectById(uint objId) => Running?.GetDisplayObject(objId);

    public static ZUnitObject? getUnitByBaseMobIdx(int baseMob_idx)
        => Running?.vobjects.Values.OfType<ZUnitObject>().FirstOrDefault(unit => unit.x.HERO_IDX == baseMob_idx);

    public static bool IsNullOrDead(ZUnitObject? u) => u == null || u.isDead;

    public static void HideMyUnits(bool hide) { }

    /// <summary>Returns the position of a place that the current field's data defines by name, or null.</summary>
    public static vq.SpotPos? GetSpotPos(string spot_name)
        => s_instance.OrNull()?.fieldSetting is { } field ? Tables?.GetSpot(field.fieldName, spot_name) : null;

    // --- Ids. Those below 100 belong to the objects and effects of the skill preview.

    const uint FirstLiveId = 100;

    public static bool isSimulObject(uint objectId) => objectId < FirstLiveId;
    public static bool isSimulEffect(uint effectId) => effectId < FirstLiveId;

    /// <summary>Returns the parent for the model of this object. Objects of a skill preview have a parent of their
    /// own.</summary>
    public Transform RootOf(uint id) => (id < FirstLiveId ? simulateRoot : broot)!;

    // --- Whether to load a player's effects in advance

    public bool IsPreLoadStage() => CurrentStage?.STAGE_TYPE is "PVP" or "PVP2" or "GUILD_WAR";

    public bool CheckPreLoad(uint playerId) => IsPreLoadStage() || getUnitAnimType != "town" && playerId == this.playerId;

    static rk.Stage? CurrentStage => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE;

    // --- Effects in the HUD, and the places where they appear

    public Dictionary<string, C> uiTag2Context() => UItag2Context;

    public Transform? GetShortCut(string name)
        => name == "-" ? mainCamera.OrNull()?.Transform : uiCache.uiShortcuts.GetValueOrDefault(name).OrNull();

    public Transform? GetShortCut(ushort i) => BattleProvider.GetPivotString(i) is { } name ? GetShortCut(name) : null;
}
