using System.Globalization;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Larkfield.ContentBuilder;

/// <summary>A table whose rows are stored as records of the game. Its columns are the record's fields; all arrays
/// share one JSON column. In the source file, array elements are separated by spaces, and the fields of a record in an
/// array by colons. A name from the table GUID can be written instead of its number, such as P_ATT for a stat. Missing
/// columns and empty cells mean 0 or "".</summary>
sealed class RecordTable(string name, Type record, string? key)
{
    const string NoDate = "0001-01-01";

    // Indexes for the columns by which the game searches, besides each table's key.
    static readonly Dictionary<string, string[]> Indexes = new()
    {
        ["GUID"] = ["GUKEY", "GUIDX"],
        ["QUEST"] = ["QUEST_IDX, QUEST_ORDER"],
        ["QUEST_CONDITION"] = ["QUEST_IDX, QUEST_ORDER"],
        ["REWARD"] = ["SYSTEM_TYPE, SUB_SYSTEM_TYPE"],
        ["DROP_REWARD"] = ["DROP_REWARD_IDX"],
        ["NPC_CONDITION"] = ["NPC_IDX"],
        ["STAGE_MONSTER"] = ["STAGE_IDX"],
        ["HERO_SKILL"] = ["HERO_IDX"],
        ["RECIPE"] = ["ITEM_IDX"],
        ["ACHIEVEMENT"] = ["ACHIEVEMENT_IDX"],
        ["DIALOGUE"] = ["DIALOGUE_IDX"],
        ["RANK"] = ["RANK_IDX"],
        ["COLLECTION"] = ["COLLECTION_IDX"],
    };

    readonly Column[] columns = [.. RkTypes.MapFields(record).Select(field => new Column(field.Name, field.FieldType))];

    public string Name => name;

    /// <summary>All tables that the client's data providers read as records.</summary>
    public static readonly IReadOnlyList<RecordTable> All =
    [
        .. from type in typeof(DataProvider).Assembly.GetTypes()
           where type.IsSubclassOf(typeof(DataProvider)) && !type.IsAbstract && type != typeof(BattleProvider)
           let provider = (DataProvider)Activator.CreateInstance(type)!
           orderby provider.RESOURCE_NAME
           select new RecordTable(provider.RESOURCE_NAME, RecordOf(type),
               (string?)type.GetField("PRIMARY_KEY")?.GetValue(provider)),
    ];

    static Type RecordOf(Type provider)
    {
        for (var type = provider; type != null; type = type.BaseType)
            if (type.IsGenericType)
                return type.GetGenericArguments()[0];
        return provider == typeof(GuidProvider)
            ? typeof(rk.GUID) : throw new NotSupportedException($"{provider} names no record");
    }

    public void Write(Table source, DatabaseWriter database, Action<Problem> report)
    {
        source.AllowOnly([.. columns.Select(c => c.Name)], report);
        var (plain, arrays) = (columns.Where(c => !c.IsArray).ToArray(), columns.Where(c => c.IsArray).ToArray());
        var rows = source.Rows.Convert<object[]>(report, row
            => arrays.Length == 0 ? [.. plain.Select(c => c.Value(row))]
                : [.. plain.Select(c => c.Value(row)), Extra(row, arrays)]);
        var indexes = Indexes.GetValueOrDefault(name, []).Prepend(key).OfType<string>().Distinct();
        database.Add(name, plain.Select(c => $"{c.Name} {c.StoredAs}").Concat(arrays.Length > 0 ? ["EXTRA_S TEXT"] : []),
            rows, [.. indexes]);
    }

    // Returns the row's arrays as JSON. Includes empty arrays, because the game doesn't check for null.
    static string Extra(Row row, Column[] arrays)
        => new JsonObject(arrays.Select(c => KeyValuePair.Create(c.Name, (JsonNode?)c.Array(row)))).ToJsonString(JsonOptions);

    static readonly JsonSerializerOptions JsonOptions = new()
    {
        Encoder = System.Text.Encodings.Web.JavaScriptEncoder.UnsafeRelaxedJsonEscaping
    };

    sealed record Column(string Name, Type Type)
    {
        public bool IsArray => Type.IsArray && Type != typeof(byte[]);
        public string StoredAs
            => Type == typeof(string) || Type == typeof(DateTime)
                ? "TEXT" : Type == typeof(float) || Type == typeof(double) ? "REAL" : "INTEGER";

        public object Value(Row row)
        {
            var text = row[Name];
            if (Type == typeof(DateTime))
                return text == "" ? NoDate
                    : DateTime.TryParse(text, CultureInfo.InvariantCulture, out _) ? text : throw Unfit(row, "a date");
            return StoredAs switch
            {
                "TEXT" => text,
                "REAL" => text == "" ? 0d : double.TryParse(text, CultureInfo.InvariantCulture, out var real)
                    ? real : throw Unfit(row, "a number"),
                _ => Whole(row, text, Type),
            };
        }

        long Whole(Row row, string text, Type type)
            => text == ""
                ? 0L : long.TryParse(row.Table.Set.Resolve(text), NumberStyles.AllowLeadingSign,
                    CultureInfo.InvariantCulture, out var number)
                && (type == typeof(long) || number is >= int.MinValue and <= int.MaxValue)
                ? number : throw Unfit(row, "a whole number or a name of GUID");

        public JsonArray Array(Row row)
        {
            var element = Type.GetElementType()!;
            return [.. row[Name].Split(' ', StringSplitOptions.RemoveEmptyEntries)
                .Select(text => element == typeof(string) || element.IsPrimitive
                    ? Element(row, text, element) : Record(row, text, element))];
        }

        JsonNode? Element(Row row, string text, Type type)
            => type == typeof(string) ? JsonValue.Create(text) : JsonValue.Create(Whole(row, text, type));

        JsonObject Record(Row row, string text, Type type)
        {
            var fields = RkTypes.MapFields(type).ToArray();
            var parts = text.Split(':');
            return parts.Length == fields.Length
                ? new(fields.Zip(parts, (f, part) => KeyValuePair.Create(f.Name, Element(row, part, f.FieldType))))
                : throw Unfit(row, $"a list of {string.Join(":", fields.Select(f => f.Name))}");
        }

        Problem Unfit(Row row, string expected) => row.Error($"{Name} should be {expected}, not \"{row[Name]}\"");
    }
}
