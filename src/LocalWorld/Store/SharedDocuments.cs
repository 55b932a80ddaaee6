namespace Larkfield.LocalWorld;

/// <summary>Caches documents that transactions only read. A document is parsed once and then shared until it is saved
/// again. Only the running transaction may use this cache.</summary>
sealed class SharedDocuments(Database database)
{
    // The size of JSON in bytes at which the cache is emptied. The parsed objects take about four times as much memory.
    const int MostBytes = 2 << 20;

    readonly Dictionary<(DocumentKind Kind, long Key), Document> documents = [];
    int bytes;

    /// <summary>Returns a document as it was last saved, or a new one if it was never saved.</summary>
    public Document Get(DocumentKind kind, long key)
    {
        if (documents.TryGetValue((kind, key), out var known))
            return known;
        var json = kind.Load(database, key);
        bytes += (json ?? kind.Blank).Length;
        if (bytes > MostBytes)
        {
            documents.Clear();
            bytes = 0;
        }
        return documents[(kind, key)] = json == null ? kind.New() : kind.Read(json);
    }

    public void Forget(DocumentKind kind, long key) => documents.Remove((kind, key));
}
