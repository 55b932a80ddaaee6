namespace Larkfield;

/// <summary>Previews the result of a forge action: the new item, and the old and new value of each stat that
/// changes.</summary>
public class ForgeForecast : Component
{
    const int MostLines = 4;

    public DataMapper? result;

    /// <summary>Three columns of text, with one line for each stat.</summary>
    public Label? names, before, after;

    public void Show(rk.UserItem now, rk.UserItem expected)
    {
        result.OrNull()?.setData(expected);
        var lines = expected.ITEM_SEQ == 0 ? [] : Lines(now, expected).Take(MostLines).ToList();
        Write(names, lines.Select(line => line.Name));
        Write(before, lines.Select(line => line.Before));
        Write(after, lines.Select(line => WeftText.EncodeColor($"→   {line.After}", Look.ColorOfChange(line.Change))));
    }

    static IEnumerable<(string? Name, string Before, string After, int Change)> Lines(rk.UserItem now, rk.UserItem expected)
    {
        if (now.Row.GRADE != expected.Row.GRADE)
            yield return (L.T("등급"), now.Row.DP_GRADE, expected.Row.DP_GRADE, expected.Row.GRADE - now.Row.GRADE);
        if (now.LEVEL != expected.LEVEL)
            yield return (L.T("레벨"), $"{now.LEVEL}", $"{expected.LEVEL}", expected.LEVEL - now.LEVEL);
        if (now.TIER != expected.TIER)
            yield return (L.T("강화"), now.TIER_WITH_ZERO, expected.TIER_WITH_ZERO, expected.TIER - now.TIER);
        if (now.FUSION_LV != expected.FUSION_LV)
            yield return (L.T("융합"), now.FUSION_LV == 0 ? "-" : now.DP_FUSION_LV, expected.DP_FUSION_LV,
                expected.FUSION_LV - now.FUSION_LV);
        foreach (var option in expected.ALL_OPTIONS)
        {
            var old = now.ALL_OPTIONS.Find(other => other.ITEM_OPT_TYPE_IDX == option.ITEM_OPT_TYPE_IDX);
            yield return (option.OPT_NAME, old?.OPT_VALUE_DP ?? "-", option.OPT_VALUE_DP,
                option.OPT_VALUE - (old?.OPT_VALUE ?? 0));
        }
    }

    static void Write(Label? column, IEnumerable<string?> lines)
    {
        if (column.Alive())
            column.text = string.Join('\n', lines);
    }
}
