using System.Reflection;

namespace Larkfield;

/// <summary>The record types for the rows of the static data, the settings and the server's replies.</summary>
public static class RkTypes
{
    /// <summary>The record types by class name, without the namespace.</summary>
    public static readonly Dictionary<string, Type> maps = new Type[]
    {
        typeof(rk.Achievement), typeof(rk.Area), typeof(rk.AwStone), typeof(rk.BASIC_USER_INFO), typeof(rk.BonusReward),
        typeof(rk.Buff), typeof(rk.BuffDesc), typeof(rk.BuildupRate), typeof(rk.CASH_PRODUCT_VAL),
        typeof(rk.CashProduct), typeof(rk.Category), typeof(rk.Challenge), typeof(rk.ChallengeGroup),
        typeof(rk.ChannelInfo), typeof(rk.ChatMsg), typeof(rk.CheckInfo), typeof(rk.CheckResultInfo),
        typeof(rk.Collection), typeof(rk.Community), typeof(rk.CONFLICT), typeof(rk.CostTypeValue),
        typeof(rk.DamageStatistics), typeof(rk.Dialogue), typeof(rk.DiceReward), typeof(rk.DiceRewardToast),
        typeof(rk.DisplayCondition), typeof(rk.DropReward), typeof(rk.DropRoute), typeof(rk.Dungeon), typeof(rk.Emblem),
        typeof(rk.Emoticon), typeof(rk.EVENT_CHECK), typeof(rk.EventInfo), typeof(rk.EventReward), typeof(rk.ExpInfo),
        typeof(rk.FAVOR_INFO), typeof(rk.FieldBossInfo), typeof(rk.FieldBossSetting), typeof(rk.Filter),
        typeof(rk.FormulaDef), typeof(rk.Friend), typeof(rk.Gacha), typeof(rk.GachaType), typeof(rk.GameGuide),
        typeof(rk.GlobalSettingStruct), typeof(rk.GoalInfo), typeof(rk.GrowthGuide), typeof(rk.GrowthGuideGroup),
        typeof(rk.GUID), typeof(rk.Guild), typeof(rk.GuildAttendance), typeof(rk.GuildCastle), typeof(rk.GuildEmblem),
        typeof(rk.GuildMember), typeof(rk.GuildMemberDonate), typeof(rk.GuildMemberRecord), typeof(rk.GuildName),
        typeof(rk.GuildRvrInfo), typeof(rk.GuildRvrRecord), typeof(rk.GuildSiege), typeof(rk.GuildSiegeBidInfo),
        typeof(rk.GuildSiegeCastleInfo), typeof(rk.GuildSkill), typeof(rk.GuildSkillNative), typeof(rk.GuildTree),
        typeof(rk.GuildTreeAction), typeof(rk.HashKey), typeof(rk.Hero), typeof(rk.HeroSkill), typeof(rk.HeroStat),
        typeof(rk.HVTalkMessage), typeof(rk.HVTalkRoom), typeof(rk.IconInfo), typeof(rk.InvenSlot), typeof(rk.Item),
        typeof(rk.ItemOption), typeof(rk.ItemRandomOption), typeof(rk.ItemSetEffect), typeof(rk.KillInfo),
        typeof(rk.LevelExp), typeof(rk.LevelSt), typeof(rk.ListSource), typeof(rk.LoadingTip), typeof(rk.LootItem),
        typeof(rk.Lua1), typeof(rk.LuaCall), typeof(rk.LuaData), typeof(rk.Market), typeof(rk.MatchInfo),
        typeof(rk.Message), typeof(rk.Mode), typeof(rk.Monster), typeof(rk.Npc), typeof(rk.NpcCondition),
        typeof(rk.PartyInfo), typeof(rk.PartyUserInfo), typeof(rk.PointChangeInfo), typeof(rk.Post), typeof(rk.Product),
        typeof(rk.Pvp), typeof(rk.PvpEquip), typeof(rk.PvpUserEquip), typeof(rk.Quest), typeof(rk.QuestCondition),
        typeof(rk.QuestSimpleData), typeof(rk.Raid), typeof(rk.Rank), typeof(rk.RankInfo), typeof(rk.Recipe),
        typeof(rk.RecipeSlot), typeof(rk.Result), typeof(rk.Reward), typeof(rk.Scene), typeof(rk.ServerInfo),
        typeof(rk.Setting), typeof(rk.Stage), typeof(rk.StageMonster), typeof(rk.StageMonsterJoin), typeof(rk.StatDef),
        typeof(rk.StatDetail), typeof(rk.StoreBannerInfo), typeof(rk.Talent), typeof(rk.TalentCondition),
        typeof(rk.Talk), typeof(rk.TalkMsg), typeof(rk.TalkRoom), typeof(rk.TalkRoomMsg), typeof(rk.TierRate),
        typeof(rk.TimeCondition), typeof(rk.Title), typeof(rk.TotalRank), typeof(rk.TotalRankCategory),
        typeof(rk.TotalRankUser), typeof(rk.Trade), typeof(rk.TradeItem), typeof(rk.TradeItemOpt), typeof(rk.TryCnt),
        typeof(rk.TypeInfo), typeof(rk.UniquePassive), typeof(rk.UnitAwStoneStat), typeof(rk.UnitBattlePower),
        typeof(rk.UnitEquipSet), typeof(rk.UnitInfo), typeof(rk.UnitSkill), typeof(rk.UnitStatInfo),
        typeof(rk.UnitTalent), typeof(rk.UnitTalentGroup), typeof(rk.UnitTalentLevelDic), typeof(rk.UnitTalentPageDic),
        typeof(rk.UnitUniqPassive), typeof(rk.USER_PAYMENT), typeof(rk.USER_TALK), typeof(rk.UserAchievement),
        typeof(rk.UserCollection), typeof(rk.UserCollectionSummary), typeof(rk.UserDamageInfo), typeof(rk.UserEvent),
        typeof(rk.UserGuildTree), typeof(rk.UserInfiniteTowerRecord), typeof(rk.UserInfo), typeof(rk.UserItem),
        typeof(rk.UserItemOpt), typeof(rk.UserLastLoginInfo), typeof(rk.UserNameInfo), typeof(rk.UserNpc),
        typeof(rk.UserPos), typeof(rk.UserPvpRecord), typeof(rk.UserQuest), typeof(rk.UserResource),
        typeof(rk.UserResourceType), typeof(rk.UserTryCnt), typeof(rk.UserWorldInfo), typeof(rk.UserWorldSummary),
        typeof(rk.WeaponEff), typeof(rk.WorldInfo), typeof(rk.WorldListInfo),
    }.ToDictionary(type => type.Name);

    /// <summary>Creates the reflection data of all record types in advance, so that no reader has to wait for
    /// it.</summary>
    public static void InitTypes()
    {
        foreach (var type in maps.Values)
            VLReflectMgr.Get(type);
    }

    /// <summary>Returns the fields that are filled from table columns or reply keys, in the order of their declaration.
    /// Enumerations, dictionaries and client state are excluded.</summary>
    public static IEnumerable<FieldInfo> MapFields(Type type)
        => type.GetFields(BindingFlags.Public | BindingFlags.Instance | BindingFlags.DeclaredOnly)
            .Where(field => !field.IsDefined(typeof(ClientStateAttribute)) && !field.FieldType.IsEnum
                && VLJsonBase.GetDictionaryKeyType(field.FieldType) == null);
}
