using System.Diagnostics;
using SQLitePCL;

namespace Larkfield.LocalWorld;

/// <summary>The documents that a transaction uses. It changes only copies, so a rollback simply drops them.</summary>
sealed class DocumentSet(Transaction owner, Database database, SharedDocuments shared)
{
    // A loaded document, or null if there is none, and its last saved JSON, to find out whether it has changed.
    sealed class Entry(Document? document, byte[]? stored)
    {
        public Document? Document = document;
        public byte[]? Stored = stored;
    }

    readonly Dictionary<(DocumentKind Kind, long Key), Entry> entries = [];
    readonly List<Document> onlyRead = [];
    // The original content of documents that must not be changed, to detect such changes. Only filled in debug builds.
    readonly Dictionary<Document, (DocumentKind Kind, byte[] Json)> readAs = [];
    bool hasBegun;

    public T? Find<T>(long key) where T : Document => (T?)Load(DocumentKind.Of(typeof(T)), key).Document;

    /// <summary>Returns a state. If it was never saved, returns a new one, which is only saved when it
    /// changes.</summary>
    public T State<T>(long key) where T : Document
    {
        var kind = DocumentKind.Of(typeof(T));
        var entry = Load(kind, key);
        if (entry.Document == null)
            (entry.Document, entry.Stored) = (Adopt(kind.New(), key), kind.Blank);
        return (T)entry.Document;
    }

    /// <summary>Returns the document with this key for reading only. The caller must not change it, because other
    /// transactions may use the same object.</summary>
    public T Read<T>(long key) where T : Document
    {
        var kind = DocumentKind.Of(typeof(T));
        if (entries.ContainsKey((kind, key)))
            return State<T>(key);
        var document = shared.Get(kind, key);
        if (document.Owner != owner)
        {
            onlyRead.Add(Adopt(document, key));
            NoteRead(kind, document);
        }
        return (T)document;
    }

    /// <summary>Removes the references to this transaction from the documents that it has only read. They are shared
    /// and stay in memory, and would keep the transaction there too.</summary>
    public void Release() => onlyRead.ForEach(document => document.Owner = null);

    public void Add(Entity entity, long key)
    {
        var entry = Load(DocumentKind.Of(entity.GetType()), key);
        if (entry.Document != null)
            throw new InvalidOperationException($"There is a {entity.GetType().Name} {key} already.");
        entry.Document = Adopt(entity, key);
    }

    public void Remove(Entity entity) => Load(DocumentKind.Of(entity.GetType()), entity.Key).Document = null;

    /// <summary>Returns the documents for a query that selects (seq, data). The result includes unsaved changes of this
    /// transaction.</summary>
    public List<T> Query<T>(DocumentKind kind, string sql, object?[] values) where T : Document
    {
        Flush(kind);
        var rows = database.Query(sql, row => (raw.sqlite3_column_int64(row, 0), Database.Bytes(row, 1)), values);
        var documents = new List<T>(rows.Count);
        foreach (var (key, json) in rows)
            documents.Add((T)(entries.GetValueOrDefault((kind, key)) ?? Enter(kind, key, json)).Document!);
        return documents;
    }

    public List<long> Keys(DocumentKind kind, string sql, object?[] values)
    {
        Flush(kind);
        return database.Query(sql, row => raw.sqlite3_column_int64(row, 0), values);
    }

    public long Number(DocumentKind kind, string sql, object?[] values)
    {
        Flush(kind);
        return database.Number(sql, values);
    }

    /// <summary>Writes the changed documents, of one kind or of all. The first write begins the SQLite
    /// transaction.</summary>
    public void Flush(DocumentKind? only = null)
    {
        foreach (var ((kind, key), entry) in entries)
        {
            if (only != null && kind != only)
                continue;
            var json = entry.Document == null ? null : kind.Write(entry.Document);
            if (json.AsSpan().SequenceEqual(entry.Stored))
                continue;
            Begin();
            if (json == null)
                database.Execute(kind.Delete, key);
            else
                kind.Save(database, key, json);
            shared.Forget(kind, key);
            entry.Stored = json;
        }
    }

    void Begin()
    {
        if (database.IsInTransaction)
            return;
        // SQLite has rolled the transaction back by itself, for example because the disk is full. Later changes must
        // not be committed without the earlier ones.
        if (hasBegun)
            throw new InvalidOperationException("The transaction has been rolled back.");
        database.Execute("BEGIN IMMEDIATE");
        hasBegun = true;
    }

    public void Commit()
    {
        Flush();
        DemandUnchanged();
        if (hasBegun)
            database.Execute("COMMIT");
    }

    Entry Load(DocumentKind kind, long key)
    {
        if (!owner.IsOpen)
            throw new InvalidOperationException("The transaction is over.");
        return entries.GetValueOrDefault((kind, key))
            ?? Enter(kind, key, kind.Load(database, key));
    }

    Entry Enter(DocumentKind kind, long key, byte[]? json)
        => entries[(kind, key)] = new(json == null ? null : Adopt(kind.Read(json), key), json);

    [Conditional("DEBUG")]
    void NoteRead(DocumentKind kind, Document document) => readAs[document] = (kind, kind.Write(document));

    // Throws if a document that was only read has changed. Later readers would see the change, but it would never be
    // saved.
    [Conditional("DEBUG")]
    void DemandUnchanged()
    {
        foreach (var (document, (kind, json)) in readAs)
            if (!kind.Write(document).AsSpan().SequenceEqual(json))
            {
                shared.Forget(kind, document.Key);
                throw new InvalidOperationException($"{document.GetType().Name} was got by Read and then changed: use Get.");
            }
    }

    Document Adopt(Document document, long key)
    {
        (document.Owner, document.Key) = (owner, key);
        return document;
    }
}
