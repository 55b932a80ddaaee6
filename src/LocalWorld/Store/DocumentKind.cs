using System.Collections.Concurrent;
using System.Reflection;
using System.Text.Json;
using System.Text.Json.Serialization;
using System.Text.Json.Serialization.Metadata;

namespace Larkfield.LocalWorld;

/// <summary>Defines how the documents of one class are stored in an SQLite table: each as a key and a JSON text.
/// Members that an index uses also have a column of their own, so that a change to any other member doesn't rewrite the
/// index.</summary>
sealed class DocumentKind
{
    const BindingFlags Members = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;

    static readonly ConcurrentDictionary<Type, DocumentKind> Known = new();

    static readonly JsonSerializerOptions Format = new()
    {
        IncludeFields = true,
        Encoder = Json.Wire.Encoder,
        Converters = { new JsonStringEnumConverter() },   // Store enums by name, so that their order can change.
        TypeInfoResolver = new DefaultJsonTypeInfoResolver { Modifiers = { Json.DropProperties, KeepStoredMembers } },
    };

    readonly Type type;
    readonly Lazy<byte[]> blank;
    readonly ConcurrentDictionary<string, string> values = new();
    readonly string[] indexed;
    readonly string select;
    readonly Lazy<string> update, upsert;

    DocumentKind(Type type)
    {
        this.type = type;
        var saved = type.GetCustomAttribute<SavedAttribute>()
            ?? throw new InvalidOperationException($"{type.Name} needs [Saved(\"a_table_name\")].");
        (Table, IsUntilRestart) = (saved.Table, saved.UntilRestart);
        select = $"SELECT data FROM \"{Table}\" WHERE seq = ?";
        Delete = $"DELETE FROM \"{Table}\" WHERE seq = ?";
        blank = new(() => Write(New()));
        indexed = [.. type.GetCustomAttributes<IndexAttribute>().SelectMany(index => index.Members).Except([nameof(Entity.Seq)])];
        update = new(() => $"UPDATE \"{Table}\" SET data = ?2 WHERE seq = ?1{ForIndexed(" AND {0} IS {1}", "?2")}");
        upsert = new(() => $"INSERT INTO \"{Table}\" (seq, data{ForIndexed(", {0}")}) VALUES (?1, ?2{ForIndexed(", {1}", "?2")}) "
            + $"ON CONFLICT (seq) DO UPDATE SET data = excluded.data{ForIndexed(", {0} = excluded.{0}")}");
    }

    public static DocumentKind Of(Type type) => Known.GetOrAdd(type, static type => new(type));

    public string Table { get; }
    public bool IsUntilRestart { get; }
    public string Delete { get; }

    /// <summary>The JSON of a new document of this kind. A new document is only saved once its JSON differs from
    /// this.</summary>
    public byte[] Blank => blank.Value;

    public Document New() => (Document)Activator.CreateInstance(type)!;
    public Document Read(byte[] json) => (Document)JsonSerializer.Deserialize(json, type, Format)!;
    public byte[] Write(Document document) => JsonSerializer.SerializeToUtf8Bytes(document, type, Format);

    /// <summary>Returns the JSON saved under a key, or null.</summary>
    public byte[]? Load(Database database, long key)
        => database.Query(select, row => Database.Bytes(row, 0), key).FirstOrDefault();

    /// <summary>Saves a document's JSON under its key.</summary>
    public void Save(Database database, long key, byte[] json)
    {
        // `update` writes only the JSON. It finds no row if the document is new or an indexed member has changed. Then
        // write the whole row.
        if (database.Change(update.Value, key, json) == 0)
            database.Execute(upsert.Value, key, json);
    }

    /// <summary>Returns the SQL expression that reads a member of the saved documents, given its C# name.</summary>
    public string Column(string member)
        => member == nameof(Entity.Seq) ? "seq" : indexed.Contains(member) ? $"\"{member}\"" : ValueIn("data", member);

    /// <summary>Creates the table if it is missing, and empties it if its documents only last until a restart. Updates
    /// its indexes to those that the class declares.</summary>
    public void Prepare(Database database)
    {
        database.Execute($"CREATE TABLE IF NOT EXISTS \"{Table}\" (seq INTEGER PRIMARY KEY, data TEXT NOT NULL)");
        if (IsUntilRestart)
            database.Execute($"DELETE FROM \"{Table}\"");
        var wanted = type.GetCustomAttributes<IndexAttribute>().Select(index => CreateIndex(index.Members)).ToHashSet();
        var present = database.Query("SELECT name, sql FROM sqlite_schema WHERE type = 'index' AND tbl_name = ?",
            row => (Name: Database.Text(row, 0), Sql: Database.Text(row, 1)), Table);
        foreach (var index in present)
            if (!wanted.Remove(index.Sql))
                database.Execute($"DROP INDEX \"{index.Name}\"");
        var columns = database.Texts("SELECT name FROM pragma_table_info(?) WHERE name NOT IN ('seq', 'data')", Table);
        foreach (var column in columns.Except(indexed))
            database.Execute($"ALTER TABLE \"{Table}\" DROP COLUMN \"{column}\"");
        foreach (var column in indexed.Except(columns))
            database.Execute($"ALTER TABLE \"{Table}\" ADD COLUMN \"{column}\"");
        FillColumns(database);
        foreach (var sql in wanted)
            database.Execute(sql);
    }

    // Copies the indexed values from the JSON documents to their columns, where they differ.
    void FillColumns(Database database) => database.Execute(
        $"UPDATE \"{Table}\" SET data = data{ForIndexed(", {0} = {1}")} WHERE false{ForIndexed(" OR {0} IS NOT {1}")}");

    // Fills the columns for indexed members, which older versions of the program leave empty. Because this is an
    // upgrade, those versions refuse to open the file afterwards.
    [Upgrade(4)]
    static void FillColumns(Transaction tx)
    {
        foreach (var kind in tx.World.Features.Documents)
            kind.FillColumns(tx.World.Store.Database);
    }

    string CreateIndex(string[] members) => $"CREATE INDEX \"{Table} by {string.Join(' ', members)}\" "
        + $"ON \"{Table}\" ({string.Join(", ", members.Select(Column))})";

    // Repeats an SQL fragment for each indexed member: {0} is its column, {1} its value in the JSON.
    string ForIndexed(string sql, string json = "data")
        => string.Concat(indexed.Select(member => string.Format(sql, $"\"{member}\"", ValueIn(json, member))));

    // Returns the SQL that reads a member from a document. If a document was saved before the member existed, the
    // member's initial value is used.
    string ValueIn(string json, string member) => $"ifnull({json} ->> '$.{member}', " + values.GetOrAdd(member, _ =>
    {
        if (!JsonElement.Parse(Blank).TryGetProperty(member, out var initial))
            throw new InvalidOperationException($"{type.Name}.{member} is not saved, so nothing can be found by it.");
        return initial.ValueKind switch
        {
            JsonValueKind.String => $"'{initial.GetString()!.Replace("'", "''")}'",
            JsonValueKind.True => "1",
            JsonValueKind.False => "0",
            JsonValueKind.Number or JsonValueKind.Null => initial.GetRawText(),
            _ => throw new InvalidOperationException($"{type.Name}.{member} is no number, text, flag or enum."),
        };
    }) + ")";

    // Makes the serializer store exactly those members that have a field, and no computed properties.
    static void KeepStoredMembers(JsonTypeInfo info)
    {
        if (info.Type.Assembly == typeof(object).Assembly)
            return;
        foreach (var member in info.Properties.Where(member => member.Set == null).ToArray())
        {
            var declared = (MemberInfo)member.AttributeProvider!;
            var field = declared as FieldInfo
                ?? declared.DeclaringType!.GetField($"<{declared.Name}>k__BackingField", Members);
            if (field == null || member.Get == null)
                info.Properties.Remove(member);
            else
                member.Set = field.SetValue;
        }
    }
}
