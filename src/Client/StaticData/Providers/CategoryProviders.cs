namespace Larkfield;

/// The category trees of achievements and collections.
public partial class CategoryProvider() : DataProviderDicInt<rk.Category>(row => row.CATEGORY_SEQ)
{
    public override string RESOURCE_NAME => "CATEGORY";
}

/// Where items are to be had.
public partial class ListSourceProvider() : DataProviderDicIntPK<rk.ListSource>("SEQ")
{
    public override string RESOURCE_NAME => "LISTSOURCE";
}

/// The emoticons of the chat.
public partial class EmoticonProvider : DataProviderDicString<rk.Emoticon>
{
    public override string RESOURCE_NAME => "EMOTICON";
}

/// Emblems of guilds.
public partial class EmblemProvider() : DataProviderDicIntPK<rk.Emblem>("EMBLEM_IDX")
{
    public override string RESOURCE_NAME => "EMBLEM";
}
