using System.Text.Json;
using Larkfield.LocalWorld;

namespace Larkfield.ContentBuilder;

/// <summary>A column for which the game knows only these words, and ignores all others silently. With `OrKey`, such as
/// "USER_RESOURCE_TYPE.RESOURCE_TYPE", it also knows the keys of that table.</summary>
sealed record Kind(string Column, string Words, string? OrKey = null)
{
    public void Check(TableSet tables, Action<Problem> report)
    {
        var (table, columns) = Reference.Split(Column);
        string[] known = Words.Split(' ');
        if (OrKey != null && Reference.Split(OrKey) is var (other, keys))
            known = [.. known, .. tables[other].Rows.Select(row => row[keys[0]])];
        foreach (var row in tables[table].Rows)
            if (row[columns[0]] is { Length: > 0 } word && !known.Contains(word))
                report(row.Error($"{columns[0]} should be one of {string.Join(", ", known)}, not \"{word}\""));
    }
}

static class Kinds
{
    const string Resource = "USER_RESOURCE_TYPE.RESOURCE_TYPE", Goods = "ITEM HERO_EXP PVP_EXP NPC_EXP ACP";

    /// <summary>The columns whose words the code compares. When it learns a new word, add it here.</summary>
    public static readonly Kind[] All =
    [
        new("ACHIEVEMENT.TYPE", "ACHIEVEMENT DAILY WEEKLY MONTHLY STAGE GUILD COLLECTION_F COLLECTION_D COLLECTION_R COLLECTION_C"),
        new("ACHIEVEMENT.TARGET", "USER GUILD"),
        new("ACHIEVEMENT.RESET_TYPE", "DAILY_5 WEEKLY_2 MONTHLY_1"),
        new("AW_STONE.CATEGORY", "BASIC ATTACK DEFENSE"),
        new("CASH_PRODUCT.PRODUCT_TYPE", "NORMAL PACKAGE LV FLATRATE STOREKIT"),
        new("CASH_PRODUCT.OS", "AOS"),
        new("CATEGORY.CATEGORY_TYPE", "COLLECTION RETRIEVE STYLE_SHOP TRADE"),
        new("CHALLENGE.CHALLENGE_TYPE", "SINGLE EXPDUNGEON GOLDDUNGEON ITEMDUNGEON WEEK_DUNGEON INFINITE"),
        new("COLLECTION.TYPE", "ITEM"),
        new("DISPLAY_CONDITION.CHECK_TYPE", "QUEST UNITLV GUILDTREELV LOCK UPDATE"),
        new("DISPLAY_CONDITION.CHECK_STATUS", "ALL OPEN DONE REWARD_DONE"),
        new("DROP_REWARD.REWARD_TYPE", Goods, Resource),
        new("DUNGEON.TYPE", "NORMAL HARD ANCIENT"),
        new("EMOTICON.THUMB_TYPE", "EMOTICON THUMBNAIL"),
        new("EVENT_INFO.EVENT_TYPE", "ATTEND_28 ITEM_CHANGE"),
        new("EVENT_REWARD.REWARD_TYPE", Goods, Resource),
        new("GACHA.RESULT_TYPE", "ITEM ITEM_GROUP HERO_EXP PVP_EXP ACP", Resource),
        new("GROWTH_GUIDE.CHECK_TYPE", "EQUIPITEM CRYSTAL RUNE UNIQ_PASSIVE USER_NPC ACHIEVEMENT COLLECTION PVP_LEVEL"),
        new("HERO_SKILL.SKILL_TYPE", "ACTIVE CHAIN ULTIMATE PASSIVE"),
        new("ITEM.ITEM_GRADE", "COMMON UNCOMMON RARE EPIC LEGENDARY MYTHIC"),
        new("ITEM.INVEN_TYPE", "INV COL QUEST"),
        new("ITEM.STACK_TYPE", "STACK_NORMAL STACK_COUNT"),
        new("ITEM.USE_TYPE", "HEAL EXP_POTION GACHA INV_EXTEND"),
        new("ITEM.KEEP_TYPE", "ALL"),
        new("LEVEL_ST.LV_TYPE", "ACHIEVEMENT COLLECTION NPC PVP_FIELD PVP_LEVEL VIP"),
        new("MARKET.GROUP", "STORE CASH_STORE SUMMON STYLE_SHOP GUILD"),
        new("MONSTER.MOB_TYPE", "NORMAL NAMED BOSS FIELDBOSS COLLECT POLE WALL EXCEPTION PLAYER"),
        new("NPC.NPC_TYPE", "NORMAL NPC PORTAL WARP_PORTAL WALL TEMP QUEST_BOARD NPC_PEGASUS NPC_REBIRTH"),
        new("NPC.SKILL_CLASS", "PREFAB CLASH_ROYAL GUILD_TREE_CARE GUILD_TREE_CARE2 GUILD_TREE_GROWTH"),
        new("NPC_CONDITION.QUEST_STATUS", "ALL CLOSED OPEN DONE REWARD_DONE"),
        new("PVP.PVP_TYPE", "ARENA FIELD GUILD_WAR GUILD_RVR"),
        new("PVP_EQUIP.PVP_TYPE", "HEROSELECT TUTO"),
        new("QUEST.QUEST_TYPE", "MAIN SUB HERO DAILY REPEAT RANDOM STAGE"),
        new("QUEST.PROCESS_TYPE", "NPC STAGE MOVE SCENE ALL"),
        new("QUEST.COMPLETE_TYPE", "DIALOGUE_END ITEM_RETURN SUMMARY MOVE SCENE ALL"),
        new("QUEST.OPEN_CONDITION_TYPE", "END"),
        new("QUEST.RESET_TYPE", "A"),
        new("QUEST_CONDITION.CHECK_TYPE", "CHECK CHG DUNGEON HERO_DUNGEON RAID HERO_RAID"),
        new("QUEST_CONDITION.CONDITION_TYPE", "MOB MOB_CATEGORY ITEM STAGE SUB_QUEST_HAVE DAILY_QUEST_HAVE FORGED_LEVELUP FORGED_TIER"
            + " FORGED_GRADE FORGED_CHANGE FORGED_TRANSMISSION FORGED_MASTERPIECE FORGED_FUSION FORGED_RUNE FORGED_CRYSTAL " + Deeds()),
        new("RAID.TYPE", "NORMAL HARD"),
        new("RANK.RANK_KEY", "ARENA FIELD GUILD_WAR GUIDE"),
        new("RANK.RANK_TYPE", "POINT RANK RANK_POINT PERCENT RATIO"),
        new("RECIPE.RECIPE_TYPE", "TIER GRADE MASTERPIECE FUSION UNIQ_PASSIVE"),
        new("REWARD.SYSTEM_TYPE", "QUEST STAGE DICE INFINITE PVP RANK ACHIEVEMENT COLLECTION NPC PRODUCT CASH VIP GAME_GUIDE"
            + " GUILD_ATTENDANCE GUILD_TREE FIELDBOSS_FINISH FIELDBOSS_RANK"),
        new("REWARD.REWARD_TYPE", Goods, Resource),
        new("REWARD.SEND_TYPE", "DONATE"),
        new("SCENE.TYPE", "PREFAB SCENE TOAST"),
        new("STAGE.FIELD_TYPE", "MMO ID LOBBY"),
        new("STAGE.STAGE_TYPE", "NORMAL LOBBY GUILD_TOWN TUTO TUTO_BOSS ESCORT ESCORT2 DUNGEON HERO_DUNGEON ANCIENT RAID HERO_RAID SINGLE"
            + " EXPDUNGEON GOLDDUNGEON WEEKDUNGEON INFINITE PVP PVP2 RVR CLASH_ROYAL GUILD_WAR GUILD_RVR GUILD_SIEGE"),
        new("STAGE.ON_DEAD", "RESULT EXIT REBIRTH_AUTO REBIRTH_FREE REBIRTH_PAID"),
        new("STAGE.ON_DEAD_OPT", "RESULT EXIT REBIRTH_AUTO REBIRTH_FREE REBIRTH_PAID"),
        new("STAGE_MONSTER.RESPAWN_TYPE", "NONE TIME FIELDBOSS"),
        new("STAGE_MONSTER.SPAWN_TYPE", "ALWAYS QUEST"),
        new("STAGE_MONSTER.DETECT_TYPE", "NEAR NONE"),
        new("TITLE.CONDITION_TYPE", "QUEST ACHIEVEMENT"),
        new("WEAPON_EFF.TYPE", "TIER"),
    ];

    /// <summary>Returns the switches: where one row of a column says "Y" or "N", no other may say anything else.</summary>
    public static IEnumerable<Kind> Switches(TableSet tables)
        => from table in tables.All
           from column in table.Columns
           where table.Rows.Any(row => row[column] is "Y" or "N")
           select new Kind($"{table.Name}.{column}", "Y N");

    // Any deed that players do can be the condition of a quest.
    static string Deeds() => string.Join(' ', typeof(Deed).Assembly.GetTypes().Where(type => type.IsSubclassOf(typeof(Deed)))
        .Select(type => JsonNamingPolicy.SnakeCaseUpper.ConvertName(type.Name)));
}
