using RC;

namespace Larkfield;

/// Sets of things that the player completes.
public partial class CollectionDataManager : DataManager
{
    readonly Dictionary<int, rk.UserCollectionSummary> summaries = [];

    public List<rk.UserCollection> UserCollections { get; private set; } = [];

    public override Type getDataType() => typeof(rk.Collection);

    public override void InitUser() => loadUserCollectionSummary(() => loadUserCollection(base.InitUser, true), true);

    public void loadUserCollectionSummary(Action? cb, bool is_first_request)
        => quest.get_user_collection_summary(Server, is_first_request,
            OnReply<quest.get_user_collection_summary_res>(reply =>
    {
        foreach (var summary in reply.list ?? [])
            summaries[summary.COLLECT_IDX] = summary;
        cb?.Invoke();
    }));

    public void loadUserCollection(Action? cb, bool is_first_request)
        => quest.get_user_collection(Server, is_first_request, OnReply<quest.get_user_collection_res>(reply =>
    {
        UserCollections = [.. reply.list ?? []];
        cb?.Invoke();
    }));

    /// `data` is a summary as JSON.
    public void UpdateCollectionSummary(string? data)
    {
        if (!string.IsNullOrEmpty(data) && VLJson.ToObject<rk.UserCollectionSummary?>(data) is { COLLECT_IDX: > 0 } summary)
            summaries[summary.COLLECT_IDX] = summary;
    }
}
