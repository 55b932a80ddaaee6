using System.Reflection;

namespace Larkfield.Tests.StaticData;

public class RecordTests
{
    const string Names = """
        Achievement Area AwStone BASIC_USER_INFO BonusReward Buff BuffDesc BuildupRate CASH_PRODUCT_VAL CashProduct
        Category Challenge ChallengeGroup ChannelInfo ChatMsg CheckInfo CheckResultInfo Collection Community
        CONFLICT CostTypeValue DamageStatistics Dialogue DiceReward DiceRewardToast DisplayCondition DropReward
        DropRoute Dungeon Emblem Emoticon EVENT_CHECK EventInfo EventReward ExpInfo FAVOR_INFO FieldBossInfo
        FieldBossSetting Filter FormulaDef Friend Gacha GachaType GameGuide GlobalSettingStruct GoalInfo GrowthGuide
        GrowthGuideGroup GUID Guild GuildAttendance GuildCastle GuildEmblem GuildMember GuildMemberDonate
        GuildMemberRecord GuildName GuildRvrInfo GuildRvrRecord GuildSiege GuildSiegeBidInfo GuildSiegeCastleInfo
        GuildSkill GuildSkillNative GuildTree GuildTreeAction HashKey Hero HeroSkill HeroStat HVTalkMessage
        HVTalkRoom IconInfo InvenSlot Item ItemOption ItemRandomOption ItemSetEffect KillInfo LevelExp LevelSt
        ListSource LoadingTip LootItem Lua1 LuaCall LuaData Market MatchInfo Message Mode Monster Npc NpcCondition
        PartyInfo PartyUserInfo PointChangeInfo Post Product Pvp PvpEquip PvpUserEquip Quest QuestCondition
        QuestSimpleData Raid Rank RankInfo Recipe RecipeSlot Result Reward Scene ServerInfo Setting Stage
        StageMonster StageMonsterJoin StatDef StatDetail StoreBannerInfo Talent TalentCondition Talk TalkMsg
        TalkRoom TalkRoomMsg TierRate TimeCondition Title TotalRank TotalRankCategory TotalRankUser Trade TradeItem
        TradeItemOpt TryCnt TypeInfo UniquePassive UnitAwStoneStat UnitBattlePower UnitEquipSet UnitInfo UnitSkill
        UnitStatInfo UnitTalent UnitTalentGroup UnitTalentLevelDic UnitTalentPageDic UnitUniqPassive USER_PAYMENT
        USER_TALK UserAchievement UserCollection UserCollectionSummary UserDamageInfo UserEvent UserGuildTree
        UserInfiniteTowerRecord UserInfo UserItem UserItemOpt UserLastLoginInfo UserNameInfo UserNpc UserPos
        UserPvpRecord UserQuest UserResource UserResourceType UserTryCnt UserWorldInfo UserWorldSummary WeaponEff
        WorldInfo WorldListInfo
        """;

    static readonly Type[] Records = Names.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries)
        .Select(name => typeof(rk.Item).Assembly.GetType("rk." + name, throwOnError: true)!).ToArray();

    static IEnumerable<FieldInfo> Columns(Type record) =>
        record.GetFields(BindingFlags.Public | BindingFlags.Instance | BindingFlags.DeclaredOnly)
            .Where(field => !field.IsDefined(typeof(ClientStateAttribute)));

    // Every public field without `[ClientState]` is read by name from tables and server replies. This test detects
    // fields that were added without the attribute, or whose type has changed.
    [Fact]
    public void Records_have_the_columns_of_the_tables_and_replies()
    {
        var counts = Records.SelectMany(Columns).GroupBy(field => field.FieldType)
            .ToDictionary(type => type.Key, type => type.Count());
        Assert.Equal(new Dictionary<Type, int>
        {
            [typeof(int)] = 786, [typeof(string)] = 732, [typeof(long)] = 165, [typeof(DateTime)] = 53,
            [typeof(bool)] = 9, [typeof(float)] = 9, [typeof(double)] = 1,
            [typeof(short)] = 1, [typeof(byte)] = 1, [typeof(uint)] = 1,
            [typeof(int[])] = 28, [typeof(string[])] = 10, [typeof(long[])] = 2,
            [typeof(rk.UnitInfo)] = 5, [typeof(rk.UserInfo)] = 3, [typeof(rk.GuildRvrRecord)] = 2,
            [typeof(rk.UserEvent)] = 2, [typeof(rk.EventInfo)] = 2, [typeof(rk.EventReward[])] = 2,
            [typeof(rk.DamageStatistics)] = 1, [typeof(rk.GuildMemberRecord)] = 1,
            [typeof(rk.FAVOR_INFO[])] = 2, [typeof(rk.PartyUserInfo[])] = 1, [typeof(rk.StatDetail[])] = 1,
            [typeof(rk.ItemOption[])] = 1, [typeof(rk.UserItem[])] = 1, [typeof(rk.UserItemOpt[])] = 1,
            [typeof(rk.WorldInfo[])] = 1, [typeof(rk.UserWorldInfo[])] = 1,
            [typeof(Dictionary<int, string>)] = 1, [typeof(Dictionary<string, string>)] = 1,
        }.OrderBy(type => type.Key.ToString()), counts.OrderBy(type => type.Key.ToString()));
    }

    // Fields that are missing in a table row or reply must be 0, false or null.
    [Fact]
    public void Columns_of_a_new_record_are_empty()
    {
        foreach (var record in Records)
        {
            var fresh = Activator.CreateInstance(record);
            Assert.All(Columns(record), field => Assert.Equal(Empty(field.FieldType), field.GetValue(fresh)));
        }
    }

    static object? Empty(Type type) => type.IsValueType ? Activator.CreateInstance(type) : null;
}
