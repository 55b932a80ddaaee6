using Larkfield.LocalWorld.Battle;

namespace Larkfield.ContentBuilder;

/// <summary>Checks the tables that the local server needs, and writes them into the game's database.</summary>
sealed class ServerTables(TableSet tables, Func<string, ushort> assetNumber, Func<string, ushort> textNumber)
{
    // S_LOOK must come before the tables that refer to its rows.
    static readonly (string Name, Type Row)[] Written =
    [
        ("TIER_RATE", typeof(rk.TierRate)), ("EVENT_INFO", typeof(rk.EventInfo)), ("EVENT_REWARD", typeof(rk.EventReward)),
        ("CASH_PRODUCT", typeof(rk.CashProduct)), ("CASH_PRODUCT_VAL", typeof(rk.CASH_PRODUCT_VAL)),
        ("STORE_BANNER", typeof(LocalWorld.BannerRow)),
        ("S_LOOK", typeof(LookRow)), ("S_RULE", typeof(RuleRow)), ("S_SKILL", typeof(SkillRow)), ("S_ACT", typeof(ActRow)),
        ("S_BUFF", typeof(BuffRow)), ("S_UNIT", typeof(UnitRow)), ("S_STAGE", typeof(StageRow)),
    ];

    readonly Dictionary<(string Kind, string Name), int> numbers = [];

    public static IEnumerable<string> Names => Written.Select(table => table.Name);

    public void Write(DatabaseWriter database, Action<Problem> report)
    {
        foreach (var (no, stat) in tables["STAT_DEF"].Rows.Index())
            numbers[(BattleNames.Stat, stat["STAT_NAME"])] = no;
        foreach (var key in tables["B_A"].Rows)
            numbers[(key["KIND"], key["NAME"])] = int.TryParse(key["ID"], out var id) ? id : 0;
        foreach (var pivot in tables["B_PVS"].Rows)
            Find(BattleNames.Text, pivot["NAME"]);

        var names = new BattleNames(Find);
        foreach (var (name, type) in Written)
        {
            string[] columns = [.. RowReader.Columns(type).Select(column => column.Name)];
            tables[name].AllowOnly(columns, report);
            database.Add(name, columns.Select(column => column + " TEXT"), tables[name].Rows.Convert<object[]>(report, row =>
            {
                Check(row, type, names);
                return [.. columns.Select(column => row[column])];
            }));
        }
        RequireNames("S_RULE", BattleContent.RuleNames, report);
        RequireNames("S_LOOK", BattleContent.LookNames, report);
        database.Add("S_NAME", ["KIND TEXT", "NAME TEXT", "NO INTEGER"],
            numbers.Select(name => new object[] { name.Key.Kind, name.Key.Name, name.Value }));
        Copy(database, "S_SPOT", "B_FS", "FIELD_NAME", "SPOT_NAME", "X", "Y", "Z", "DAngle");
        Copy(database, "S_LEVEL", "B_FC", "FIELD_NAME", "MainSceneName");
        Copy(database, "S_BODY", "B_JOB", "JOB_IDX", "BODY_RADIUS");
    }

    /// <summary>Simulates a battle for each skill and records its messages, which the game plays as the skill's
    /// preview. The database must already contain all other tables without errors.</summary>
    public static IEnumerable<object[]> RecordPreviews(DatabaseWriter database)
    {
        var content = new BattleContent(database.Handle, meshOf: _ => null);
        return from skill in content.Skills.Values
               where skill is { Shown: not null, IsPassive: false }
               let hero = skill.Shown!.HERO_IDX
               select new object[] { hero, skill.SKILL_IDX, SkillPreviews.Record(content, hero, skill.SKILL_IDX) };
    }

    int? Find(string kind, string name)
    {
        if (kind is BattleNames.Asset or BattleNames.Text)
            numbers[(kind, name)] = kind == BattleNames.Asset ? assetNumber(name) : textNumber(name);
        return numbers.TryGetValue((kind, name), out var number) ? number : null;
    }

    void Check(Row row, Type type, BattleNames names)
    {
        object read;
        try
        {
            read = RowReader.Read(type, column => row[column], names);
        }
        catch (FormatException e)
        {
            throw row.Error(e.Message);
        }
        if (FaultOf(read) is { } fault)
            throw row.Error(fault);
    }

    string? FaultOf(object row) => row switch
    {
        RuleRow { FORMULA: null } => "FORMULA is missing",
        LookRow { PRESETS.Length: > 4 } => "PRESETS holds four at the most",
        ActRow { SHAPE: Shape.Arc or Shape.Box, SIZE.Length: not 2 } => "SIZE should be two numbers for an arc or a box",
        ActRow { SHAPE: Shape.Circle or Shape.Chain, SIZE.Length: not 1 } => "SIZE should be one number",
        ActRow { WARN: > 0, SHAPE: Shape.Target or Shape.Chain } => "WARN needs a circle, an arc or a box",
        ActRow { FLIGHT: Flight.Pierce or Flight.TimedPierce or Flight.Boomerang, SHAPE: not Shape.Box }
            => "This FLIGHT needs a box",
        ActRow { FLIGHT: not Flight.None, MISSILE.No: 0 } => "FLIGHT needs a MISSILE",
        ActRow { DO: Outcome.Damage or Outcome.Heal or Outcome.Push or Outcome.Dash, AMOUNT: null } => "AMOUNT is missing",
        StageRow stage => FaultOf(stage),
        _ => null,
    };

    string? FaultOf(StageRow stage)
    {
        if (stage.RULES != "" && !RuleSet.All.ContainsKey(stage.RULES))
            return $"RULES should be one of {string.Join(", ", RuleSet.All.Keys)}";
        var gates = stage.GATES.Select(gate => gate.Split(':')).ToList();
        if (gates.Exists(gate => gate.Length is not (4 or 5) || gate.Where((_, i) => i != 1).Any(number => !int.TryParse(number, out _))))
            return "GATES should be a list of step:spot:width:depth, with :monster for a door";
        var level = tables["STAGE"].Rows.FirstOrDefault(row => row.Key("STAGE_IDX") == stage.STAGE_IDX.ToString())?["FIELD_NAME"];
        var unknown = stage.STARTS.Select(start => start.Split(':')[^1]).Concat(gates.Select(gate => gate[1])).Concat(stage.ROUTE)
            .Except(tables["B_FS"].Rows.Where(spot => spot["FIELD_NAME"] == level).Select(spot => spot["SPOT_NAME"]))
            .FirstOrDefault();
        return unknown == null ? null : $"Stage {stage.STAGE_IDX} has no spot \"{unknown}\" (B_FS)";
    }

    // Reports the rows that the battle server needs in this table, but that are missing. Content without skills needs
    // none, because it has no battles.
    void RequireNames(string table, string[] names, Action<Problem> report)
    {
        if (tables["S_SKILL"].Rows.Count > 0)
            foreach (var missing in names.Except(tables[table].Rows.Select(row => row["NAME"])))
                report(new(tables[table].File, 1, $"The battle server needs a row {missing}"));
    }

    void Copy(DatabaseWriter database, string to, string from, params string[] columns)
        => database.Add(to, columns.Select(column => column + " TEXT"), tables[from].Rows.Select(row
            => columns.Select(object (column) => column.EndsWith("_IDX") ? row.Key(column) : row[column]).ToArray()));
}
