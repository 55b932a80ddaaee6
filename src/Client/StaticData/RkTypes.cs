using System.Reflection;

namespace Larkfield;

/// <summary>The record types for the rows of the static data, the settings and the server's replies.</summary>
public static class RkTypes
{
    /// <summary>The record types by class name, without the namespace.</summary>
    public static readonly Dictionary<string, Type> maps = new Type[]
    {
        typeof(rk.Lua1), typeof(rk.UnitBattlePower), typeof(rk.HVTalkMessage), typeof(rk.Recipe), typeof(rk.GuildTree),
        typeof(rk.UserAchievement),
        typeof(rk.Category), typeof(rk.ListSource), typeof(rk.RankInfo), typeof(rk.USER_TALK), typeof(rk.ServerInfo),
        typeof(rk.StatDetail),
        typeof(rk.Market), typeof(rk.QuestCondition), typeof(rk.CostTypeValue), typeof(rk.Collection),
        typeof(rk.QuestSimpleData), typeof(rk.Message),
        typeof(rk.TradeItem), typeof(rk.DropRoute), typeof(rk.Gacha), typeof(rk.Dungeon), typeof(rk.LoadingTip),
        typeof(rk.TotalRankUser),
        typeof(rk.Monster), typeof(rk.UserNpc), typeof(rk.UserWorldInfo), typeof(rk.DropReward), typeof(rk.Talent),
        typeof(rk.HeroStat),
        typeof(rk.GuildMemberDonate), typeof(rk.CONFLICT), typeof(rk.PartyInfo), typeof(rk.Mode),
        typeof(rk.UnitAwStoneStat), typeof(rk.GuildRvrInfo),
        typeof(rk.ChannelInfo), typeof(rk.UserInfiniteTowerRecord), typeof(rk.PartyUserInfo), typeof(rk.Achievement),
        typeof(rk.GameGuide),
        typeof(rk.UnitTalentLevelDic), typeof(rk.TalkMsg), typeof(rk.BonusReward), typeof(rk.GlobalSettingStruct),
        typeof(rk.Product),
        typeof(rk.Rank), typeof(rk.DisplayCondition), typeof(rk.BuffDesc), typeof(rk.UnitEquipSet), typeof(rk.UserItemOpt),
        typeof(rk.GuildSiege),
        typeof(rk.TotalRankCategory), typeof(rk.Result), typeof(rk.BASIC_USER_INFO), typeof(rk.Emblem), typeof(rk.ItemSetEffect),
        typeof(rk.WeaponEff), typeof(rk.TalkRoomMsg), typeof(rk.StoreBannerInfo), typeof(rk.GuildSiegeCastleInfo),
        typeof(rk.UserPos),
        typeof(rk.Setting), typeof(rk.TradeItemOpt), typeof(rk.PointChangeInfo), typeof(rk.Buff), typeof(rk.UserItem),
        typeof(rk.Guild),
        typeof(rk.Raid), typeof(rk.FAVOR_INFO), typeof(rk.GachaType), typeof(rk.FieldBossSetting), typeof(rk.LuaCall),
        typeof(rk.CASH_PRODUCT_VAL),
        typeof(rk.UserEvent), typeof(rk.UserTryCnt), typeof(rk.Npc), typeof(rk.Item), typeof(rk.TalentCondition),
        typeof(rk.GuildSkillNative),
        typeof(rk.CheckInfo), typeof(rk.LuaData), typeof(rk.TalkRoom), typeof(rk.TryCnt), typeof(rk.UniquePassive),
        typeof(rk.Friend),
        typeof(rk.Trade), typeof(rk.RecipeSlot), typeof(rk.UserResource), typeof(rk.StatDef), typeof(rk.Stage), typeof(rk.Filter),
        typeof(rk.UnitInfo), typeof(rk.UnitUniqPassive), typeof(rk.UnitTalentPageDic), typeof(rk.GuildEmblem),
        typeof(rk.TierRate),
        typeof(rk.PvpEquip), typeof(rk.StageMonsterJoin), typeof(rk.GoalInfo), typeof(rk.UnitTalent), typeof(rk.WorldInfo),
        typeof(rk.Dialogue),
        typeof(rk.ItemRandomOption), typeof(rk.IconInfo), typeof(rk.PvpUserEquip), typeof(rk.GuildName),
        typeof(rk.GrowthGuideGroup),
        typeof(rk.ChallengeGroup), typeof(rk.ExpInfo), typeof(rk.FormulaDef), typeof(rk.TypeInfo), typeof(rk.GrowthGuide),
        typeof(rk.GuildTreeAction),
        typeof(rk.UserCollection), typeof(rk.LevelExp), typeof(rk.UserNameInfo), typeof(rk.Community), typeof(rk.Title),
        typeof(rk.EventReward),
        typeof(rk.USER_PAYMENT), typeof(rk.GuildAttendance), typeof(rk.UserResourceType), typeof(rk.HeroSkill),
        typeof(rk.Pvp), typeof(rk.DiceReward),
        typeof(rk.DiceRewardToast), typeof(rk.Talk), typeof(rk.UserDamageInfo), typeof(rk.StageMonster),
        typeof(rk.GuildCastle), typeof(rk.TotalRank),
        typeof(rk.InvenSlot), typeof(rk.LootItem), typeof(rk.UserWorldSummary), typeof(rk.HVTalkRoom), typeof(rk.ChatMsg),
        typeof(rk.Area),
        typeof(rk.Challenge), typeof(rk.LevelSt), typeof(rk.UserInfo), typeof(rk.UserQuest), typeof(rk.WorldListInfo),
        typeof(rk.AwStone),
        typeof(rk.ItemOption), typeof(rk.GuildMember), typeof(rk.CashProduct), typeof(rk.DamageStatistics), typeof(rk.Hero),
        typeof(rk.Reward),
        typeof(rk.Scene), typeof(rk.Post), typeof(rk.BuildupRate), typeof(rk.UserCollectionSummary), typeof(rk.UnitTalentGroup),
        typeof(rk.GuildMemberRecord), typeof(rk.EventInfo), typeof(rk.GuildSiegeBidInfo), typeof(rk.CheckResultInfo),
        typeof(rk.FieldBossInfo),
        typeof(rk.GUID), typeof(rk.Quest), typeof(rk.NpcCondition), typeof(rk.Emoticon), typeof(rk.UserPvpRecord),
        typeof(rk.GuildRvrRecord),
        typeof(rk.UserLastLoginInfo), typeof(rk.KillInfo), typeof(rk.GuildSkill), typeof(rk.TimeCondition),
        typeof(rk.UserGuildTree),
        typeof(rk.UnitSkill), typeof(rk.MatchInfo), typeof(rk.HashKey), typeof(rk.UnitStatInfo), typeof(rk.EVENT_CHECK),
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
