using System.Runtime.InteropServices;

namespace Larkfield;

/// <summary>A formula in which some names are already bound to stats. `h` contains these stats, so that the caller can
/// watch them for changes.</summary>
public record struct PrebindEquation(VLExpression ex, HashSet<IZValue>? h);

// A unit's stats and the formulas that use them. In a formula, "HP" is a stat of this unit, "c.HP" a stat of the unit
// that the player controls, and "t.HP" a stat of the target. Unknown names count as 0.
public partial class ZUnitObject
{
    const string CurrentUnitPrefix = "c.", TargetPrefix = "t.";

    public delegate void onSelectedEvent(bool selected);

    public readonly Dictionary<ushort, ZValue> zValuesByNo = [];
    public readonly Dictionary<ushort, ZExpire> expiresTags = [];

    /// <summary>Direct references to frequently used stats. Null for preview units, which have no stats.</summary>
    public ZValue? F_MOVE_SPEED, HP, HP_MAX;
    public VLExNotify<VLExpression>? hpRatio;

    /// <summary>A team's experience in a match, as a fraction of what its next level needs. Only the team's boss has
    /// it.</summary>
    public VLExNotify<VLExpression>? expRatio;
    public bool isBoss, isElite;

    ZValue? _level, _exp, _point;
    readonly Listeners<Action<ushort, long>> onStatChanged = new();

    /// <summary>Raised when the unit's HP has reached 0. The argument has no meaning and is always `false`.</summary>
    public event onSelectedEvent? OnDeadEvent;

    /// <summary>Whether the unit has died. It is updated only when HP changes, so a unit that is created with HP 0
    /// doesn't count as dead.</summary>
    public bool isDead { get; set; }

    public ZValue LEVEL => _level ??= new(nameof(LEVEL), 1000);
    public ZValue EXP => _exp ??= new(nameof(EXP), 0);
    public ZValue POINT => _point ??= new(nameof(POINT), 0);

    void InitStats()
    {
        foreach (var (no, milliValue) in x.Stats ?? [])
            if (!AddStat(no, milliValue))
                Log.Warning($"Unit {x.ObjId} has the unknown stat {no}");
        x.Stats = null;
        x.Floats = null;
        x.Ints = null;
        x.Booleans = null;
        x.Effects = null;

        F_MOVE_SPEED = GetValueByKeyName("F_MOVE_SPEED");
        isBoss = GetValueByKeyName("B_MON")?.value > 0;
        isElite = GetValueByKeyName("E_MON")?.value > 0;
        hpRatio = GetExpression("HP/HP_MAX");
        HP = GetValueByKeyName("HP");
        HP_MAX = GetValueByKeyName("HP_MAX");
        if (HP != null)
            HP.eventChanged += CheckDeath;
    }

    // Creates the unit's stat with the number `no`. Returns false if the stat table doesn't contain this number.
    bool AddStat(ushort no, long milliValue)
    {
        if (!BattleProvider.IsStatNo(no))
            return false;
        zValuesByNo[no] = new(BattleProvider.GetStatName(BattleProvider.GetStatIDxFromStatNo(no)), milliValue);
        return true;
    }

    void CheckDeath()
    {
        isDead = HP!.value == 0;
        if (isDead)
            OnDeadEvent?.Invoke(false);
    }

    /// <summary>Sets a stat to a value from the server, in thousandths. Calls the listeners even if the value is the
    /// same.</summary>
    public void SetStatMilliValue(ushort no, long milliValue)
    {
        if (zValuesByNo.TryGetValue(no, out var stat))
            stat.milliValue = milliValue;
        else if (!AddStat(no, milliValue))
            return;
        NotifyStatChanged(no, milliValue);
    }

    public void AddStatChangeEvent(Action<ushort, long> listener) => onStatChanged.Add(listener);
    public void RemoveStatChangeEvent(Action<ushort, long> listener) => onStatChanged.Remove(listener);

    public void NotifyAllStat()
    {
        // Uses a copy, because a listener can add a stat merely by reading it.
        foreach (var (no, stat) in zValuesByNo.ToArray())
            NotifyStatChanged(no, stat.milliValue);
    }

    void NotifyStatChanged(ushort no, long milliValue)
    {
        foreach (var listener in onStatChanged.Snapshot)
            listener(no, milliValue);
    }

    static ushort? StatNo(string name)
        => BattleProvider.Current is { } tables && tables.statNameToStatNo.TryGetValue(name, out var no) ? no : null;

    /// <summary>Returns a stat by name, or null for an unknown name. A stat that the server hasn't sent yet is created
    /// with the value 0.</summary>
    public ZValue? GetValueByKeyName(string name) => StatNo(name) is { } no
        ? CollectionsMarshal.GetValueRefOrAddDefault(zValuesByNo, no, out _) ??= new(name, 0)
        : null;

    /// <summary>Returns the start and end time of a temporary stat, such as a buff, or null for an unknown
    /// name.</summary>
    public ZExpire? GetExpireTagValue(string name) => StatNo(name) is { } no ? GetExpireTag(no) : null;

    public ZExpire GetExpireTag(ushort no)
        => CollectionsMarshal.GetValueRefOrAddDefault(expiresTags, no, out _) ??= new();

    // --- Formulas

    /// <summary>Creates a formula whose variables are the stats of this unit.</summary>
    public VLExNotify<VLExpression> GetExpression(string e) => Observe(e, GetValueByKeyName);

    /// <summary>Creates a formula whose variables are stats: "HP" or "c.HP" is a stat of this unit, and "t.HP" a stat
    /// of its target.</summary>
    public VLExNotify<VLExpression> GetExpression2(string e) => Observe(e, name => name.StartsWith(TargetPrefix)
        ? new TargetValue(this, name[TargetPrefix.Length..])
        : GetValueByKeyName(Without(CurrentUnitPrefix, name)));

    static VLExNotify<VLExpression> Observe(string e, Func<string, IZValue?> find)
    {
        HashSet<IZValue> watched = [];
        return new(new(e, name => Watch(find(name), watched) ?? new ZValue("", 0)), watched);
    }

    /// <summary>Replaces each variable of a formula whose name begins with "c." by that stat of the player's current
    /// hero.</summary>
    public static PrebindEquation PreBindForSelectUnit(VLExpression ex)
    {
        HashSet<IZValue> watched = [];
        var bound = ex.Bind(name => Watch(FindCurrentUnitValue(name), watched));
        return new(bound, watched.Count > 0 ? watched : null);
    }

    /// <summary>Replaces the names in a formula with values of this unit or, if they begin with "c.", of the player's
    /// unit. Adds the values to `h`, so that the caller can watch them.</summary>
    public VLExpression BindEquationWithCaster(VLExpression ex, HashSet<IZValue> h) => ex.Bind(name =>
    {
        var found = FindCurrentUnitValue(name) ?? GetValueByKeyName(Without(TargetPrefix, name));
        return Watch(found, h) ?? VLExpression.BindConstant(0);
    });

    /// <summary>Returns the formula `pre`, completed with the stats of this unit. `pre` itself doesn't change, because
    /// other units use it too.</summary>
    public PrebindEquation BindEquationWithCaster2(PrebindEquation pre)
    {
        HashSet<IZValue> watched = [];
        var bound = BindEquationWithCaster(pre.ex, watched);
        if (watched.Count == 0)
            return new(bound, pre.h);
        watched.UnionWith(pre.h ?? []);
        return new(bound, watched);
    }

    static IZValue? FindCurrentUnitValue(string name)
        => name.StartsWith(CurrentUnitPrefix) ? ZValueOfCurrentUnit.GetValue(name[CurrentUnitPrefix.Length..]) : null;

    static string Without(string prefix, string name) => name.StartsWith(prefix) ? name[prefix.Length..] : name;

    static IZValue? Watch(IZValue? value, HashSet<IZValue> watched)
    {
        if (value != null)
            watched.Add(value);
        return value;
    }

    /// <summary>The value of one stat of the unit's target, such as its health. It is -1 while there is no
    /// target.</summary>
    public class TargetValue : IZValue
    {
        readonly ZUnitObject caster;
        readonly string key;
        ZUnitObject? target;
        IZValue? value;

        public event eventChangedZ_t? eventChanged;

        public TargetValue(ZUnitObject caster, string key)
        {
            this.caster = caster;
            this.key = key;
            caster.eventTargetChanged += OnTargetChanged;
            OnTargetChanged();
        }

        void OnTargetChanged()
        {
            if (caster.target == target)
                return;
            if (value != null)
                value.eventChanged -= OnChangedValue;
            target = caster.target;
            value = target?.GetValueByKeyName(key);
            if (value != null)
                value.eventChanged += OnChangedValue;
            OnChangedValue();
        }

        void OnChangedValue() => eventChanged?.Invoke();

        public float Eval(keyFinder_t? finder) => value?.Eval(finder) ?? -1;
        public IVLExpressionNode Bind(keyFinder_t? finder) => this;
        public IEnumerable<IVLExpressionNode> getUnbound() => [];
    }
}
