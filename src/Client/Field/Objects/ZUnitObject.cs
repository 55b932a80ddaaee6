namespace Larkfield;

[UnusedHere]
public class ZUnitInfo : vq.VMsgUnitInfo;

/// <summary>A hero, monster or NPC in the field. The battle scene updates it from server messages; the HUD and the
/// camera use its values and events. This file contains its construction and identity.</summary>
public partial class ZUnitObject : ZObject, IVObjectForCameraEx, ITargetableObject
{
    /// <summary>The names of the units' animation sets.</summary>
    public const string C_TOWN = "town", C_SIMPLE = "simple", C_BATTLE = "battle";

    const string TitleKey = "Title";

    /// <summary>The server message that created the unit. It is updated with the data of later messages.</summary>
    public readonly vq.VMsgUnitInfo x;
    public readonly PlayerInfo playerInfo;
    public readonly IKBattleScript testXB;
    public readonly ZManagedUnitGameObject mgoUnit;
    public readonly vq.JobConfigSet jobConfigSet;
    public readonly bool _isNpc, isSimulateObject;
    public bool isLocalSound = true;

    /// <summary>Whether the player currently can't control the unit's movement.</summary>
    public bool immovable;

    public readonly Dictionary<string, string> text = [];

    /// <summary>The unit's skills by slot, or null until the server sends the first one.</summary>
    public SortedDictionary<int, ZSkillInfo>? skills;

    /// <summary>The cooldowns in seconds that were left when the server closed the slots of skills, by skill group. A
    /// cooldown continues when the server opens the slot again.</summary>
    public Dictionary<int, float>? remains;

    // If there are too many units to show them all, the scene prefers those with a higher `showPrioirty`.
    public int showPrioirty, basePriority, tempPriority, showHelper;
    public double showHideStartTime;

    readonly Listeners<Action> onGuildChanged = new(), onTitleChanged = new();
    rk.Monster? mobInfo;

    public uint getId => x.ObjId;
    public int mobIdx => x.MOB_IDX;
    public bool isFlying => x.IS_FLYING;
    public float detectRadiusOnManual => x.DETECT_RADIUS_ON_AUTOMODE / 1000f;

    /// <summary>The unit's row in the monster table, or an empty record if the unit isn't a monster.</summary>
    public rk.Monster MOB_INFO => mobInfo ??= MainDataProvider.getMonsterProvider()?.getInfo(x.MOB_IDX) ?? new();

    public ZUnitObject(IKBattleScript v, vq.VMsgUnitInfo x, ZManagedUnitGameObject mgo, PlayerInfo playerInfo,
        bool isNPC, bool isSimulateObject) : base(v, mgo, x.PosL, x.PosL.Point.ToWorldPosition())
    {
        this.x = x;
        this.playerInfo = playerInfo;
        this.isSimulateObject = isSimulateObject;
        testXB = v;
        mgoUnit = mgo;
        playerId = x.PlayerId;
        _isNpc = isNPC;
        jobConfigSet = BattleProvider.Current?.GetJobConfig(x.HERO_IDX)
            ?? new() { CAMERA_WALK_BACK_VIEW = new(), CAMERA_WALK_QUARTER_VIEW = new(), TARGETING_EFFECTS = [] };
        onEnd(() => target = null);
        InitMovement();

        if (!v.Alive() || v.fieldSetting is not { } field)
            return;
        ChooseUnitSettings(field);
        InitCamera();
        if (isSimulateObject)
            return;
        InitStats();
        UpdateTitleText();
        SetDisplayRotation(destQ);
        Decorate(field.cameraConfig);
    }

    /// <summary>Creates a unit and its visual object. Returns null if the tables don't contain the unit's `HERO_IDX`.
    /// The parameter `highQuality` has no effect.</summary>
    public static ZUnitObject? CreateUnitEx2(bool alwaysHighQuaility, IKBattleScript bs, vq.VMsgUnitInfo x,
        PlayerInfo playerInfo, bool realize, bool highQuality, bool isLocalSound)
    {
        if (BattleProvider.Current?.GetJobConfig(x.HERO_IDX) is not { } config)
        {
            Log.Error($"CRASHED : config is null [{x.HERO_IDX}]");
            return null;
        }
        x.GuildName = BracketGuildName(x.GuildName);
        var model = config.MODEL_IDX_NAME != 0 ? config.MODEL_IDX_NAME : config.JOB_IDX;
        var identity = new ObjectIdInfo { id = x.ObjId, playerId = x.PlayerId, self = x.PlayerId == bs.playerId };
        var mgo = ZManagedUnitGameObject.CreateUnitDisplay4(alwaysHighQuaility,
            $"UNIT {x.PlayerId} {x.ObjId} {x.HERO_IDX}", isLocalSound ? SoundSetType.LOCAL : SoundSetType.REMOTE,
            model, ShownEquipment(x, x.ITEM_IDX), ShownRide(x, x.RIDING), bs.broot, bs, identity, realize, false);
        var isNPC = x.USER_SEQ == 0 && x.CampIndex == bs.campIndex;
        return new(bs, x, mgo, playerInfo, isNPC, false) { isLocalSound = isLocalSound };
    }

    /// <summary>Creates a unit for a skill preview. It has no stats, name plate, HP bar or minimap marker.</summary>
    public static ZUnitObject CreateUnitSimulate(ZManagedUnitGameObject mgo, IKBattleScript bs, vq.VMsgUnitInfo x)
        => new(bs, x, mgo, new(), true, true);

    // --- Equipment of other players, which the player can hide in the options

    internal static bool IsEquipmentHidden(vq.VMsgUnitInfo unit)
        => unit.USER_SEQ > 0 && unit.USER_SEQ != Session.vsession?.userInfo?.USER_SEQ
            && GameOptionController.GetShowOtherEquipOption() == "OFF";

    internal static int[] ShownEquipment(vq.VMsgUnitInfo unit, int[]? items)
        => IsEquipmentHidden(unit) && MainDataProvider.getHeroProvider() is { } heroes
            ? Array.ConvertAll(HeroProvider.getDrawingParts(), part => heroes.getDefaultItem(unit.HERO_IDX, part))
            : items ?? [];

    internal static int ShownRide(vq.VMsgUnitInfo unit, int ride)
        => ride > 0 && IsEquipmentHidden(unit) ? ItemProvider.DEFAULT_RIDE : ride;

    // --- Texts in the unit's labels, such as its guild and title

    internal static string BracketGuildName(string? name) => string.IsNullOrEmpty(name) ? "" : $"<{name}>";

    internal void UpdateTitleText() => text[TitleKey] =
        x.TITLE_IDX > 0 && MainDataProvider.getTitleProvider()?.getInfo(x.TITLE_IDX) is { } title
            ? $"★{title.TITLE_NAME}"
            : "";

    public void AddGuildChanged(Action listener) => onGuildChanged.Add(listener);
    public void RemoveGuildChanged(Action listener) => onGuildChanged.Remove(listener);
    public void NotifyGuildChanged() => Notify(onGuildChanged);
    public void AddTitleChanged(Action listener) => onTitleChanged.Add(listener);
    public void RemoveTitleChanged(Action listener) => onTitleChanged.Remove(listener);
    public void NotifyTitleChanged() => Notify(onTitleChanged);

    static void Notify(Listeners<Action> listeners)
    {
        foreach (var listener in listeners.Snapshot)
            listener();
    }

    /// <summary>Sets the text that replaces the placeholder `${key}` in the unit's labels. An empty value changes
    /// nothing.</summary>
    public void SetText(string key, string? value)
    {
        if (string.IsNullOrEmpty(value))
            return;
        text[key] = value;
        TextSet?.Invoke();
    }

    public event Action? TextSet;

    /// <summary>Replaces the first placeholder, such as "${Title}", with the unit's text for that key.</summary>
    public string TranslateText(string s)
    {
        var start = s.IndexOf("${", StringComparison.Ordinal);
        var end = start < 0 ? -1 : s.IndexOf('}', start);
        if (end < 0)
            return s;
        var key = s[(start + 2)..end];
        if (!text.TryGetValue(key, out var value))
            Log.Error($"No Key {key}");
        return s[..start] + value + s[(end + 1)..];
    }

    public string TranslateString(string name) => name;

    /// <summary>Makes the HUD update all skill buttons of the unit.</summary>
    public void NotifySkills()
    {
        if (skills == null)
            return;
        foreach (var skill in skills.Values)
            skill.NotiFy();
    }

    // --- Visibility

    /// <summary>Sets how important it is to show this unit when there are too many. Returns whether `showPrioirty` has
    /// changed.</summary>
    public bool SetBaseShowPriority(int priority)
    {
        var before = showPrioirty;
        basePriority = priority;
        showPrioirty = Math.Max(tempPriority, priority);
        return showPrioirty != before;
    }

    public void SetTempPriority(int priority) => basePriority = showPrioirty = priority;
}
