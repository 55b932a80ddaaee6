namespace Larkfield;

/// <summary>A stat of the unit that the player currently controls, or 0 if there is none.</summary>
public class ZValueOfCurrentUnit : IZValue
{
    static readonly Dictionary<string, ZValueOfCurrentUnit> dic = [];

    readonly string name;
    ZValue? zvalue;

    public event eventChangedZ_t? eventChanged;

    ZValueOfCurrentUnit(string name)
    {
        this.name = name;
        SetObject();
    }

    /// <summary>Returns the shared instance for a stat name. Instances are kept until the program exits.</summary>
    public static ZValueOfCurrentUnit GetValue(string name)
        => dic.TryGetValue(name, out var proxy) ? proxy : dic[name] = new(name);

    public static void SetChangedSelectedUnit()
    {
        // Go through a copy, because a listener may add an instance to `dic`.
        foreach (var proxy in dic.Values.ToArray())
            proxy.SetObject();
    }

    [ResetAt(Moment.Exit)]
    static void Forget() => dic.Clear();

    void SetObject()
    {
        if (zvalue != null)
            zvalue.eventChanged -= OnChanged;
        zvalue = KBattleScript.getSelectedUnitObject()?.GetValueByKeyName(name);
        if (zvalue == null)
            return;
        zvalue.eventChanged += OnChanged;
        OnChanged();
    }

    void OnChanged() => eventChanged?.Invoke();

    public float Eval(keyFinder_t? finder) => zvalue?.Eval(finder) ?? 0;
    public IVLExpressionNode Bind(keyFinder_t? finder) => this;
    public IEnumerable<IVLExpressionNode> getUnbound() => [];
}
