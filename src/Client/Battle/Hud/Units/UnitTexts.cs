namespace Larkfield;

/// <summary>Shows a value of the unit: a stat, the health in percent ("HP_RATIO"), or a field of its data.</summary>
public class XUIHeroUILabel : XUIDeferredHeroElement
{
    public string nameOfField = "";

    /// <summary>The format string, with {0} for the value. If empty, the value is shown as it is.</summary>
    public string format = "";

    protected override void Bind(ZUnitObject x)
    {
        if (nameOfField == "HP_RATIO")
        {
            var ratio = Own(x.GetExpression("HP/HP_MAX"));
            Follow(ratio, () => Redraw(ratio.ex.Eval().ToString("0.#%")));
        }
        else if (x.GetValueByKeyName(nameOfField) is { } stat)
            Follow(stat, () => Redraw(stat.value.ToString()));
        else
            Redraw(TryReadField(x.x, nameOfField, out var text) ? text : "");
    }

    void Redraw(string text) => ShowText(format == "" ? text : string.Format(format, text));
}

/// <summary>Shows a text that contains formulas over the unit's stats. Unknown stat names evaluate to -1.</summary>
public class XUIHeroStat : XUIHeroElement
{
    public string statName = "";

    public override void OnSetHero(ZUnitObject x)
    {
        if (!GetComponent<Label>().Alive())
            return;
        Clear();
        var read = new HashSet<IZValue>();
        var text = new VLStringWithExpression(statName).Bind(name =>
        {
            if (x.GetValueByKeyName(name) is not { } stat)
                return VLExpression.BindConstant(-1);
            read.Add(stat);
            return stat;
        });
        Follow(Own(new VLExNotify<VLStringWithExpression>(text, read)), () => ShowText(text.ToString()));
    }
}

/// <summary>Shows a text that the server sets on the unit, such as a boss's phase. Empty if the unit has no such
/// text.</summary>
public class XUIHeroTextSlot : XUIHeroElement
{
    public string key = "";

    public override void OnSetHero(ZUnitObject x)
    {
        Clear();
        Action redraw = () => ShowText(x.text.GetValueOrDefault(key) ?? "");
        x.TextSet += redraw;
        del += () => x.TextSet -= redraw;
        redraw();
    }
}

/// <summary>A line of a name plate. Shows a stat, a field of the unit's info record or one of the unit's texts in the
/// `TextMesh` or label on this object.</summary>
public class XUIHeroTextMesh : XUIHeroElement
{
    public enum CHANGED_TYPE { NONE, ON_GUILD_CHANGED, ON_TITLE_CHANGED }

    /// <summary>The key of the option that shows names above heads. Its value is 0 if they are hidden.</summary>
    public const string ShowNamesKey = "MINIMAP_SHOW_NAME";

    // The texts above heads that the setting `ShowNamesKey` shows or hides.
    static readonly HashSet<XUIHeroTextMesh> meshes = [];

    public string nameOfField = "";

    /// <summary>The kind of change to the unit after which this line of the name plate is redrawn.</summary>
    public CHANGED_TYPE ChangeType;
    public bool toggleDisplay;

    [ResetAt(Moment.Exit)]
    static void Reset() => meshes.Clear();

    public static void SetDisplay(bool isShown)
    {
        // Remove destroyed labels. Those that were never active don't remove themselves.
        meshes.RemoveWhere(mesh => !mesh.Alive());
        foreach (var mesh in meshes.ToArray())
            mesh.Object.SetActive(isShown);
    }

    public override void OnSetHero(ZUnitObject x)
    {
        Clear();
        Action redraw = () => Redraw(x);
        if (ChangeType == CHANGED_TYPE.ON_GUILD_CHANGED)
        {
            x.AddGuildChanged(redraw);
            del += () => x.RemoveGuildChanged(redraw);
        }
        else if (ChangeType == CHANGED_TYPE.ON_TITLE_CHANGED)
        {
            x.AddTitleChanged(redraw);
            del += () => x.RemoveTitleChanged(redraw);
        }
        if (ChangeType == CHANGED_TYPE.NONE && x.GetValueByKeyName(nameOfField) is { } stat)
            Follow(stat, redraw.Invoke);
        else
            redraw();
        if (toggleDisplay)
            FollowSwitch();
    }

    void FollowSwitch()
    {
        meshes.Add(this);
        del += () => meshes.Remove(this);
        Object.SetActive(KeyValueStore.GetInt(ShowNamesKey, 1) != 0);
    }

    void Redraw(ZUnitObject x)
    {
        if (x.GetValueByKeyName(nameOfField)?.value.ToString() is not { } text
            && !TryReadField(x.x, nameOfField, out text) && !x.text.TryGetValue(nameOfField, out text))
            return;
        GetComponent<TextMesh>().OrNull()?.text = text;
        ShowText(text);
        Object.Parent.OrNull()?.GetComponent<AlignPosition>().OrNull()?.Reposition();
    }
}
