namespace Larkfield;

/// <summary>The client's state of one field: its objects, players and effects, and the connection to its
/// server.</summary>
public partial class KBattleData(KBattleScript script) : IDisposable
{
    /// <summary>The context of the field. Everything in it ends with that.</summary>
    public readonly IXContext fieldContext = new XContext();

    public readonly KBattleScript script = script;
    public KBattleNetConnect? net;
    public bool setupUI;
    public float defaultTimeScale = 1;

    /// <summary>The hero that the player controls.</summary>
    public ZUnitObject? selectedUnitObject;
    public IXContext? currentTargetContext;

    // These two are empty placeholders until the player's first unit and the first monster have come.
    public PlayerInfo myPlayerInfo = new();
    public PlayerInfo mobPlayerInfo = new();

    public readonly Dictionary<uint, PlayerInfo> playerId2Units = [];
    public readonly Dictionary<uint, IDisplayObject> vobjects = [];
    public readonly Dictionary<uint, IXContext> effects2 = [];
    public readonly Dictionary<uint, List<PlayerInfo>> camp2Players = [];
    public readonly Dictionary<uint, ZUnitObject> campBoss = [];

    public uint currentCampId;
    public int currentPartyId;

    /// <summary>The player's party. Never 0, so that units without a party don't count as the party of a player who has
    /// none.</summary>
    public int currentPartyId_NoZero = int.MaxValue;

    public byte stepCount;
    public event EventManager.VoidDelegate? onStepCountChanged;

    /// <summary>Setting it tells the listeners, also when the value stays.</summary>
    public byte STEP_COUNT
    {
        get => stepCount;
        set
        {
            stepCount = value;
            Guard.Tell(onStepCountChanged, listener => listener());
        }
    }

    public bool IsSelectedUnit(uint objID) => selectedUnitObject?.x.ObjId == objID;

    public IDisplayObject? GetDisplayObject(uint id) => vobjects.GetValueOrDefault(id);

    /// <summary>The units of a player. Goes through `vobjects` as it is enumerated, so that mustn't change
    /// meanwhile.</summary>
    public IEnumerable<ZUnitObject> GetUnitsByPlayerId(uint playerId)
        => vobjects.Values.OfType<ZUnitObject>().Where(unit => unit.playerId == playerId);

    /// <summary>Keeps the context under the id until it ends. If the id is taken, the earlier effect stays, the new one
    /// is ended, for nothing could close it later, and the call throws.</summary>
    public void RegisterEffectContext(uint effectId, IXContext context)
    {
        if (!effects2.TryAdd(effectId, context))
        {
            context.setEnd();
            throw new InvalidOperationException($"Effect {effectId} is open already");
        }
        context.onEnd(() => effects2.Remove(effectId));
    }

    public void ExpireEffectContext(uint effectId)
    {
        if (effects2.Remove(effectId, out var context))
            context.setEnd();
    }

    public void Dispose()
    {
        net?.Close();
        net = null;
        ISkillContextEndCheck[] contexts = [.. effects2.Values, .. vobjects.Values];
        foreach (var context in contexts)
            Guard.Run(context.setEnd);
    }
}
