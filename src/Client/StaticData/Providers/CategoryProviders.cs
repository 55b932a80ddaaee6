namespace Larkfield;

/// <summary>Category trees for the player market, the costume shop, collections and others.</summary>
public class CategoryProvider() : DataProviderDicInt<rk.Category>(row => row.CATEGORY_SEQ)
{
    readonly Dictionary<string, Dictionary<int, List<rk.Category>>> type_idx_dic = [];
    // Groups of monsters that count towards the same collection goal, by TARGET_TYPE.
    readonly Dictionary<string, List<rk.Category>> collection_dic = [];
    readonly Dictionary<int, rk.Category> collection_dic2 = [];

    public override string RESOURCE_NAME => "CATEGORY";

    public override void ThreadInit()
    {
        base.ThreadInit();
        foreach (var row in list)
        {
            var type = row.CATEGORY_TYPE ?? "";
            VLUtil.AddDicDicList(type_idx_dic, type, row.PARENT_CATEGORY_IDX, row);
            // Add an empty list for the node itself, because it may have no children.
            type_idx_dic[type].TryAdd(row.CATEGORY_IDX, []);
            if (type != "COLLECTION")
                continue;
            VLUtil.AddDicList(collection_dic, row.TARGET_TYPE ?? "", row);
            collection_dic2.TryAdd(row.CATEGORY_IDX, row);
        }
    }

    /// <summary>Returns the children of each node in a category tree, or null if there is no such tree.</summary>
    public Dictionary<int, List<rk.Category>>? getCategoryIdxDicByType(string type) => type_idx_dic.GetValueOrDefault(type);

    public rk.Category? getFirstSubCategory(string type, int category_idx)
    {
        if (getCategoryIdxDicByType(type) is not { } tree)
            return null;
        var first = tree.GetValueOrDefault(category_idx)?.MinBy(row => row.CATEGORY_SEQ);
        if (first == null)
            Log.Error("Category Seq Error");
        return first;
    }

    public List<rk.Category>? getCollectionCategoryListByType(string type) => collection_dic.GetValueOrDefault(type);
    public rk.Category? getCollectionCategoryByIdx(int idx) => collection_dic2.GetValueOrDefault(idx);
}

/// <summary>Where the player can get items.</summary>
public class ListSourceProvider() : DataProviderDicIntPK<rk.ListSource>("SEQ")
{
    public override string RESOURCE_NAME => "LISTSOURCE";

    public List<rk.ListSource> getInfoBySystemType(string systemType) => GetRows("SYSTEM_TYPE = ?", systemType);

    /// <summary>Returns the rows with these SEQ values, or null if none are given.</summary>
    public List<rk.ListSource>? getListBySeqs(int[]? l) => l is { Length: > 0 } ? this.GetRowsIn("SEQ", l) : null;
}

/// <summary>The emoticons of the chat.</summary>
public class EmoticonProvider : DataProviderDicString<rk.Emoticon>
{
    readonly Dictionary<string, rk.Emoticon> keyDic = [];

    public override string RESOURCE_NAME => "EMOTICON";

    public override void ThreadInit()
    {
        base.ThreadInit();
        foreach (var row in list)
            keyDic.TryAdd($"{row.EMOTICON_TYPE}_{row.EMOTICON_KEY}", row);
    }

    /// <summary>Finds an emoticon by its type and its key, joined by "_".</summary>
    public rk.Emoticon? getEmoticonByKey(string key) => keyDic.GetValueOrDefault(key);
}

/// <summary>Guild emblems.</summary>
public class EmblemProvider() : DataProviderDicIntPK<rk.Emblem>("EMBLEM_IDX")
{
    public override string RESOURCE_NAME => "EMBLEM";
}
