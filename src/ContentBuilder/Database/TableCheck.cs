using System.Text;
using System.Text.RegularExpressions;

namespace Larkfield.ContentBuilder;

/// <summary>Checks the assumptions that the game makes about its tables: required and referenced rows exist, keys are
/// unique, words are known, and settings and formulas can be parsed.</summary>
static class TableCheck
{
    public static void Run(TableSet tables, Action<Problem> report)
    {
        foreach (var reference in References.All)
            reference.Check(tables, report);
        foreach (var kind in Kinds.All.Concat(Kinds.Switches(tables)))
            kind.Check(tables, report);
        foreach (var (table, column, value) in Required)
            if (!tables[table].Rows.Any(row => row.Key(column) == tables.Resolve(value)))
                report(new(tables[table].File, 1, $"The game needs a row with {column} {value}"));
        foreach (var key in Unique)
            CheckUnique(tables, key, report);
        foreach (var (table, isSound, otherwise) in Rules)
            foreach (var row in tables[table].Rows.Where(row => !isSound(row)))
                report(row.Error(otherwise));
        CheckSpots(tables, report);
        CheckQuestSteps(tables["QUEST"], report);
        CheckLevels(tables["LEVEL_EXP"], report);
        CheckLoot(tables, report);
        CheckSettings(tables["SETTING"], report);
        foreach (var (table, formulas) in Formulas)
            foreach (var row in tables[table].Rows)
                foreach (var formula in formulas(row))
                    CheckFormula(row, formula, report);
    }

    static readonly (string Table, string Column, string Value)[] Required =
    [
        ("GUID", "GUKEY", "PLAYER"), ("GUID", "GUKEY", "HP"), ("GUID", "GUKEY", "F_MOVE_SPEED"), ("GUID", "GUKEY", "B_MON"),
        ("STAT_DEF", "STAT_IDX", "HP"), ("STAT_DEF", "STAT_IDX", "F_MOVE_SPEED"), ("STAT_DEF", "STAT_IDX", "B_MON"),
        ("STAGE", "FIELD_TYPE", "LOBBY"), ("STAGE", "STAGE_TYPE", "NORMAL"),
        ("ITEM", "ITEM_TYPE", "PET"), ("ITEM", "ITEM_TYPE", "RIDE"),
        ("TRY_CNT", "KEY_TYPE", "INFINITE_TOWER_SWEEP"),
        ("TYPE_INFO", "TYPE", "HERO_EXP"), ("TYPE_INFO", "TYPE", "PVP_EXP"), ("TYPE_INFO", "TYPE", "ACP"),
        ("SETTING", "SETTING_KEY", "SERVER_TIME_ZONE"), ("SETTING", "SETTING_KEY", "TEAM_TYPE_MAX_UNIT"),
        ("SETTING", "SETTING_KEY", "FILTER_ITEM_EQUIP_WEAPON"), ("SETTING", "SETTING_KEY", "FILTER_ITEM_EQUIP_ARMOR"),
        ("SETTING", "SETTING_KEY", "FILTER_ITEM_EQUIP_ACCESSORY"),
    ];

    // Columns whose values must be unique, because the game finds only one row for each value. "+" joins columns that
    // must be unique together.
    static readonly string[] Unique =
    [
        "GUID.GUKEY", "GUID.GUIDX", "SETTING.SETTING_KEY", "TYPE_INFO.TYPE", "LOADING_TIP.TIP_IDX", "STAT_DEF.STAT_IDX",
        "TIME_CONDITION.TIME_KEY",
        "USER_RESOURCE_TYPE.RESOURCE_TYPE", "LEVEL_EXP.LVEXP_IDX", "REWARD.REWARD_SEQ", "TRY_CNT.TRY_CNT_IDX",
        "FORMULA_DEF.NAME_IDX",
        "HERO.HERO_IDX", "HERO_STAT.HERO_IDX", "HERO_SKILL.SKILL_IDX", "TALENT.TALENT_IDX",
        "TALENT_CONDITION.HERO_IDX+LEVEL", "BUFF.BUFF_IDX", "BUFF_DESC.BUFF_IDX",
        "ITEM.ITEM_IDX", "LISTSOURCE.SEQ", "PRODUCT.PRODUCT_IDX", "MARKET.MARKET_IDX", "CATEGORY.CATEGORY_SEQ",
        "QUEST.QUEST_SEQ", "SCENE.SCENE_IDX", "NPC.NPC_IDX", "NPC_CONDITION.SEQ", "COMMUNITY.NPC_IDX",
        "ACHIEVEMENT.ACHIEVEMENT_IDX+ORDER", "TITLE.TITLE_IDX",
        "STAGE.STAGE_IDX", "MONSTER.MOB_IDX", "STAGE_MONSTER.MOB_SEQ", "DUNGEON.DUNGEON_IDX", "RAID.RAID_IDX",
        "CHALLENGE.CHALLENGE_SEQ", "PVP.PVP_IDX", "RANK.RANK_IDX",
        "EMBLEM.EMBLEM_IDX", "GUILD_CASTLE.CASTLE_IDX", "GUILD_SKILL.SKILL_IDX", "GUILD_TREE.TREE_IDX",
        "GUILD_TREE_ACTION.TREE_ACTION_IDX",
        "B_A.KIND+ID", "B_E.EFFECT_LIST_IDX", "B_ET.TEMPLATE_IDX", "B_FC.FIELD_NAME", "B_FS.FIELD_NAME+SPOT_NAME",
        "B_JOB.JOB_IDX", "B_SKILL.SKILL_IDX",
        "S_BUFF.BUFF_IDX", "S_LOOK.NAME", "S_RULE.NAME", "S_SKILL.SKILL_IDX", "S_STAGE.STAGE_IDX", "S_UNIT.JOB_IDX",
    ];

    static void CheckUnique(TableSet tables, string key, Action<Problem> report)
    {
        var (table, columns) = Reference.Split(key);
        var seen = new Dictionary<string, Row>();
        foreach (var row in tables[table].Rows)
        {
            if (seen.TryAdd(row.Key(columns), row))
                continue;
            var first = seen[row.Key(columns)];
            var line = first.Table == row.Table ? $"Line {first.Line}" : $"Line {first.Line} of {first.Table.File}";
            report(row.Error($"{line} has the same {string.Join(" and ", columns)}"));
        }
    }

    static readonly (string Table, Predicate<Row> IsSound, string Otherwise)[] Rules =
    [
        ("TRY_CNT", row => row["KEY_TYPE"] != "", "A counter needs a KEY_TYPE"),
        ("TRY_CNT", row => Regex.IsMatch(row["RESET_TYPE"], "^(|NONE|(HOURLY|DAILY|DAYS|WEEKLY|MONTHLY)_[0-9]+)$"),
            "RESET_TYPE should be NONE, or HOURLY, DAILY, DAYS, WEEKLY or MONTHLY with a number, such as DAILY_5"),
        ("STAT_DEF", row => row["STAT_LEVEL"] != "", "A stat needs a STAT_LEVEL, its place in lists"),
        ("FIELDBOSS", row => uint.TryParse(row["SPAWN_AT"], out var time) && time < 2400 && time % 100 < 60,
            "SPAWN_AT should be a time of day, such as 930 or 2100"),
        ("SETTING", row => row["SETTING_KEY"] != "SORT_ORDER_ITEM_BASE"
            || row["SETTING_VALUE"].Split(',', StringSplitOptions.TrimEntries).Contains("SORT_ORDER_ITEM"),
            "The list needs the entry SORT_ORDER_ITEM, the place of what the player sorts by"),
        ("LEVEL_ST", row => Takes(row["DESCRIPTION"], 1), "DESCRIPTION can have {0} for the value, and no other braces"),
        ("DISPLAY_CONDITION", row =>
            Takes(row["LOCKED_STRING"], row["SYSTEM_TYPE"] == "MAP" && row["CHECK_TYPE"] == "QUEST" ? 3 : 1),
            "LOCKED_STRING can have {0} for the level or quest; {1} and {2} only where a quest opens a map"),
    ];

    // Whether the text is a valid format string that needs at most this number of values.
    static bool Takes(string format, int values)
    {
        try
        {
            return CompositeFormat.Parse(format).MinimumArgumentCount <= values;
        }
        catch (FormatException)
        {
            return false;
        }
    }

    // Checks that the spots of NPCs and monsters exist in the fields of their stages.
    static void CheckSpots(TableSet tables, Action<Problem> report)
    {
        var fields = tables["STAGE"].Rows.ToLookup(stage => stage.Key("STAGE_IDX"), stage => stage["FIELD_NAME"]);
        var spots = tables["B_FS"].Rows.Select(spot => (spot["FIELD_NAME"], spot["SPOT_NAME"])).ToHashSet();
        foreach (var row in tables["NPC"].Rows.Concat(tables["NPC_CONDITION"].Rows).Concat(tables["STAGE_MONSTER"].Rows))
            if (row["SPOT_NAME"] != "" && fields[row.Key("STAGE_IDX")].FirstOrDefault() is { } field
                && !spots.Contains((field, row["SPOT_NAME"])))
                report(row.Error($"SPOT_NAME: the field {field} of this stage has no spot {row["SPOT_NAME"]} (B_FS)"));
    }

    // Checks that the steps of each quest are numbered without gaps, because a quest can't continue after a gap.
    static void CheckQuestSteps(Table quests, Action<Problem> report)
    {
        foreach (var quest in quests.Rows.GroupBy(row => row.Key("QUEST_IDX")))
            if (quest.OrderBy(row => Number(row["QUEST_ORDER"])).Where((row, i) => Number(row["QUEST_ORDER"]) != i + 1)
                .FirstOrDefault() is { } step)
                report(step.Error($"The steps of quest {quest.Key} should count from 1, each number once"));
    }

    // Checks that the rows of each level table are together and in order, because the game adds up the experience in
    // row order.
    static void CheckLevels(Table levels, Action<Problem> report)
    {
        var begun = new HashSet<string>();
        Row? before = null;
        foreach (var row in levels.Rows)
        {
            var track = row["LVEXP_KEY"];
            if (!begun.Add(track) && (before!["LVEXP_KEY"] != track || Number(row["LEVEL"]) != Number(before["LEVEL"]) + 1))
                report(row.Error($"The rows of {track} should lie together, one level after the other"));
            before = row;
        }
    }

    // Checks that players can get in a stage what DROP_ITEMS names for it, because its page promises these items.
    static void CheckLoot(TableSet tables, Action<Problem> report)
    {
        // The server replaces gear by that of the hero's own class, which has the same group and type.
        var kinds = tables["ITEM"].Rows.Where(item => item["OWN_HERO_IDX"] is not ("" or "0"))
            .ToLookup(item => item.Key("ITEM_IDX"), item => item.Key("ITEM_GROUP_IDX", "ITEM_TYPE"));
        var drops = tables["DROP_REWARD"].Rows.ToLookup(row => row.Key("DROP_REWARD_IDX"), row => KindOf(row["REWARD_VALUE"]));
        var prizes = tables["REWARD"].Rows.Where(row => row["SYSTEM_TYPE"] is "STAGE" or "DICE")
            .ToLookup(row => row["SUB_SYSTEM_TYPE"], row => KindOf(row["REWARD_VALUE"]));
        foreach (var stage in tables["STAGE_MONSTER"].Rows.GroupBy(row => row.Key("STAGE_IDX")))
        {
            var loot = stage.SelectMany(row => drops[row.Key("DROP_REWARD_IDX")]).Concat(prizes[stage.Key]).ToHashSet();
            foreach (var row in stage)
                if (Array.Find(row["DROP_ITEMS"].Split(' '), item => item != "" && !loot.Contains(KindOf(item))) is { } missing)
                    report(row.Error($"DROP_ITEMS: nobody can get the item {missing} in this stage"));
        }

        string KindOf(string item) => kinds[item].FirstOrDefault(item);
    }

    // Parses a number. Returns 0 for invalid text, which was already reported when the row was read.
    static int Number(string text) => int.TryParse(text, out var number) ? number : 0;

    static readonly (string Table, Func<Row, IEnumerable<string>> In)[] Formulas =
    [
        ("REWARD", row => [row["REWARD_CALC"]]),
        ("SETTING", row => IsFormulaKey(row["SETTING_KEY"]) ? [row["SETTING_VALUE"]] : []),
        ("FORMULA_DEF", row => [row["STAT"][(row["STAT"].IndexOf('=') + 1)..]]),
        ("HERO_STAT", row => row["StatInfoKV"].Split(' ').Select(stat => stat[(stat.IndexOf(':') + 1)..])),
        ("TALENT", row => row["VALUE"].Split(',')),
        ("HERO_SKILL", row => row["VALUE"].Split(',').Append(row["OPEN_CONDITION"])),
    ];

    static bool IsFormulaKey(string key)
        => key.EndsWith("_EQ", StringComparison.Ordinal) || key.Contains("UP_STAT")
            || key.StartsWith("FUSION", StringComparison.Ordinal)
        || key is "STAGE_DIFFICULTY" or "GUILD_WAR_POINT" or "ARENA_POINT" or "CLASSIC_POINT" or "HERO_TALENT_POINT"
            or "GUILDRVR_CALC_USERSCORE"
            or "BATTLE_POWER_STANDARD" or "BATTLE_POWER_STANDARD_LV" or "COST_DEL_REBIRTH_DEBUFF" or "UNIT_MAX_EXP";

    // Checks that all settings can be parsed and that no list is missing, because the game has no defaults for lists.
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
