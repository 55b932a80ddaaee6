using System.Collections.Concurrent;

namespace Larkfield;

/// Names and icons of type codes.
public partial class TypeInfoProvider() : DataProviderDicString<rk.TypeInfo>(row => row.TYPE)
{
    public override string RESOURCE_NAME => "TYPE_INFO";

    /// Codes are upper case in the table. getInfo takes them as they are, and other text keys too.
    public rk.TypeInfo? getTypeInfo(string? type) => type == null ? null : getInfo(type.ToUpperInvariant());
    public string? getTypeInfoName(string? type) => getTypeInfo(type)?.NAME;
}

/// Tips of the loading screen.
public partial class LoadingTipProvider() : DataProviderDicInt<rk.LoadingTip>(row => row.TIP_IDX)
{
    public override string RESOURCE_NAME => "LOADING_TIP";

    /// An empty tip when there is none.
    public override rk.LoadingTip getInfo(int idx) => base.getInfo(idx) ?? new();

    public List<rk.LoadingTip> getList(int[] idx_list) => [.. idx_list.Select(getInfo)];

    /// What is no number is left out.
    public List<rk.LoadingTip> getList(string[] idx_list_str)
        => getList([.. idx_list_str.Select(text => TableKey.TryParse(text, out var idx) ? idx : (int?)null).OfType<int>()]);
}

/// The numbers of global key names, both ways. Rows are read when they are first asked for, by any thread.
public partial class GuidProvider : DataProvider
{
    readonly ConcurrentDictionary<int, string> dic = new();
    readonly ConcurrentDictionary<string, int> dic2 = new(StringComparer.OrdinalIgnoreCase);
    int player_guid;

    public override string RESOURCE_NAME => "GUID";

    /// 0 for an unknown name.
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

    /// Reads the names of many numbers at once.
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

/// The stats, in the order of their STAT_LEVEL.
public partial class StatDefProvider() : DataProviderDicInt<rk.StatDef>(row => row.STAT_IDX)
{
    public override string RESOURCE_NAME => "STAT_DEF";

    public override void ThreadInit()
    {
        base.ThreadInit();
        MainDataProvider.getGuidProvider()?.SetPermenant(dic.Keys);
        list = [.. list.OrderBy(row => row.STAT_LEVEL, StringComparer.CurrentCulture)];
    }
}
