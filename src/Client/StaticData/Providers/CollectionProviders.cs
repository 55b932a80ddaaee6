namespace Larkfield;

/// Items to collect for rewards.
public partial class CollectionProvider : DataProviderQueryCached<rk.Collection>
{
    public override string RESOURCE_NAME => "COLLECTION";
}

/// Titles.
public partial class TitleProvider() : DataProviderDicInt<rk.Title>(row => row.TITLE_IDX)
{
    public override string RESOURCE_NAME => "TITLE";
}
