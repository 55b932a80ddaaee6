using System.Runtime.InteropServices;

namespace Larkfield;

/// <summary>A formula, and the values that it depends on so far.</summary>
public record struct PrebindEquation(VLExpression ex, HashSet<IZValue>? h);

// A unit's stats, and formulas over them. In a formula a plain name is a stat of this unit, "c.HP" one of the unit
// that the player controls, and "t.HP" one of the target. Names that are no stats count as 0.
public partial class ZUnitObject
{
    const string CurrentUnitPrefix = "c.", TargetPrefix = "t.";

    public delegate void onSelectedEvent(bool selected);

    public readonly Dictionary<ushort, ZValue> zValuesByNo = [];
    public readonly Dictionary<ushort, ZExpire> expiresTags = [];

    /// <summary>The stats that are asked for often. Null for preview units, which have no stats.</summary>
    public ZValue? F_MOVE_SPEED, HP, HP_MAX;
    public VLExNotify<VLExpression>? hpRatio;

    /// <summary>The experience of a camp's boss, in fields where teams gain levels; null for all others.</summary>
    public VLExNotify<VLExpression>? expRatio;
    public bool isBoss, isElite;

    ZValue? _level, _exp, _point;
    readonly Listeners<Action<ushort, long>> onStatChanged = new();

    /// <summary>Raised, with false, whenever HP changes and is 0 in whole units.</summary>
    public event onSelectedEvent? OnDeadEvent;

    /// <summary>Whether the unit has died. Follows changes of HP only: a unit that arrives with HP 0 is not
    /// dead.</summary>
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

    // Returns false when the stat table has no such number.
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

    /// <summary>Sets a stat from the server, in thousandths. Its listeners are called even when the value stays the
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
        foreach (var (no, stat) in zValuesByNo.ToArray())   // a listener may look up a stat that the unit lacks so far
            NotifyStatChanged(no, stat.milliValue);
    }

    void NotifyStatChanged(ushort no, long milliValue)
    {
        foreach (var listener in onStatChanged.Snapshot)
            listener(no, milliValue);
    }

    static ushort? StatNo(string name)
        => BattleProvider.Current is { } tables && tables.statNameToStatNo.TryGetValue(name, out var no) ? no : null;

    /// <summary>The stat of a name; null when the name is no stat. One that the server has not sent yet is made with
    /// the value 0.</summary>
    public ZValue? GetValueByKeyName(string name) => StatNo(name) is { } no
        ? CollectionsMarshal.GetValueRefOrAddDefault(zValuesByNo, no, out _) ??= new(name, 0)
        : null;

    /// <summary>The running time of the stat of a name, such as a buff's; null when the name is no stat.</summary>
    public ZExpire? GetExpireTagValue(string name) => StatNo(name) is { } no ? GetExpireTag(no) : null;

    public ZExpire GetExpireTag(ushort no)
        => CollectionsMarshal.GetValueRefOrAddDefault(expiresTags, no, out _) ??= new();

    // --- Formulas

    /// <summary>A formula over this unit's own stats. It knows no prefixes.</summary>
    public VLExNotify<VLExpression> GetExpression(string e) => Observe(e, GetValueByKeyName);

    /// <summary>A formula over this unit ("c." and plain names) and its target ("t.").</summary>
    public VLExNotify<VLExpression> GetExpression2(string e) => Observe(e, name => name.StartsWith(TargetPrefix)
        ? new TargetValue(this, name[TargetPrefix.Length..])
        : GetValueByKeyName(Without(CurrentUnitPrefix, name)));

    static VLExNotify<VLExpression> Observe(string e, Func<string, IZValue?> find)
    {
        HashSet<IZValue> watched = [];
        return new(new(e, name => Watch(find(name), watched) ?? new ZValue("", 0)), watched);
    }

    /// <summary>Binds the "c." names only. A widget does this once, and binds the rest to each unit that it
    /// shows.</summary>
    public static PrebindEquation PreBindForSelectUnit(VLExpression ex)
    {
        HashSet<IZValue> watched = [];
        var bound = ex.Bind(name => Watch(FindCurrentUnitValue(name), watched));
        return new(bound, watched.Count > 0 ? watched : null);
    }

    /// <summary>Binds names that begin with "c." to the controlled unit, and all other names to this unit. Adds the
    /// values that it finds to `h`.</summary>
    public VLExpression BindEquationWithCaster(VLExpression ex, HashSet<IZValue> h) => ex.Bind(name =>
    {
        var found = FindCurrentUnitValue(name) ?? GetValueByKeyName(Without(TargetPrefix, name));
        return Watch(found, h) ?? VLExpression.BindConstant(0);
    });

    /// <summary>Binds a formula. It doesn't change `pre`, which is shared by all units that the formula is bound
    /// to.</summary>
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

    /// <summary>A stat of a unit's target; -1 without a target.</summary>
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
