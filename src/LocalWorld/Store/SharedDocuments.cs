namespace Larkfield.LocalWorld;

/// <summary>Documents that transactions only read. Each is parsed once and then shared, until it is saved anew. Only the
/// running transaction may use it.</summary>
sealed class SharedDocuments(Database database)
{
    // The bytes of JSON at which all documents are forgotten. Their objects take about four times as much memory.
    const int MostBytes = 2 << 20;

    readonly Dictionary<(DocumentKind Kind, long Key), Document> documents = [];
    int bytes;

    /// <summary>Returns a document as it was saved last. One that was never saved is new.</summary>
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
