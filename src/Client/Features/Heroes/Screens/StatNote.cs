namespace Larkfield;

/// <summary>Explains on a label what a stat does in a fight. The stats come from the nearest DataMapper
/// above.</summary>
public class StatNote : Component
{
    /// <summary>`Formula` may contain stat names and "LV", the hero's level. Its result, as an integer, replaces {0} in
    /// `Format`.</summary>
    public string Formula = "", Format = "";

    DataMapper? stats;

    protected override void OnEnabled()
    {
        stats = GetComponentAbove<DataMapper>();
        if (stats.Alive())
            stats.addEvent(Show);
        Show();
    }

    protected override void OnDisabled() => stats.OrNull()?.removeEvent(Show);

    void Show()
    {
        if (stats.OrNull()?.getData<rk.UnitStatInfo>() is not { } shown || GetComponent<Label>() is not { } label)
            return;
        var level = MainDataManager.unitMgr?.MAIN_UNIT?.LEVEL ?? 1;
        label.text = rk.Texts.Fill(Format, StatArithmetic.Evaluate(Formula,
            name => name == "LV" ? level : name == "HP_MAX" ? shown.HP_MAX : shown.getVal(name)));
    }
}
