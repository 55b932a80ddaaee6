using System.Globalization;

namespace Larkfield;

/// <summary>Provides the balancing settings of the game. Each load copies most of them to the fields of
/// `GlobalSetting`. Use the methods here for settings whose key is composed at run time.</summary>
public class SettingProvider : DataProvider<rk.Setting>
{
    const int DefaultTeam = 3;

    /// <summary>The current settings. Loading the table SETTING again updates this object, so a setting that is missing
    /// in the new table keeps its value.</summary>
    public static rk.GlobalSettingStruct GlobalSetting;

    Dictionary<string, rk.Setting> dic = [];
    readonly Dictionary<string, HashSet<string>?> dicKeyUpperStrings = [];
    readonly Dictionary<string, int> teamTypeMaxUnitDic = [];

    static SettingProvider() => GlobalSetting = new();

    // Otherwise, tests of a client with few tables would depend on the tables of the test before.
    [ResetAt(Moment.Exit)]
    static void ForgetSettings() => GlobalSetting = new();

    public override string RESOURCE_NAME => "SETTING";

    public override void InitSerial()
    {
        dic = list.IndexBy(row => row.SETTING_KEY);
        reflect();
    }

    public void reflect()
    {
        foreach (var row in list)
            Guard.Run(() => Apply(row, GlobalSetting));   // one invalid value must not prevent the others from loading
    }

    /// <summary>Sets the field whose name matches the row's key, if there is one. Throws if the value can't be
    /// converted to its type.</summary>
    public static void Apply(rk.Setting row, rk.GlobalSettingStruct settings)
    {
        if (row.SETTING_KEY == null
            || MemberTable.Of(typeof(rk.GlobalSettingStruct)).Find(row.SETTING_KEY) is not { IsField: true } field)
            return;
        try
        {
            if (Parse(row.SETTING_VALUE, field.Type, out var value))
                field.Set(settings, value);
            else
                Log.Error($"Not handled Setting {row.SETTING_KEY} {row.SETTING_VALUE} {field.Type.Name}");
        }
        catch (Exception e) when (e is FormatException or OverflowException)
        {
            throw new FormatException($"SETTING KEY[{row.SETTING_KEY}] can't be \"{row.SETTING_VALUE}\"", e);
        }
    }

    static bool Parse(string? text, Type type, out object? value)
    {
        value = type == typeof(string) ? text
            : type == typeof(int) ? Number(text)
            : type == typeof(int[]) ? Array.ConvertAll(Pieces(text), Number)
            : type == typeof(string[]) ? Pieces(text?.Replace(" ", ""))
            : null;
        return value != null || type == typeof(string);
    }

    static int Number(string? text)
        => int.Parse(text ?? throw new FormatException("There is no value"), NumberStyles.Integer,
            CultureInfo.InvariantCulture);
    static string[] Pieces(string? text) => text?.Split(',') ?? throw new FormatException("There is no value");

    public rk.Setting? getInfo(string key) => dic.GetValueOrDefault(key);

    /// <summary>Returns a setting as text. Returns the default only if the row is missing, not if its value is
    /// empty.</summary>
    public string? getStringValue(string key, string? default_value)
        => getInfo(key) is { } row ? row.SETTING_VALUE : default_value;

    public int getIntValue(string key, int default_value)
    {
        if (getInfo(key) is not { } row)
            return default_value;
        if (row.SETTING_VALUE == null)
            return 0;
        if (TableKey.TryParse(row.SETTING_VALUE, out var value))
            return value;
        Log.Error($"SETTING KEY[{key}] ERROR ");
        return default_value;
    }

    public List<string> getStringListValue(string key)
        => getInfo(key)?.SETTING_VALUE is { Length: > 0 } value ? [.. value.Split(',')] : [];

    /// <summary>Returns the elements of a list setting, trimmed and in upper case, or null if it is missing or empty.
    /// Don't modify the cached set.</summary>
    public HashSet<string>? getInfoKeyUpperStrings(string key)
    {
        if (!dicKeyUpperStrings.TryGetValue(key, out var parts))
            dicKeyUpperStrings[key] = parts = getInfo(key)?.SETTING_VALUE is { } value
                ? value.Replace(" ", "").Split(',').Select(part => SoftStringIntern.Intern(part.ToUpperInvariant()))
                    .ToHashSet() : null;
        return parts;
    }

    /// <summary>Returns the maximum team size for a team type, from a setting such as "RAID,5;PVP,3".</summary>
    public int getTeamTypeMaxUnit(string team_type)
    {
        if (teamTypeMaxUnitDic.TryGetValue(team_type, out var max))
            return max;
        teamTypeMaxUnitDic[team_type] = DefaultTeam;
        foreach (var pair in (GlobalSetting.TEAM_TYPE_MAX_UNIT ?? "").Split(';'))
            if (pair.Split(',') is [var type, var count] && TableKey.TryParse(count, out var number))
                teamTypeMaxUnitDic[type] = number;
        return teamTypeMaxUnitDic[team_type];
    }
}
