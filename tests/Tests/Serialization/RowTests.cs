using SQLitePCL;

namespace Larkfield.Tests.Serialization;

/// <summary>Tests how rows of a real database file are read into records.</summary>
public sealed class RowTests : IDisposable
{
    readonly string path = Path.GetTempFileName();
    readonly sqlite3 db;

    public RowTests()
    {
        Batteries_V2.Init();
        Assert.Equal(raw.SQLITE_OK, raw.sqlite3_open(path, out db));
    }

    public void Dispose()
    {
        raw.sqlite3_close_v2(db);
        File.Delete(path);
    }

    List<T> Query<T>(string sql, params int[] arguments)
    {
        Assert.Equal(raw.SQLITE_OK, raw.sqlite3_prepare_v2(db, sql, out var statement));
        using (statement)
        {
            for (var i = 0; i < arguments.Length; i++)
                raw.sqlite3_bind_int(statement, i + 1, arguments[i]);
            var reader = new RowReader<T>(statement);
            var rows = new List<T>();
            while (raw.sqlite3_step(statement) == raw.SQLITE_ROW)
                rows.Add(reader.Read());
            return rows;
        }
    }

    public class Everything
    {
        public bool Flag;
        public sbyte Small;
        public short Short;
        public byte Byte;
        public uint Uint;
        public ulong Ulong;
        public float Float;
        public double Double;
        public string? Text = "default";
        public byte[]? Blob;
        public DateTime Date;
        public Session.PacketType Kind;
        public int[]? Array = [1];
        public UUID? Id = new();
        [ClientState] public int Own;
        public static int Shared;
        public int Untouched = 4;
    }

    [Fact]
    public void Columns_fill_the_fields_of_exactly_their_names()
    {
        raw.sqlite3_exec(db, """
            CREATE TABLE UNIT_SKILL (UNIT_SEQ INTEGER, SKILL_GROUP INTEGER, LEVEL INTEGER, OTHER TEXT);
            INSERT INTO UNIT_SKILL VALUES (9000000000, 2, 3, 'x'), (1, '12 apples', NULL, 'x');
            """);
        var skills = Query<rk.UnitSkill>("SELECT * FROM UNIT_SKILL WHERE SKILL_GROUP <> ?", 5);
        Assert.Equal([(9000000000, 2, 3), (1, 12, 0)], skills.Select(s => (s.UNIT_SEQ, s.SKILL_GROUP, s.LEVEL)));
        Assert.Equal(0, Query<rk.UnitSkill>("SELECT LEVEL AS level FROM UNIT_SKILL")[0].LEVEL);
        Assert.Equal(8, Query<rk.UnitSkill>("SELECT 7 AS LEVEL, 8 AS LEVEL")[0].LEVEL);
    }

    [Fact]
    public void Each_type_reads_its_column()
    {
        var row = Query<Everything>("""
            SELECT 2 AS Flag, 300 AS Byte, 70000 AS Short, 130 AS Small, -1 AS Uint, -1 AS Ulong, 0.1 AS Float, 0.1 AS Double, '등불 🏮' AS Text,
                   x'0102' AS Blob, '2024-05-06 07:08:09' AS Date, 2 AS Kind, 5 AS Array, 'x' AS Id, 6 AS Own, 7 AS Shared
            """)[0];
        Assert.Equal((true, 44, 4464, -126, uint.MaxValue, ulong.MaxValue),
            (row.Flag, row.Byte, row.Short, row.Small, row.Uint, row.Ulong));
        Assert.Equal((0.1f, 0.1, "등불 🏮", new DateTime(2024, 5, 6, 7, 8, 9)), (row.Float, row.Double, row.Text, row.Date));
        Assert.Equal([1, 2], row.Blob!);
        Assert.Equal((Session.PacketType.COMPRESS, null, null, 6, 0, 4),
            (row.Kind, row.Array, row.Id, row.Own, Everything.Shared, row.Untouched));

        var empty = Query<Everything>("SELECT NULL AS Text, NULL AS Blob, NULL AS Double, '' AS Id")[0];
        Assert.Equal((null, null, 0), (empty.Text, empty.Blob, empty.Double));
        Assert.Contains("Date", Assert.Throws<FormatException>(() => Query<Everything>("SELECT NULL AS Date")).Message);

        var longText = new string('긴', 500);
        Assert.Equal(longText, Query<Everything>($"SELECT '{longText}' AS Text")[0].Text);
    }

    [Fact]
    public void Json_overwrites_the_columns_to_its_left()
    {
        var row = Query<rk.StageMonster>(
            """SELECT 1 AS STAGE_IDX, 3 AS CAMP, '{"STAGE_IDX":5,"WAVE":6,"DROP_ITEMS":[7,8],"X":1}' AS EXTRA_S, 2 AS WAVE, NULL AS EXTRA_S""")[0];
        Assert.Equal((5, 3, 2), (row.STAGE_IDX, row.CAMP, row.WAVE));
        Assert.Equal([7, 8], row.DROP_ITEMS!);
    }

    [Fact]
    public void The_stat_formulas_of_a_hero_come_as_pairs_and_become_a_map()
    {
        var row = Query<rk.HeroStat>(
            """SELECT 101 AS HERO_IDX, '{"StatInfoKV":[{"K":1,"V":"LV*58+520"},{"K":4,"V":"150"}]}' AS EXTRA_S""")[0];
        Assert.Equal(new Dictionary<int, string> { [1] = "LV*58+520", [4] = "150" }, row.StatInfo);
        Assert.Null(row.StatInfoKV);
    }
}
