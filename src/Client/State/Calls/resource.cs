using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Server calls for the static data.</summary>
public static class resource
{
    public static void get_resource_info2(Session session, string? lang_type, Action<get_resource_info2_res, APIError?> cb)
        => session.CallAsList("resource.get_resource_info2", NORMAL, cb, lang_type);
    public struct get_resource_info2_res { public string? _0; public readonly string? info => _0; }

    public static void get_resource_info(Session session, string? lang_type, Action<get_resource_info_res, APIError?> cb)
        => session.CallAsList("resource.get_resource_info", NORMAL, cb, lang_type);
    public struct get_resource_info_res { public rk.HashKey? _0; public readonly rk.HashKey? info => _0; }

    // Calls of the server's interface that the client never makes

    public static void dummy(Session session, Action<dummy_res, APIError?> cb)
        => session.CallAsList("resource.dummy", NORMAL, cb);
    public struct dummy_res
    {
        public rk.HashKey? _0; public readonly rk.HashKey? a1 => _0;
        public rk.Hero? _1; public readonly rk.Hero? a2 => _1;
        public rk.Item? _2; public readonly rk.Item? a4 => _2;
        public rk.ItemOption? _3; public readonly rk.ItemOption? a5 => _3;
    }

    public static void dummy2(Session session, Action<dummy2_res, APIError?> cb)
        => session.CallAsList("resource.dummy2", NORMAL, cb);
    public struct dummy2_res
    {
        public rk.Quest? _0; public readonly rk.Quest? a => _0;
        public rk.Area? _1; public readonly rk.Area? a1 => _1;
        public rk.Setting? _2; public readonly rk.Setting? a2 => _2;
        public rk.Reward? _3; public readonly rk.Reward? a3 => _3;
        public rk.HeroStat? _4; public readonly rk.HeroStat? a4 => _4;
        public rk.TimeCondition? _5; public readonly rk.TimeCondition? a5 => _5;
    }

    public static void dummy3(Session session, Action<dummy3_res, APIError?> cb)
        => session.CallAsList("resource.dummy3", NORMAL, cb);
    public struct dummy3_res
    {
        public rk.GUID? _0; public readonly rk.GUID? a1 => _0;
        public rk.Npc? _1; public readonly rk.Npc? a2 => _1;
        public rk.HeroSkill? _2; public readonly rk.HeroSkill? a3 => _2;
        public rk.StatDef? _3; public readonly rk.StatDef? a4 => _3;
    }

    public static void dummy4(Session session, Action<dummy4_res, APIError?> cb)
        => session.CallAsList("resource.dummy4", NORMAL, cb);
    public struct dummy4_res
    {
        public rk.Product? _0; public readonly rk.Product? a1 => _0;
        public rk.Market? _1; public readonly rk.Market? a2 => _1;
        public rk.UserResourceType? _2; public readonly rk.UserResourceType? a3 => _2;
        public rk.Recipe? _3; public readonly rk.Recipe? a4 => _3;
    }

    public static void dummy5(Session session, Action<dummy5_res, APIError?> cb)
        => session.CallAsList("resource.dummy5", NORMAL, cb);
    public struct dummy5_res
    {
        public rk.Stage? _0; public readonly rk.Stage? a1 => _0;
        public rk.Pvp? _1; public readonly rk.Pvp? a2 => _1;
        public rk.QuestCondition? _2; public readonly rk.QuestCondition? a3 => _2;
        public rk.Dialogue? _3; public readonly rk.Dialogue? a4 => _3;
    }

    public static void dummy6(Session session, Action<dummy6_res, APIError?> cb)
        => session.CallAsList("resource.dummy6", NORMAL, cb);
    public struct dummy6_res
    {
        public rk.Scene? _0; public readonly rk.Scene? a1 => _0;
        public rk.Monster? _1; public readonly rk.Monster? a2 => _1;
        public rk.NpcCondition? _2; public readonly rk.NpcCondition? a3 => _2;
        public rk.Raid? _3; public readonly rk.Raid? a4 => _3;
        public rk.Community? _4; public readonly rk.Community? a5 => _4;
        public rk.StageMonster? _5; public readonly rk.StageMonster? a6 => _5;
    }

    public static void dummy7(Session session, Action<dummy7_res, APIError?> cb)
        => session.CallAsList("resource.dummy7", NORMAL, cb);
    public struct dummy7_res
    {
        public rk.ChatMsg? _0; public readonly rk.ChatMsg? a1 => _0;
        public rk.InvenSlot? _1; public readonly rk.InvenSlot? a2 => _1;
        public rk.LootItem? _2; public readonly rk.LootItem? a3 => _2;
        public rk.PartyUserInfo? _3; public readonly rk.PartyUserInfo? a4 => _3;
        public rk.FieldBossInfo? _4; public readonly rk.FieldBossInfo? a5 => _4;
        public rk.Mode? _5; public readonly rk.Mode? a6 => _5;
        public rk.Talk? _6; public readonly rk.Talk? a7 => _6;
        public rk.Post? _7; public readonly rk.Post? a8 => _7;
        public rk.DropRoute? _8; public readonly rk.DropRoute? a9 => _8;
    }

    public static void dummy8(Session session, Action<dummy8_res, APIError?> cb)
        => session.CallAsList("resource.dummy8", NORMAL, cb);
    public struct dummy8_res
    {
        public rk.UserDamageInfo? _0; public readonly rk.UserDamageInfo? a1 => _0;
        public rk.Talent? _1; public readonly rk.Talent? a2 => _1;
        public rk.TalentCondition? _2; public readonly rk.TalentCondition? a3 => _2;
        public rk.FormulaDef? _3; public readonly rk.FormulaDef? a4 => _3;
        public rk.UnitTalent? _4; public readonly rk.UnitTalent? a5 => _4;
    }

    public static void dummy9(Session session, Action<dummy9_res, APIError?> cb)
        => session.CallAsList("resource.dummy9", NORMAL, cb);
    public struct dummy9_res
    {
        public rk.Emblem? _0; public readonly rk.Emblem? a1 => _0;
        public rk.BuildupRate? _1; public readonly rk.BuildupRate? a2 => _1;
        public rk.LevelExp? _2; public readonly rk.LevelExp? a3 => _2;
        public rk.MatchInfo? _3; public readonly rk.MatchInfo? a4 => _3;
        public rk.ExpInfo? _4; public readonly rk.ExpInfo? a5 => _4;
        public rk.KillInfo? _5; public readonly rk.KillInfo? a6 => _5;
    }

    public static void dummy10(Session session, Action<dummy10_res, APIError?> cb)
        => session.CallAsList("resource.dummy10", NORMAL, cb);
    public struct dummy10_res
    {
        public rk.Buff? _0; public readonly rk.Buff? a1 => _0;
        public rk.GuildSkill? _1; public readonly rk.GuildSkill? a2 => _1;
        public rk.GuildSkillNative? _2; public readonly rk.GuildSkillNative? a3 => _2;
        public rk.GlobalSettingStruct? _3; public readonly rk.GlobalSettingStruct? a4 => _3;
    }

    public static void dummy11(Session session, Action<dummy11_res, APIError?> cb)
        => session.CallAsList("resource.dummy11", NORMAL, cb);
    public struct dummy11_res
    {
        public rk.GuildTree? _0; public readonly rk.GuildTree? a1 => _0;
        public rk.GuildTreeAction? _1; public readonly rk.GuildTreeAction? a2 => _1;
        public rk.GuildMemberDonate? _2; public readonly rk.GuildMemberDonate? a3 => _2;
        public rk.GuildMember? _3; public readonly rk.GuildMember? a4 => _3;
        public rk.Guild? _4; public readonly rk.Guild? a6 => _4;
    }

    public static void dummy12(Session session, Action<dummy12_res, APIError?> cb)
        => session.CallAsList("resource.dummy12", NORMAL, cb);
    public struct dummy12_res
    {
        public rk.DisplayCondition? _0; public readonly rk.DisplayCondition? a1 => _0;
        public rk.PointChangeInfo? _1; public readonly rk.PointChangeInfo? a2 => _1;
        public rk.GuildSiegeCastleInfo? _2; public readonly rk.GuildSiegeCastleInfo? a3 => _2;
        public rk.UserPos? _3; public readonly rk.UserPos? a4 => _3;
    }

    public static void dummy13(Session session, Action<dummy13_res, APIError?> cb)
        => session.CallAsList("resource.dummy13", NORMAL, cb);
    public struct dummy13_res
    {
        public rk.UserGuildTree? _0; public readonly rk.UserGuildTree? a1 => _0;
        public rk.UserTryCnt? _1; public readonly rk.UserTryCnt? a2 => _1;
        public rk.TryCnt? _2; public readonly rk.TryCnt? a3 => _2;
        public rk.GuildCastle? _3; public readonly rk.GuildCastle? a4 => _3;
        public rk.UserPvpRecord? _4; public readonly rk.UserPvpRecord? a5 => _4;
    }

    public static void dummy14(Session session, Action<dummy14_res, APIError?> cb)
        => session.CallAsList("resource.dummy14", NORMAL, cb);
    public struct dummy14_res
    {
        public rk.Dungeon? _0; public readonly rk.Dungeon? a1 => _0;
        public rk.GuildSiegeBidInfo? _1; public readonly rk.GuildSiegeBidInfo? a2 => _1;
        public rk.GuildSiege? _2; public readonly rk.GuildSiege? a3 => _2;
        public rk.BuffDesc? _3; public readonly rk.BuffDesc? a4 => _3;
        public rk.LoadingTip? _4; public readonly rk.LoadingTip? a5 => _4;
        public rk.GrowthGuide? _5; public readonly rk.GrowthGuide? a6 => _5;
    }

    public static void dummy15(Session session, Action<dummy15_res, APIError?> cb)
        => session.CallAsList("resource.dummy15", NORMAL, cb);
    public struct dummy15_res
    {
        public rk.DiceRewardToast? _0; public readonly rk.DiceRewardToast? a1 => _0;
        public rk.GuildMemberRecord? _1; public readonly rk.GuildMemberRecord? a2 => _1;
        public rk.CheckInfo? _2; public readonly rk.CheckInfo? a3 => _2;
        public rk.ItemSetEffect? _3; public readonly rk.ItemSetEffect? a4 => _3;
        public rk.ServerInfo? _4; public readonly rk.ServerInfo? a5 => _4;
        public rk.CheckResultInfo? _5; public readonly rk.CheckResultInfo? a6 => _5;
    }

    public static void dummy16(Session session, Action<dummy16_res, APIError?> cb)
        => session.CallAsList("resource.dummy16", NORMAL, cb);
    public struct dummy16_res
    {
        public rk.GoalInfo? _0; public readonly rk.GoalInfo? a1 => _0;
        public rk.Gacha? _1; public readonly rk.Gacha? a2 => _1;
        public rk.GuildAttendance? _2; public readonly rk.GuildAttendance? a3 => _2;
        public rk.Rank? _3; public readonly rk.Rank? a4 => _3;
        public rk.Title? _4; public readonly rk.Title? a5 => _4;
        public rk.Category? _5; public readonly rk.Category? a6 => _5;
        public rk.AwStone? _6; public readonly rk.AwStone? a7 => _6;
    }

    public static void dummy17(Session session, Action<dummy17_res, APIError?> cb)
        => session.CallAsList("resource.dummy17", NORMAL, cb);
    public struct dummy17_res
    {
        public rk.ChallengeGroup? _0; public readonly rk.ChallengeGroup? a1 => _0;
        public rk.Challenge? _1; public readonly rk.Challenge? a2 => _1;
        public rk.CostTypeValue? _2; public readonly rk.CostTypeValue? a3 => _2;
        public rk.UserInfiniteTowerRecord? _3; public readonly rk.UserInfiniteTowerRecord? a4 => _3;
        public rk.Achievement? _4; public readonly rk.Achievement? a5 => _4;
        public rk.UserAchievement? _5; public readonly rk.UserAchievement? a6 => _5;
        public rk.LevelSt? _6; public readonly rk.LevelSt? a7 => _6;
        public rk.TypeInfo? _7; public readonly rk.TypeInfo? a8 => _7;
    }

    public static void dummy18(Session session, Action<dummy18_res, APIError?> cb)
        => session.CallAsList("resource.dummy18", NORMAL, cb);
    public struct dummy18_res
    {
        public rk.UserEvent? _0; public readonly rk.UserEvent? a1 => _0;
        public rk.EventInfo? _1; public readonly rk.EventInfo? a2 => _1;
        public rk.EventReward? _2; public readonly rk.EventReward? a3 => _2;
        public rk.LuaData? _3; public readonly rk.LuaData? a4 => _3;
        public rk.UniquePassive? _4; public readonly rk.UniquePassive? a5 => _4;
        public rk.WeaponEff? _5; public readonly rk.WeaponEff? a6 => _5;
    }

    public static void dummy19(Session session, Action<dummy19_res, APIError?> cb)
        => session.CallAsList("resource.dummy19", NORMAL, cb);
    public struct dummy19_res
    {
        public rk.HVTalkRoom? _0; public readonly rk.HVTalkRoom? a1 => _0;
        public rk.HVTalkMessage? _1; public readonly rk.HVTalkMessage? a2 => _1;
        public rk.UserLastLoginInfo? _2; public readonly rk.UserLastLoginInfo? a3 => _2;
        public rk.WorldListInfo? _3; public readonly rk.WorldListInfo? a4 => _3;
        public rk.UserNameInfo? _4; public readonly rk.UserNameInfo? a5 => _4;
        public rk.BonusReward? _5; public readonly rk.BonusReward? a6 => _5;
    }

    public static void dummy20(Session session, Action<dummy20_res, APIError?> cb)
        => session.CallAsList("resource.dummy20", NORMAL, cb);
    public struct dummy20_res
    {
        public rk.UnitTalentPageDic? _0; public readonly rk.UnitTalentPageDic? a1 => _0;
        public rk.UnitTalentLevelDic? _1; public readonly rk.UnitTalentLevelDic? a2 => _1;
        public rk.UnitTalentGroup? _2; public readonly rk.UnitTalentGroup? a3 => _2;
        public rk.UnitStatInfo? _3; public readonly rk.UnitStatInfo? a4 => _3;
        public rk.Result? _4; public readonly rk.Result? a5 => _4;
        public rk.ListSource? _5; public readonly rk.ListSource? a6 => _5;
        public rk.Emoticon? _6; public readonly rk.Emoticon? a7 => _6;
        public rk.GameGuide? _7; public readonly rk.GameGuide? a8 => _7;
    }

    public static void dummy21(Session session, Action<dummy21_res, APIError?> cb)
        => session.CallAsList("resource.dummy21", NORMAL, cb);
    public struct dummy21_res
    {
        public rk.Collection? _0; public readonly rk.Collection? a2 => _0;
        public rk.UserCollectionSummary? _1; public readonly rk.UserCollectionSummary? a3 => _1;
        public rk.UserCollection? _2; public readonly rk.UserCollection? a4 => _2;
        public rk.TotalRankCategory? _3; public readonly rk.TotalRankCategory? a5 => _3;
        public rk.GrowthGuideGroup? _4; public readonly rk.GrowthGuideGroup? a6 => _4;
        public rk.UnitBattlePower? _5; public readonly rk.UnitBattlePower? a7 => _5;
    }

    public static void dummy22(Session session, Action<dummy22_res, APIError?> cb)
        => session.CallAsList("resource.dummy22", NORMAL, cb);
    public struct dummy22_res
    {
        public rk.GuildRvrRecord? _0; public readonly rk.GuildRvrRecord? a2 => _0;
        public rk.GuildRvrInfo? _1; public readonly rk.GuildRvrInfo? a3 => _1;
    }
}
