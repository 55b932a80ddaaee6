namespace Larkfield.ContentBuilder;

/// What the game relies on without asking: rows that others name, rows it can't start without, settings and formulas it can read.
static class TableCheck
{
    public static void Run(TableSet tables, Action<Problem> report)
    {
        foreach (var reference in References.All)
            reference.Check(tables, report);
        foreach (var (table, column, value) in Required)
            if (!tables[table].Rows.Any(row => row[column] == value))
                report(new(tables[table].File, 1, $"The game needs a row with {column} {value}"));
        CheckSettings(tables["SETTING"], report);
        foreach (var (table, formulas) in Formulas)
            foreach (var row in tables[table].Rows)
                foreach (var formula in formulas(row))
                    CheckFormula(row, formula, report);
    }

    static readonly (string Table, string Column, string Value)[] Required =
    [
        ("GUID", "GUKEY", "PLAYER"), ("GUID", "GUKEY", "HP"), ("GUID", "GUKEY", "F_MOVE_SPEED"), ("GUID", "GUKEY", "B_MON"),
        ("STAGE", "FIELD_TYPE", "LOBBY"), ("STAGE", "STAGE_TYPE", "NORMAL"),
        ("ITEM", "ITEM_TYPE", "PET"), ("ITEM", "ITEM_TYPE", "RIDE"),
        ("TRY_CNT", "KEY_TYPE", "INFINITE_TOWER_SWEEP"),
        ("TYPE_INFO", "TYPE", "HERO_EXP"), ("TYPE_INFO", "TYPE", "PVP_EXP"), ("TYPE_INFO", "TYPE", "ACP"),
        ("SETTING", "SETTING_KEY", "SERVER_TIME_ZONE"), ("SETTING", "SETTING_KEY", "TEAM_TYPE_MAX_UNIT"),
        ("SETTING", "SETTING_KEY", "FILTER_ITEM_EQUIP_WEAPON"), ("SETTING", "SETTING_KEY", "FILTER_ITEM_EQUIP_ARMOR"),
        ("SETTING", "SETTING_KEY", "FILTER_ITEM_EQUIP_ACCESSORY"),
    ];

    static readonly (string Table, Func<Row, IEnumerable<string>> In)[] Formulas =
    [
        ("REWARD", row => [row["REWARD_CALC"]]),
        ("SETTING", row => IsFormulaKey(row["SETTING_KEY"]) ? [row["SETTING_VALUE"]] : []),
        ("FORMULA_DEF", row => [row["STAT"][(row["STAT"].IndexOf('=') + 1)..]]),
        ("HERO_STAT", row => row["StatInfoKV"].Split(' ').Select(stat => stat[(stat.IndexOf(':') + 1)..])),
        ("HERO_SKILL", row => row["VALUE"].Split(',').Append(row["OPEN_CONDITION"])),
    ];

    static bool IsFormulaKey(string key) => key.EndsWith("_EQ", StringComparison.Ordinal) || key.Contains("UP_STAT") || key.Contains("FUSION_STAT");

    /// Arrays are read without asking whether they are there; the others fall back on 0 or nothing.
    static void CheckSettings(Table table, Action<Problem> report)
    {
        var target = new rk.GlobalSettingStruct();
        foreach (var row in table.Rows)
            try
            {
                SettingProvider.Apply(new() { SETTING_KEY = row["SETTING_KEY"], SETTING_VALUE = row["SETTING_VALUE"] }, target);
            }
            catch (FormatException e)
            {
                report(row.Error(e.Message));
            }
        foreach (var field in typeof(rk.GlobalSettingStruct).GetFields())
            if (field.FieldType.IsArray && !table.Rows.Any(row => row["SETTING_KEY"] == field.Name))
                report(new(table.File, 1, $"The game needs the setting {field.Name}, a list"));
    }

    static void CheckFormula(Row row, string formula, Action<Problem> report)
    {
        try
        {
            _ = new VLExpression(formula);
        }
        catch (VLExParseError e)
        {
            report(row.Error($"\"{formula}\" is no formula: {e.Message}"));
        }
    }
}
