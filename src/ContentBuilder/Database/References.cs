namespace Larkfield.ContentBuilder;

/// <summary>A column that refers to keys of another table. 0 and "" mean no reference. A key of two columns is written
/// "QUEST_IDX+QUEST_ORDER". With a condition such as "REWARD_TYPE=ITEM" or "QUEST_TYPE!=HERO", only matching rows are
/// checked.</summary>
sealed record Reference(string From, string To, string? When = null)
{
    public void Check(TableSet tables, Action<Problem> report)
    {
        var (table, columns) = Split(From);
        var (target, key) = Split(To);
        var keys = tables[target].Rows.Select(row => row.Key(key)).ToHashSet();
        foreach (var row in tables[table].Rows.Where(Applies))
            foreach (var name in Named(row, columns).Where(name => !keys.Contains(name)))
                report(row.Error($"{columns[^1]}: there is no {target} with {string.Join(", ", key)} {name}"));
    }

    bool Applies(Row row)
        => When?.Split('=') is not [var column, var value]
            || (column.EndsWith('!') ? row[column[..^1]] != value : row[column] == value);

    // Returns the keys of the rows to which this row refers in these columns. A single column can contain several keys.
    static IEnumerable<string> Named(Row row, string[] columns) => columns is [var column]
        ? row[column].Split([' ', ','], StringSplitOptions.RemoveEmptyEntries).Where(name => name != "0")
            .Select(row.Table.Set.Resolve)
        : columns.Any(part => row[part] is "" or "0") ? [] : [row.Key(columns)];

    public static (string Table, string[] Columns) Split(string name)
        => name.Split('.') is [var table, var columns] ? (table, columns.Split('+')) : throw new ArgumentException(name);
}

static class References
{
    public static readonly Reference[] All =
    [
        new("STAT_DEF.STAT_IDX", "GUID.GUIDX"),
        new("HERO.DEFAULT_WEAPON_IDX", "ITEM.ITEM_IDX"),
        new("HERO.DEFAULT_BODY_IDX", "ITEM.ITEM_IDX"),
        new("HERO.DEFAULT_HAND_IDX", "ITEM.ITEM_IDX"),
        new("HERO.DEFAULT_LEG_IDX", "ITEM.ITEM_IDX"),
        new("HERO.HERO_IDX", "HERO_STAT.HERO_IDX"),
        new("HERO.HERO_IDX", "B_JOB.JOB_IDX"),
        new("HERO.COST_TYPE", "USER_RESOURCE_TYPE.RESOURCE_TYPE"),
        new("HERO_SKILL.HERO_IDX", "HERO.HERO_IDX"),
        new("HERO_SKILL.SKILL_IDX", "B_SKILL.SKILL_IDX"),
        new("HERO_SKILL.TALENT_IDX", "TALENT.TALENT_IDX"),
        new("TALENT_CONDITION.HERO_IDX", "HERO.HERO_IDX"),
        new("TALENT_CONDITION.TALENT1_IDX", "TALENT.TALENT_IDX"),
        new("TALENT_CONDITION.TALENT2_IDX", "TALENT.TALENT_IDX"),
        new("TALENT_CONDITION.TALENT3_IDX", "TALENT.TALENT_IDX"),
        new("ITEM.OWN_HERO_IDX", "HERO.HERO_IDX"),
        new("ITEM.ITEM_TYPE", "TYPE_INFO.TYPE"),
        new("ITEM.ITEM_SET_EFFECT_IDX", "ITEM_SET_EFFECT.ITEM_SET_EFFECT_IDX"),
        new("ITEM.ITEM_OPT_TYPE_LIST", "STAT_DEF.STAT_IDX"),
        new("ITEM.ITEM_LISTSOURCE_LIST", "LISTSOURCE.SEQ"),
        new("LISTSOURCE.DISPLAY_CONDITION_KEY", "DISPLAY_CONDITION.SYSTEM_TYPE"),
        new("ITEM.SELL_COST_TYPE", "USER_RESOURCE_TYPE.RESOURCE_TYPE"),
        new("ITEM.TRADE_COST_TYPE", "USER_RESOURCE_TYPE.RESOURCE_TYPE"),
        new("ITEM.TAKE_OFF_COST_TYPE", "USER_RESOURCE_TYPE.RESOURCE_TYPE"),
        new("ITEM_SET_EFFECT.STAT_IDX", "STAT_DEF.STAT_IDX"),
        new("ITEM.USE_IDX", "GACHA.GACHA_IDX", "USE_TYPE=GACHA"),
        .. Enumerable.Range(1, 3).Select(n => new Reference($"ITEM.ORI_OPT{n}_TYPE_IDX", "STAT_DEF.STAT_IDX")),
        .. Enumerable.Range(1, 7).Select(n => new Reference($"RECIPE.MATERIAL{n}_IDX", "ITEM.ITEM_IDX")),
        new("RECIPE.COST_TYPE", "USER_RESOURCE_TYPE.RESOURCE_TYPE"),
        new("TALENT.TALENT_STAT_IDX", "STAT_DEF.STAT_IDX"),
        new("BUFF.STAT_IDX", "STAT_DEF.STAT_IDX"),
        new("GUILD_SKILL.SKILL_IDX", "BUFF.BUFF_IDX"),
        new("GUILD_SKILL.COST_TYPE", "USER_RESOURCE_TYPE.RESOURCE_TYPE"),
        new("GUILD_SKILL.LEVELUP_TYPE", "USER_RESOURCE_TYPE.RESOURCE_TYPE"),
        new("GUILD_TREE.LEVELUP_TYPE", "USER_RESOURCE_TYPE.RESOURCE_TYPE"),
        new("GUILD_TREE_ACTION.COST_TYPE", "USER_RESOURCE_TYPE.RESOURCE_TYPE"),
        new("LEVEL_ST.STAT_IDX", "STAT_DEF.STAT_IDX"),
        new("LEVEL_EXP.COST_TYPE", "USER_RESOURCE_TYPE.RESOURCE_TYPE"),
        new("STAGE.BASE_STAGE_IDX", "STAGE.STAGE_IDX"),
        new("STAGE.FIELD_NAME", "B_FC.FIELD_NAME"),
        new("STAGE.TIP_LIST", "LOADING_TIP.TIP_IDX"),
        new("AREA.STAGE_IDX", "STAGE.STAGE_IDX"),
        new("NPC.STAGE_IDX", "STAGE.STAGE_IDX"),
        new("NPC.NPC_IDX", "NPC_CONDITION.NPC_IDX"),
        new("NPC_CONDITION.NPC_IDX", "NPC.NPC_IDX"),
        new("NPC_CONDITION.STAGE_IDX", "STAGE.STAGE_IDX"),
        new("NPC_CONDITION.JOB_IDX", "B_JOB.JOB_IDX"),
        new("NPC_CONDITION.QUEST_IDX+QUEST_ORDER", "QUEST.QUEST_IDX+QUEST_ORDER"),
        new("NPC_CONDITION.QUEST_IDX", "QUEST.QUEST_IDX"),
        new("COMMUNITY.NPC_IDX", "NPC.NPC_IDX"),
        new("MONSTER.BASE_MOB_IDX", "B_JOB.JOB_IDX"),
        new("MONSTER.BASE_MOB_IDX", "MONSTER.MOB_IDX"),
        new("STAGE_MONSTER.STAGE_IDX", "STAGE.STAGE_IDX"),
        new("STAGE_MONSTER.MOB_IDX", "MONSTER.MOB_IDX"),
        new("STAGE_MONSTER.DROP_REWARD_IDX", "DROP_REWARD.DROP_REWARD_IDX"),
        new("STAGE_MONSTER.DROP_ITEMS", "ITEM.ITEM_IDX"),
        new("DROP_REWARD.REWARD_VALUE", "ITEM.ITEM_IDX", "REWARD_TYPE=ITEM"),
        new("FIELDBOSS.STAGE_IDX", "STAGE.STAGE_IDX"),
        new("FIELDBOSS.MOB_IDX", "MONSTER.MOB_IDX"),
        new("QUEST.NPC_IDX", "NPC.NPC_IDX", "QUEST_TYPE!=HERO"),
        new("QUEST.NPC_IDX", "HERO.HERO_IDX", "QUEST_TYPE=HERO"),
        new("QUEST.DIALOGUE_IDX", "SCENE.SCENE_IDX"),
        new("QUEST.PRE_QUEST1_IDX", "QUEST.QUEST_IDX"),
        new("QUEST.PRE_QUEST2_IDX", "QUEST.QUEST_IDX"),
        new("QUEST.LOC_TARGET_IDX", "STAGE.STAGE_IDX"),
        new("QUEST.START_SCENE_IDX", "SCENE.SCENE_IDX"),
        new("QUEST.END_SCENE_IDX", "SCENE.SCENE_IDX"),
        new("QUEST_CONDITION.QUEST_IDX+QUEST_ORDER", "QUEST.QUEST_IDX+QUEST_ORDER"),
        new("QUEST_CONDITION.CONDITION_IDX", "ITEM.ITEM_IDX", "CONDITION_TYPE=ITEM"),
        new("QUEST_CONDITION.CONDITION_IDX", "MONSTER.MOB_IDX", "CONDITION_TYPE=MOB"),
        new("DIALOGUE.DIALOGUE_IDX", "GUID.GUIDX"),
        new("DISPLAY_CONDITION.CHECK_VALUE", "QUEST.QUEST_IDX", "CHECK_TYPE=QUEST"),
        new("DISPLAY_CONDITION.CHECK_VALUE+CHECK_VALUE_2", "QUEST.QUEST_IDX+QUEST_ORDER", "CHECK_TYPE=QUEST"),
        new("DISPLAY_CONDITION.SYSTEM_KEY", "STAGE.STAGE_IDX", "SYSTEM_TYPE=MAP"),
        new("DISPLAY_CONDITION.OPEN_TYPE", "TYPE_INFO.TYPE"),
        new("REWARD.SUB_SYSTEM_TYPE", "QUEST.QUEST_IDX", "SYSTEM_TYPE=QUEST"),
        new("REWARD.SUB_SYSTEM_TYPE+SYSTEM_KEY", "QUEST.QUEST_IDX+QUEST_ORDER", "SYSTEM_TYPE=QUEST"),
        new("REWARD.SYSTEM_KEY", "PRODUCT.PRODUCT_IDX", "SYSTEM_TYPE=PRODUCT"),
        new("REWARD.REWARD_VALUE", "COMMUNITY.NPC_IDX", "REWARD_TYPE=NPC_EXP"),
        new("REWARD.REWARD_VALUE", "ITEM.ITEM_IDX", "REWARD_TYPE=ITEM"),
        new("PRODUCT.MARKET_IDX", "MARKET.MARKET_IDX"),
        new("PRODUCT.PAYMENT_TYPE", "USER_RESOURCE_TYPE.RESOURCE_TYPE"),
        new("CASH_PRODUCT.TRY_CNT_IDX", "TRY_CNT.TRY_CNT_IDX"),
        new("CASH_PRODUCT.CASH_REWARD_SEQ", "REWARD.SYSTEM_KEY"),
        new("CASH_PRODUCT.FLATRATE_CASH_REWARD_SEQ", "REWARD.SYSTEM_KEY"),
        new("CASH_PRODUCT_VAL.CASH_PRODUCT_SEQ", "CASH_PRODUCT.CASH_PRODUCT_SEQ"),
        new("CASH_PRODUCT_VAL.CASH_REWARD_SEQ", "REWARD.SYSTEM_KEY"),
        new("PRODUCT.TRY_CNT_IDX", "TRY_CNT.TRY_CNT_IDX"),
        new("DUNGEON.STAGE_IDX", "STAGE.STAGE_IDX"),
        new("DUNGEON.CHARGE_TYPE", "USER_RESOURCE_TYPE.RESOURCE_TYPE"),
        new("DUNGEON.DISPLAY_CONDITION_KEY", "DISPLAY_CONDITION.SYSTEM_TYPE"),
        new("RAID.STAGE_IDX", "STAGE.STAGE_IDX"),
        new("RAID.CHARGE_TYPE", "USER_RESOURCE_TYPE.RESOURCE_TYPE"),
        new("RAID.DISPLAY_CONDITION_KEY", "DISPLAY_CONDITION.SYSTEM_TYPE"),
        new("CHALLENGE.STAGE_IDX", "STAGE.STAGE_IDX"),
        new("CHALLENGE.CHARGE_TYPE", "USER_RESOURCE_TYPE.RESOURCE_TYPE"),
        new("CHALLENGE.DISPLAY_CONDITION_KEY", "DISPLAY_CONDITION.SYSTEM_TYPE"),
        new("PVP.STAGE_IDX", "STAGE.STAGE_IDX"),
        new("PVP.CHARGE_TYPE", "USER_RESOURCE_TYPE.RESOURCE_TYPE"),
        new("PVP_EQUIP.ITEM_IDX", "ITEM.ITEM_IDX"),
        new("GACHA.RESULT_VALUE", "ITEM.ITEM_IDX", "RESULT_TYPE=ITEM"),
        new("COLLECTION.COL_ITEM_IDX_LIST", "ITEM.ITEM_IDX"),
        new("B_FS.FIELD_NAME", "B_FC.FIELD_NAME"),
        new("B_MP.NPC_IDX", "NPC.NPC_IDX"),
        new("BUFF_DESC.STAT_IDX", "STAT_DEF.STAT_IDX"),
        new("S_ACT.SKILL_IDX", "S_SKILL.SKILL_IDX"),
        new("S_ACT.REF", "BUFF.BUFF_IDX", "DO=buff"),
        new("S_ACT.REF", "MONSTER.MOB_IDX", "DO=summon"),
        new("S_ACT.REF", "S_SKILL.SKILL_IDX", "DO=trap"),
        new("S_BUFF.BUFF_IDX", "BUFF.BUFF_IDX"),
        new("S_BUFF.SKILL", "S_SKILL.SKILL_IDX"),
        new("S_LOOK.TEMPLATE", "B_ET.TEMPLATE_IDX"),
        new("S_UNIT.JOB_IDX", "MONSTER.MOB_IDX"),
        new("S_UNIT.SKILLS", "S_SKILL.SKILL_IDX"),
        new("S_STAGE.STAGE_IDX", "STAGE.STAGE_IDX"),
        new("S_STAGE.NEXT", "STAGE.STAGE_IDX"),
    ];
}
