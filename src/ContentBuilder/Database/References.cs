namespace Larkfield.ContentBuilder;

/// A column whose values are keys of another table. 0 and "" name nothing.
/// With a condition ("REWARD_TYPE=ITEM") only the rows that meet it are looked at.
sealed record Reference(string From, string To, string? When = null)
{
    public void Check(TableSet tables, Action<Problem> report)
    {
        var (table, column) = Split(From);
        var (target, key) = Split(To);
        var keys = tables[target].Rows.Select(row => tables.Resolve(row[key])).ToHashSet();
        foreach (var row in tables[table].Rows)
            if (When == null || When.Split('=') is [var other, var value] && row[other] == value)
                foreach (var name in row[column].Split([' ', ','], StringSplitOptions.RemoveEmptyEntries))
                    if (name != "0" && !keys.Contains(tables.Resolve(name)))
                        report(row.Error($"{column}: there is no {target} with {key} {name}"));
    }

    static (string Table, string Column) Split(string name) => name.Split('.') is [var table, var column] ? (table, column) : throw new ArgumentException(name);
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
        new("ITEM.SELL_COST_TYPE", "USER_RESOURCE_TYPE.RESOURCE_TYPE"),
        new("ITEM_SET_EFFECT.STAT_IDX", "STAT_DEF.STAT_IDX"),
        new("BUFF.STAT_IDX", "STAT_DEF.STAT_IDX"),
        new("LEVEL_ST.STAT_IDX", "STAT_DEF.STAT_IDX"),
        new("LEVEL_EXP.COST_TYPE", "USER_RESOURCE_TYPE.RESOURCE_TYPE"),
        new("STAGE.BASE_STAGE_IDX", "STAGE.STAGE_IDX"),
        new("STAGE.FIELD_NAME", "B_FC.FIELD_NAME"),
        new("STAGE.TIP_LIST", "LOADING_TIP.TIP_IDX"),
        new("AREA.STAGE_IDX", "STAGE.STAGE_IDX"),
        new("NPC.STAGE_IDX", "STAGE.STAGE_IDX"),
        new("NPC.SPOT_NAME", "B_FS.SPOT_NAME"),
        new("NPC.NPC_IDX", "NPC_CONDITION.NPC_IDX"),
        new("NPC_CONDITION.NPC_IDX", "NPC.NPC_IDX"),
        new("NPC_CONDITION.STAGE_IDX", "STAGE.STAGE_IDX"),
        new("NPC_CONDITION.SPOT_NAME", "B_FS.SPOT_NAME"),
        new("NPC_CONDITION.QUEST_IDX", "QUEST.QUEST_IDX"),
        new("COMMUNITY.NPC_IDX", "NPC.NPC_IDX"),
        new("MONSTER.MOB_IDX", "B_JOB.JOB_IDX"),
        new("MONSTER.BASE_MOB_IDX", "MONSTER.MOB_IDX"),
        new("STAGE_MONSTER.STAGE_IDX", "STAGE.STAGE_IDX"),
        new("STAGE_MONSTER.MOB_IDX", "MONSTER.MOB_IDX"),
        new("STAGE_MONSTER.SPOT_NAME", "B_FS.SPOT_NAME"),
        new("STAGE_MONSTER.DROP_REWARD_IDX", "DROP_REWARD.DROP_REWARD_IDX"),
        new("STAGE_MONSTER.DROP_ITEMS", "ITEM.ITEM_IDX"),
        new("DROP_REWARD.REWARD_VALUE", "ITEM.ITEM_IDX", "REWARD_TYPE=ITEM"),
        new("FIELDBOSS.STAGE_IDX", "STAGE.STAGE_IDX"),
        new("FIELDBOSS.MOB_IDX", "MONSTER.MOB_IDX"),
        new("QUEST.NPC_IDX", "NPC.NPC_IDX"),
        new("QUEST.PRE_QUEST1_IDX", "QUEST.QUEST_IDX"),
        new("QUEST.PRE_QUEST2_IDX", "QUEST.QUEST_IDX"),
        new("QUEST.LOC_TARGET_IDX", "STAGE.STAGE_IDX"),
        new("QUEST.START_SCENE_IDX", "SCENE.SCENE_IDX"),
        new("QUEST.END_SCENE_IDX", "SCENE.SCENE_IDX"),
        new("QUEST_CONDITION.QUEST_IDX", "QUEST.QUEST_IDX"),
        new("REWARD.SUB_SYSTEM_TYPE", "QUEST.QUEST_IDX", "SYSTEM_TYPE=QUEST"),
        new("REWARD.REWARD_VALUE", "ITEM.ITEM_IDX", "REWARD_TYPE=ITEM"),
        new("PRODUCT.MARKET_IDX", "MARKET.MARKET_IDX"),
        new("PRODUCT.TRY_CNT_IDX", "TRY_CNT.TRY_CNT_IDX"),
        new("DUNGEON.STAGE_IDX", "STAGE.STAGE_IDX"),
        new("RAID.STAGE_IDX", "STAGE.STAGE_IDX"),
        new("CHALLENGE.STAGE_IDX", "STAGE.STAGE_IDX"),
        new("PVP.STAGE_IDX", "STAGE.STAGE_IDX"),
        new("PVP_EQUIP.ITEM_IDX", "ITEM.ITEM_IDX"),
        new("GACHA.RESULT_VALUE", "ITEM.ITEM_IDX", "RESULT_TYPE=ITEM"),
        new("COLLECTION.COL_ITEM_IDX_LIST", "ITEM.ITEM_IDX"),
        new("B_FS.FIELD_NAME", "B_FC.FIELD_NAME"),
        new("B_MP.NPC_IDX", "NPC.NPC_IDX"),
    ];
}
