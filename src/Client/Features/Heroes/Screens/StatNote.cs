namespace Larkfield;

/// <summary>Says on a label what a stat does in a fight. The label stands below the DataMapper of the stats.</summary>
public class StatNote : Component
{
    /// <summary>A formula of stat names and "LV", the hero's level. Its whole part is {0} in the format.</summary>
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
