using System.Collections.Concurrent;

namespace Larkfield;

/// <summary>Provides the name and icon for each code of the table TYPE_INFO, such as "WEAPON".</summary>
public class TypeInfoProvider() : DataProviderDicString<rk.TypeInfo>(row => row.TYPE)
{
    public override string RESOURCE_NAME => "TYPE_INFO";

    /// <summary>Finds a row by its code, in upper or lower case. `getInfo` finds only codes in upper case.</summary>
    public rk.TypeInfo? getTypeInfo(string? type) => type == null ? null : getInfo(type.ToUpperInvariant());
    public string? getTypeInfoName(string? type) => getTypeInfo(type)?.NAME;
}

/// <summary>Provides the tips of the loading screen.</summary>
public class LoadingTipProvider() : DataProviderDicInt<rk.LoadingTip>(row => row.TIP_IDX)
{
    public override string RESOURCE_NAME => "LOADING_TIP";

    /// <summary>Returns the tip with this id, or an empty one if there is none.</summary>
    public override rk.LoadingTip getInfo(int idx) => base.getInfo(idx) ?? new();

    public List<rk.LoadingTip> getList(int[] idx_list) => [.. idx_list.Select(getInfo)];

    /// <summary>Returns the tips with these ids. Ignores texts that aren't numbers.</summary>
    public List<rk.LoadingTip> getList(string[] idx_list_str)
        => getList([.. idx_list_str.Select(text => TableKey.TryParse(text, out var idx) ? idx : (int?)null).OfType<int>()]);
}

/// <summary>Maps the key names that all data tables share, such as those of stats and dialogues, to numeric ids and
/// back. Rows are read on first use. Thread-safe.</summary>
public class GuidProvider : DataProvider
{
    readonly ConcurrentDictionary<int, string> dic = new();
    readonly ConcurrentDictionary<string, int> dic2 = new(StringComparer.OrdinalIgnoreCase);
    int player_guid;

    public override string RESOURCE_NAME => "GUID";

    /// <summary>Returns the number that stands for a name in the data tables, such as 1 for the stat "HP". Returns 0
    /// for an unknown name.</summary>
    public int getInfoByKey2(string key)
    {
        if (dic2.TryGetValue(key, out var idx))
            return idx;
        if (FastQueryOtherOne<rk.GUID>("SELECT * FROM GUID WHERE GUKEY=?", key) is { } row)
            return Keep(row).GUIDX;
        Log.Error($"GUID KEY IS NOT EXISTS[{key}]");
        return 0;
    }

    public string? getInfo(int key)
        => dic.TryGetValue(key, out var name) ? name
            : FastQueryOtherOne<rk.GUID>("SELECT * FROM GUID WHERE GUIDX=?", key) is { } row ? Keep(row).GUKEY : null;

    public int getPlayerGUID() => player_guid != 0 ? player_guid : player_guid = getInfoByKey2("PLAYER");

    /// <summary>Caches the names of these ids, so that each one doesn't need its own query later.</summary>
    public void SetPermenant(IEnumerable<int> keys)
    {
        foreach (var row in FastQueryOther<rk.GUID>($"SELECT * FROM GUID WHERE GUIDX IN ({string.Join(",", keys)})"))
            Keep(row);
    }

    rk.GUID Keep(rk.GUID row)
    {
        dic[row.GUIDX] = row.GUKEY ?? "";
        dic2[row.GUKEY ?? ""] = row.GUIDX;
        return row;
    }
}

/// <summary>Provides the stat definitions, sorted by STAT_LEVEL.</summary>
public class StatDefProvider() : DataProviderDicInt<rk.StatDef>(row => row.STAT_IDX)
{
    public override string RESOURCE_NAME => "STAT_DEF";

    public override void ThreadInit()
    {
        base.ThreadInit();
        MainDataProvider.getGuidProvider()?.SetPermenant(dic.Keys);
        list = [.. list.OrderBy(row => row.STAT_LEVEL, StringComparer.CurrentCulture)];
    }
}
