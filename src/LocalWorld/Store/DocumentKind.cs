using System.Collections.Concurrent;
using System.Reflection;
using System.Text.Json;
using System.Text.Json.Serialization;
using System.Text.Json.Serialization.Metadata;

namespace Larkfield.LocalWorld;

/// <summary>How one class of documents lies in SQLite: a table of keys and JSON texts, with indexes on members of the
/// JSON.</summary>
sealed class DocumentKind
{
    const BindingFlags Members = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;

    static readonly ConcurrentDictionary<Type, DocumentKind> Known = new();

    static readonly JsonSerializerOptions Format = new()
    {
        IncludeFields = true,
        Encoder = Json.Wire.Encoder,
        Converters = { new JsonStringEnumConverter() },   // by name, so that an enum can be reordered
        TypeInfoResolver = new DefaultJsonTypeInfoResolver { Modifiers = { Json.DropProperties, KeepStoredMembers } },
    };

    readonly Type type;
    readonly Lazy<byte[]> blank;
    readonly ConcurrentDictionary<string, string> columns = new();

    DocumentKind(Type type)
    {
        this.type = type;
        var saved = type.GetCustomAttribute<SavedAttribute>()
            ?? throw new InvalidOperationException($"{type.Name} needs [Saved(\"a_table_name\")].");
        (Table, IsUntilRestart) = (saved.Table, saved.UntilRestart);
        Select = $"SELECT data FROM \"{Table}\" WHERE seq = ?";
        Upsert = $"INSERT INTO \"{Table}\" VALUES (?, ?) ON CONFLICT (seq) DO UPDATE SET data = excluded.data";
        Delete = $"DELETE FROM \"{Table}\" WHERE seq = ?";
        blank = new(() => Write(New()));
    }

    public static DocumentKind Of(Type type) => Known.GetOrAdd(type, static type => new(type));

    public string Table { get; }
    public bool IsUntilRestart { get; }
    public string Select { get; }
    public string Upsert { get; }
    public string Delete { get; }

    /// <summary>The JSON of a new document.</summary>
    public byte[] Blank => blank.Value;

    public Document New() => (Document)Activator.CreateInstance(type)!;
    public Document Read(byte[] json) => (Document)JsonSerializer.Deserialize(json, type, Format)!;
    public byte[] Write(Document document) => JsonSerializer.SerializeToUtf8Bytes(document, type, Format);

    /// <summary>Returns the SQL for a member. Rows that are older than the member count as having its initial
    /// value.</summary>
    public string Column(string member) => member == nameof(Entity.Seq) ? "seq" : columns.GetOrAdd(member, _ =>
    {
        if (!JsonElement.Parse(Blank).TryGetProperty(member, out var initial))
            throw new InvalidOperationException($"{type.Name}.{member} is not saved, so nothing can be found by it.");
        var literal = initial.ValueKind switch
        {
            JsonValueKind.String => $"'{initial.GetString()!.Replace("'", "''")}'",
            JsonValueKind.True => "1",
            JsonValueKind.False => "0",
            JsonValueKind.Number or JsonValueKind.Null => initial.GetRawText(),
            _ => throw new InvalidOperationException($"{type.Name}.{member} is no number, text, flag or enum."),
        };
        return $"ifnull(data ->> '$.{member}', {literal})";
    });

    /// <summary>Makes the table if it is new, empties it if its documents last until a restart only, and gives it
    /// exactly the indexes that the class asks for.</summary>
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
        foreach (var sql in wanted)
            database.Execute(sql);
    }

    string CreateIndex(string[] members) => $"CREATE INDEX \"{Table} by {string.Join(' ', members)}\" "
        + $"ON \"{Table}\" ({string.Join(", ", members.Select(Column))})";

    // Leaves out computed properties, which the serializer would write. Lets it set auto-properties without a public
    // setter, which it would write but silently not read back.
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
