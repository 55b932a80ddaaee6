using System.Security.Cryptography;
using System.Text;
using Larkfield.LocalWorld;
using static Larkfield.ContentBuilder.Cells;

namespace Larkfield.ContentBuilder;

/// <summary>Writes the tables that battles need, mostly in the binary format of the network messages. The names of
/// assets are replaced by numbers there.</summary>
sealed class BattleTables
{
    /// <summary>The tables in content/tables from which all battle tables are made.</summary>
    public static readonly string[] Names =
        ["B_A", "B_E", "B_ET", "B_FC", "B_FS", "B_GOS", "B_JOB", "B_MP", "B_PVS", "B_SKILL", .. ServerTables.Names];

    // For each table: its key columns, then the other columns in the order in which they are encoded.
    readonly (string Table, string[] Keys, (string Column, Cell Write)[] Record)[] records;

    readonly TableSet tables;
    readonly NumberedNames assets = new(KeyOf), pivots = new(name => name);

    public BattleTables(TableSet tables)
    {
        this.tables = tables;
        Cell index = (to, text) => Int(to, tables.Resolve(text));
        Cell asset = (to, text) => to.UShort(assets[text]), pivot = (to, text) => to.UShort(pivots[text]);
        var assetList = List(asset);
        // Converts a column that names four assets: one each for small, normal, big and bigger units.
        var bySize = Record(asset, asset, asset, asset);
        records =
        [
            ("B_FC", ["FIELD_NAME TEXT"],
            [
                ("MainSceneName", Text), ("Scenes", List(Text)), ("CAMERA_CONFIG", asset),
                ("NPC_CAMERA", List(Record(List(index, ','), Int, asset, asset, asset, asset))), ("FieldType", Cells.Byte),
                ("GUIDE_ARROW_TO_NPC", asset), ("MARK_AGGRO", asset), ("SELECT_HERO_FOCUS", Flag),
                ("TARGETED_EFFECTS_f", assetList), ("SELECTED_EFFECTS_f", assetList), ("SUB_HERO_EFFECTS", assetList),
                ("ALLY_HERO_EFFECTS", assetList), ("ALLY_SUB_HERO_EFFECTS", assetList), ("QMark", List(Record(Text, asset))),
            ]),
            ("B_FS", ["FIELD_NAME TEXT", "SPOT_NAME TEXT"], [("X", Int), ("Y", Int), ("Z", Int), ("DAngle", Short)]),
            ("B_JOB", ["JOB_IDX INTEGER"],
            [
                ("JOB_IDX", index), ("JOB_IDX_NAME", index), ("MODEL_IDX_NAME", index), ("BODY_RADIUS", Int),
                ("SPRITE_NAME", Text),
                ("TEMPLATE_NAME", Text), ("HIDE_NAME_TAG", Flag), ("CLEAR_TARGETING_EFFECT_ON_ATTACK", Flag),
                ("TARGETING_EFFECTS", assetList), ("LOCK_ON_TARGETING_EFFECTS", assetList), ("AGGRO_EFFECTS", assetList),
                ("HEIGHT_TYPE", Cells.Byte), ("CAMERA_WALK_BACK_VIEW", bySize), ("CAMERA_WALK_QUARTER_VIEW", bySize),
                ("TRACK_RADIUS", Int), ("DETECT_RADIUS", Int), ("DETECT_RADIUS_ON_AUTO_MODE", Int), ("GUARD", Flag),
                ("MINI_MAP_MARKER_ALLY", asset), ("MINI_MAP_MARKER_ENEMY", asset), ("NO_MARKER", Flag),
            ]),
            ("B_SKILL", ["SKILL_IDX INTEGER"],
            [
                ("SKILL_NAME_IDX", index), ("KEEP_ON_PRESSING", Flag), ("LOOP_ON_PRESSING", Flag), ("LOCKED_STRING", Text),
                ("SKILL_KEEP_TYPE", Int), ("TEMPLATE_NAME", Text), ("SHORTCUT_AT", pivot), ("ULTIMATE", Flag),
                ("SKILL_MSG", pivot),
                ("MSG_EXCLUDE_SELF_TARGET", Flag), ("MSG_EXCLUDE_NO_TARGET", Flag), ("ON_OUT_RANGE_TARGET", Cells.Byte),
            ]),
            ("B_E", ["EFFECT_LIST_IDX INTEGER"], [("ASSETS", (to, text) =>
            {
                foreach (var name in text == "*" ? EffectsOfSkills() : Words(text))
                    // The list needs no length, because the client reads to the end of the column.
                    to.Int(assets[name]);
            })]),
        ];
    }

    static string[] Words(string text) => text.Split(' ', StringSplitOptions.RemoveEmptyEntries);

    // Returns the names of all effects that the client must load before skills and buffs use them. Floating texts and
    // flying missiles aren't included, because the client loads them on demand.
    IEnumerable<string> EffectsOfSkills()
        => tables["S_LOOK"].Rows.Where(look => look["KIND"] != "text").Select(look => $"{look["ASSET"]} {look["PRESETS"]}")
            .Concat(tables["B_ET"].Rows.Select(template => template["PREFAB"]))
            .Concat(tables["S_ACT"].Rows.Where(act => act["FLIGHT"] == "tether").Select(act => act["MISSILE"]))
            .Concat(tables["S_SKILL"].Rows.Select(skill => skill["CAMERA"]))
            .SelectMany(Words).Distinct();

    public void Write(DatabaseWriter database, Action<Problem> report)
    {
        foreach (var name in tables["B_GOS"].Rows)
            _ = assets[name["NAME"]];
        foreach (var name in tables["B_PVS"].Rows)
            _ = pivots[name["NAME"]];
        foreach (var (name, keys, record) in records)
        {
            var typed = keys.Zip(["K", "S"], (key, column) => $"{column} {key.Split(' ')[1]}").Append("V BLOB");
            tables[name].AllowOnly([.. keys.Select(k => k.Split(' ')[0]), .. record.Select(f => f.Column)], report);
            database.Add(name, typed, tables[name].Rows.Convert<object[]>(report,
                row => [.. keys.Select(k => Key(row, k)), Encode(row, record)]),
                keys.Length == 1 ? "K" : "K, S");
        }
        WriteEffectTemplates(tables["B_ET"], database, report);
        database.Add("B_A", ["V BLOB"], [[AnimatorKeys(tables["B_A"], report)]]);
        new ServerTables(tables, name => assets[name], name => pivots[name]).Write(database, report);
        database.Add("B_ST", ["STAT_IDX INTEGER"],
            tables["STAT_DEF"].Rows.Convert<object[]>(report, row => [Int32(row, "STAT_IDX")]));
        database.Add("B_MP", ["K TEXT"], [[new WorldPaths(tables, report).ToString()]]);
        database.Add("B_GOS", ["K TEXT"], assets.Rows);
        database.Add("B_PVS", ["K TEXT"], pivots.Rows);
    }

    /// <summary>Returns the key by which the client loads a battle asset: 32 hexadecimal digits, hashed from the
    /// asset's name.</summary>
    public static string KeyOf(string name)
        => name.Length == 32 && name.All(char.IsAsciiHexDigitLower)
            ? name : Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(name)))[..32];

    static object Key(Row row, string key)
        => key.Split(' ') is [var column, "INTEGER"] ? Int32(row, column) : row[key.Split(' ')[0]];

    static byte[] Encode(Row row, (string Column, Cell Write)[] record)
    {
        var to = new WireWriter();
        foreach (var (column, write) in record)
            Try(row, column, text => write(to, text));
        return to.ToArray();
    }

    static void Try(Row row, string column, Action<string> write)
    {
        try
        {
            write(row[column]);
        }
        catch (FormatException e)
        {
            throw row.Error($"{column} should be {e.Message}, not \"{row[column]}\"");
        }
    }

    internal static int Int32(Row row, string column)
    {
        var number = 0;
        Try(row, column, text => number = Number<int>(row.Table.Set.Resolve(text)));
        return number;
    }

    void WriteEffectTemplates(Table table, DatabaseWriter database, Action<Problem> report)
    {
        string[] numbers = ["SHOW_OPTION", "ROTATE_TYPE", "EFFECT_TO_CASTER", "AS_TARGET_CHILD"], angles = ["ROTATION_X",
            "ROTATION_Y", "ROTATION_Z"];
        table.AllowOnly(["TEMPLATE_IDX", "PREFAB", "EFFECT_AT", .. numbers, .. angles], report);
        database.Add("B_ET", ["K INTEGER", "PREFAB INTEGER", "EFFECT_AT INTEGER", .. numbers.Select(c => c + " INTEGER"),
            .. angles.Select(c => c + " REAL")],
            table.Rows.Convert<object[]>(report, row =>
            [
                Int32(row, "TEMPLATE_IDX"), (int)assets[row["PREFAB"]], (int)pivots[row["EFFECT_AT"]],
                .. numbers.Select(c => (object)Int32(row, c)),
                .. angles.Select(column =>
                {
                    var angle = 0f;
                    Try(row, column, text => angle = Number<float>(text));
                    return (object)angle;
                }),
            ]), "K");
    }

    // Encodes the names of the animators' states and parameters, with the numbers that represent them in network
    // messages.
    static byte[] AnimatorKeys(Table table, Action<Problem> report)
    {
        string[] kinds = ["STATE", "FLOAT", "INT", "BOOL", "TRIGGER"];
        table.AllowOnly(["KIND", "ID", "NAME", "TIME"], report);
        foreach (var row in table.Rows.Where(row => !kinds.Contains(row["KIND"])))
            report(row.Error($"KIND should be one of {string.Join(", ", kinds)}"));
        foreach (var same in table.Rows.DistinctBy(row => row["NAME"])
            .GroupBy(row => Engine.Animator.StringToHash(row["NAME"])).Where(names => names.Count() > 1))
            report(same.Last()
                .Error($"Animators can't tell {same.Last()["NAME"]} from {same.First()["NAME"]}: rename one of them"));
        var to = new WireWriter();
        foreach (var kind in kinds)
        {
            (string, Cell)[] record =
            [
                ("ID", Cells.Byte), ("NAME", Text), ("TIME", kind is "STATE" or "FLOAT" ? Real : (_, _) => { })
            ];
            to.Array(table.Rows.Where(row => row["KIND"] == kind).Convert(report, row => Encode(row, record)),
                (_, key) => to.Raw(key));
        }
        return to.ToArray();
    }

    // Assigns numbers to names, starting at 1 in the order of first use. 0 means no name.
    sealed class NumberedNames(Func<string, string> stored)
    {
        readonly Dictionary<string, ushort> numbers = [];

        public ushort this[string name]
        {
            get
            {
                if (name == "")
                    return 0;
                if (!numbers.TryGetValue(name, out var number))
                    numbers[name] = number = checked((ushort)(numbers.Count + 1));
                return number;
            }
        }

        public IEnumerable<object[]> Rows => numbers.Keys.Select(name => new object[] { stored(name) });
    }
}
