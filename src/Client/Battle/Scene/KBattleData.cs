namespace Larkfield;

/// <summary>The client's state of one field: its objects, players and effects, and the connection to its
/// server.</summary>
public partial class KBattleData(KBattleScript script) : IDisposable
{
    /// <summary>The lifetime of the field. When it ends, the lifetimes of the field's units and effects end
    /// too.</summary>
    public readonly IXContext fieldContext = new XContext();

    public readonly KBattleScript script = script;
    public KBattleNetConnect? net;
    public bool setupUI;
    public float defaultTimeScale = 1;

    /// <summary>The hero that the player controls.</summary>
    public ZUnitObject? selectedUnitObject;
    public IXContext? currentTargetContext;

    // `myPlayerInfo` is the player himself, `mobPlayerInfo` an imaginary player who owns all monsters.
    public PlayerInfo myPlayerInfo = new();
    public PlayerInfo mobPlayerInfo = new();

    public readonly Dictionary<uint, PlayerInfo> playerId2Units = [];
    public readonly Dictionary<uint, IDisplayObject> vobjects = [];
    public readonly Dictionary<uint, IXContext> effects2 = [];
    public readonly Dictionary<uint, List<PlayerInfo>> camp2Players = [];
    public readonly Dictionary<uint, ZUnitObject> campBoss = [];

    public uint currentCampId;
    public int currentPartyId;

    /// <summary>The id of the player's party, for finding its other members. Without a party it is `int.MaxValue`,
    /// because 0 would match all units that have no party either.</summary>
    public int currentPartyId_NoZero = int.MaxValue;

    public byte stepCount;
    public event EventManager.VoidDelegate? onStepCountChanged;

    /// <summary>The number of the stage's current step. Assigning it notifies the listeners, even if the value is
    /// unchanged.</summary>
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

    /// <summary>Enumerates a player's units directly from `vobjects`, which must not change meanwhile.</summary>
    public IEnumerable<ZUnitObject> GetUnitsByPlayerId(uint playerId)
        => vobjects.Values.OfType<ZUnitObject>().Where(unit => unit.playerId == playerId);

    /// <summary>Stores an effect's context under its id until the context ends. If the id is taken, ends the new
    /// context and throws.</summary>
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
