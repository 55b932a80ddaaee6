using RC;

namespace Larkfield;

/// Sets of things that the player completes.
public partial class CollectionDataManager : DataManager
{
    readonly Dictionary<int, rk.UserCollectionSummary> summaries = [];

    public List<rk.UserCollection> UserCollections { get; private set; } = [];

    public override Type getDataType() => typeof(rk.Collection);

    public override void InitUser() => LoadSummaries(() => LoadCollections(base.InitUser));

    void LoadSummaries(Action then) => quest.get_user_collection_summary(Server, true, OnReply<quest.get_user_collection_summary_res>(reply =>
    {
        foreach (var summary in reply.list ?? [])
            summaries[summary.COLLECT_IDX] = summary;
        then();
    }));

    void LoadCollections(Action then) => quest.get_user_collection(Server, true, OnReply<quest.get_user_collection_res>(reply =>
    {
        UserCollections = [.. reply.list ?? []];
        then();
    }));

    /// `data` is a summary as JSON.
    public void UpdateCollectionSummary(string? data)
    {
        if (!string.IsNullOrEmpty(data) && VLJson.ToObject<rk.UserCollectionSummary?>(data) is { COLLECT_IDX: > 0 } summary)
            summaries[summary.COLLECT_IDX] = summary;
    }
}
