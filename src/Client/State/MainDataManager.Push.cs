using System.Globalization;
using vw;

namespace Larkfield;

// Dispatches the server's push messages. The table maps each type to a handler and the fields passed to it.
public partial class MainDataManager
{
    static readonly Dictionary<string, Action<SessionMessage>> pushes = new()
    {
        // The account, resources, items and counters
        ["USER_RESOURCE_CHANGE"] = m => userInfoMgr!.UpdateUserResource(m.Msg),
        ["USER_RESOURCE_UPDATE"] = m => userInfoMgr!.loadUserResource(null, checkMax: true, showLoading: false),
        ["USER_VIP_INFO_UPDATE"] = m => userInfoMgr!.loadUserAccountInfo(() => userInfoMgr?.Fire("onResourceVRLUpdate"), null),
        ["USER_ACCOUNT_UPDATE"] = m => userInfoMgr!.loadUserAccountInfo(null, null),
        ["POST_RECEIVABLE"] = m => userInfoMgr!.CheckPostCntMark(m.Msg),
        ["POST_HERO"] = m => userInfoMgr!.ReceiveHeroPost(m.Msg),
        ["INVEN_FULL"] = m => Toast("자리가 없어 담지 못한 아이템은 우편함에 있습니다."),
        ["INVEN_UPDATE"] = m => itemMgr!.loadItemListWithOptNoLoading(),
        ["TRY_CNT_UPDATED"] = m => tryCntMgr!.loadAllTryCount(null),
        ["COLLECT_SUMMARY_UPDATE"] = m => collectMgr!.UpdateCollectionSummary(m.Msg),

        // The session and entering the world
        ["DUPLICATE_LOGIN"] = m => EndByDuplicateLogin(),
        ["OP_KICKED"] = m => EndByServer("공지", string.IsNullOrEmpty(m.Msg) ? "운영자에 의해 접속 종료되었습니다." : m.Msg),
        ["ENTER_WORLD"] = m => instance.OrNull()?.EnterWorld(isServerPush: true),
        ["READY_USER_COUNT"] = m => instance.OrNull()?.SetReadyUserCount(m.IntValue),

        // Quests
        ["QUEST_CONDITION_UPDATE"] = m => questMgr!.setQuestConditionInfo(m.Msg, m.IntValue),
        ["QUEST_DONE"] = m => questMgr!.setQuestConditionDone(m.Msg, m.IntValue),
        ["QUEST_ORDER_UPDATE"] = Ignore,
        ["STAGE_QUEST_UPDATE"] = m => userInfoMgr!
            .AddAfterEnterField(() => questMgr?.loadUserQuest(null, is_first_request: false, update_npc: true)),
        ["QUEST_REWARD"] = m => questMgr!.showQuestReward(m.IntValue, m.StringValue, m.StringValue2),
        ["SHARE_QUEST_DONE"] = m => questMgr!.checkShareQuestDone(m.IntValue, m.IntValue2),
        ["QUEST_FAIL"] = m => questMgr!.QuestFail(m.IntValue),
        ["NPC_MOVE_DONE"] = m => questMgr!.NpcMoveDone(m.Msg),

        // Chat and friends
        ["TALK_NEW"] = Ignore,
        ["TALK_READ"] = Ignore,
        ["M"] = m => chatMgr!.AddMsg(m),
        ["ST"] = m => chatMgr!.AddMsgSystemOnly(m),
        ["ADS"] = m => chatMgr!.AddMsgAdsOnly(m),
        ["NO_CH"] = TellMissingChannel,
        ["FRIEND_STATUS"] = m => frdMgr!.UpdateRelation(m.Msg, m.StringValue),
        ["FRIEND_LOGIN_INFO"] = m => WithOnlineState(m, seq => frdMgr!.updateFriendInfo(seq, m.IntValue, m.StringValue)),

        // Messages about the player's party
        ["PARTY_REQUESTED"] = m => WithNumber(m.StringValue, seq => partyMgr!.GetInvitedParty(m.Msg, seq)),
        ["PARTY_JOIN_REQUEST"] = m =>
            WithNumber(m.StringValue,
                seq => partyMgr!.GetJoinRequest(m.Msg, seq, (int)m.LongValue, m.IntValue2, m.StringValue2,
                    (int)m.LongValue2)),
        ["PARTY_UPDATED"] = m => partyMgr!.PartyUpdated(m.Msg, m.LongValue),
        ["PARTY_BP_UPDATED"] = m => partyMgr!.PartyBattlePowerUpdated(m.LongValue, m.IntValue),
        ["PARTY_REFUSED"] = m => WithNumber(m.Msg, seq => partyMgr!.requestRefused(seq, true)),
        ["PARTY_REFUSED_NONRESPONSE"] = m => WithNumber(m.Msg, seq => partyMgr!.requestRefused(seq, false)),
        ["PARTY_REJECTED"] = m => partyMgr!.requestRejected(m.Msg),
        ["PARTY_LEAVE"] = m => partyMgr!.PartyLeaved(m.Msg, m.IntValue),
        ["PARTY_JOIN"] = m => partyMgr!.PartyJoined(m.Msg, m.IntValue),
        ["MODE_LEAVE"] = m =>
        {
            partyMgr!.RemoveModePartyUser(m.LongValue);
            matchMgr!.RemoveOppPartyUser(m.LongValue);
        },

        // Matches, game modes and the field
        ["MATCH_START"] = m => matchMgr!.MatchStart(m.StringValue, m.IntValue, m.Msg == "DIRECT"),
        ["MATCH_CANCEL"] = m => matchMgr!._MatchCancel(m.StringValue, m.IntValue),
        ["MATCH_DONE"] = m => matchMgr!.GetMatchInfo(m.StringValue),
        ["MATCH_CANCELED"] = m => matchMgr!.MatchCanceled(m.Msg, m.IntValue, m.IntValue2, m.StringValue),
        ["PVP_ENTER"] = m => pvpMgr!.beginPvp(),
        ["PVP_LOADING_READY"] = m => pvpMgr!.setReadyToFight(m.StringValue),
        ["RAID_ENTER"] = m => raidMgr!.beginRaid(),
        ["RAID_LOADING_READY"] = m => raidMgr!.setReadyToFight(m.StringValue),
        ["DUNGEON_ENTER"] = m => dungeonMgr!.beginDungeon(),
        ["DUNGEON_LOADING_READY"] = m => dungeonMgr!.setReadyToFight(m.StringValue),
        ["FIELD_BOSS"] = m => areaNpcMgr!.SetFieldBossStage(m.Msg, m.IntValue, m.IntValue2),
        ["MOVE_ZONE"] = m =>
            KBattleScript.CheckHold(
                () => userInfoMgr?.ZoneMoved(m.LongValue, m.IntValue, m.IntValue2, m.StringValue, m.StringValue2)),

        // Results of stages and matches
        ["STAGE_RESULT"] = m => ShowResult(m, isStage: true),
        ["STAGE_DICE_RESULT"] = ShowDiceResult,
        ["PVP_RESULT"] = m => ShowResult(m, isStage: false),
        ["GUILDWAR_RESULT"] = m => ShowResult(m, isStage: true),
        ["GUILD_SIEGE_RESULT"] = m => ShowResult(m, isStage: true),
        ["CLASH_ROYAL_RESULT"] = m => guildMgr!.ShowClashRoyalResult(),

        // Loot and experience
        ["LOOT_REWARD"] = TakeLoot,
        ["UNIT_EXP_UP"] = TakeExperience,
        ["NPC_EXP_UPDATE"] = Ignore,
        ["DICE_REWARD"] = AskForDice,
        ["DICE_RESULT"] = ShowDiceLater,
        ["DICE_REWARD_RESULT"] = m => itemMgr!.AddDiceItem(m),

        // Messages about guilds, join requests and invitations
        ["GUILD_RES_INFO_UPDATE"] = m => WithNumber(m.StringValue, value => guildMgr!.changeUserGuildResInfo(m.Msg, value)),
        ["GUILD_REQUEST"] = m => WithNumber(m.StringValue, seq => guildMgr!.InvitedFromGuild(m.Msg, m.IntValue, seq)),
        ["GUILD_ACCEPTED"] = m => guildMgr!.GuildAccepted(m.Msg, false),
        ["GUILD_ACCEPTED_DELEGATE"] = m => guildMgr!.GuildAccepted(m.Msg, true),
        ["GUILD_REFUSED"] = m => guildMgr!.GuildRefused(m.Msg, false),
        ["GUILD_REFUSED_DELEGATE"] = m => guildMgr!.GuildRefused(m.Msg, true),
        ["INVITE_USER_UPDATE"] = TellInvitationAnswer,
        ["REQUESTED_USER_LIST_UPDATE"] = m => guildMgr!.loadRequestedUserList(null),
        ["INVITED_GUILD_LIST_UPDATE"] = m => guildMgr!.loadInvitedGuildList(null),
        ["GUILD_CLOSED"] = ReloadGuildRequests,
        ["GUILD_UPDATE"] = ReloadGuild,
        ["GUILD_MEMBER_UPDATE"] = m => guildMgr!.loadMemberList(null),
        ["POSITION_CHANGED"] = m => guildMgr!.loadGuildInfo(null, true),
        ["GUILD_KICKED"] = m => guildMgr!.GuildKicked(m.Msg, false),
        ["GUILD_KICKED_DELEGATE"] = m => guildMgr!.GuildKicked(m.Msg, true),
        ["GUILD_APPOINTED"] = m => guildMgr!.GuildAppointed(m.IntValue),
        ["GUILD_MEMBER_LOGIN_INFO"] = m => WithOnlineState(m, seq => guildMgr!.updateMemberInfo(seq, m.IntValue, m.StringValue)),
        ["GUILD_RVR_INFO"] = ShowRealmBattle,

        // Achievements, events and scripts
        ["ACHIEVEMENT_UPDATE"] = m => questMgr!.checkAchivementUpdate(m.IntValue, m.LongValue),
        ["ACHIEVEMENT_DONE"] = m => questMgr!.checkAchivementDone(m.IntValue, m.LongValue),
        ["GUILD_ACHIEVEMENT_DONE"] = m => questMgr!.checkGuildAchivementDone(m.IntValue, m.LongValue),
        ["ACHV_TITLE_REWARD"] = m => MainDataProvider.getTitleProvider()?.ReceiveTitleRewardToast(m.IntValue),
        ["EVENT"] = Ignore,
        ["CHECK_NEW_EVENT"] = m => Fire("CHECK_NEW_EVENT"),
        ["GET_PLAY_TIME_REWARD"] = m => Fire("GET_PLAY_TIME_REWARD"),
        ["LUA"] = RunScript,
    };

    internal static IReadOnlyCollection<string> PushTypes => pushes.Keys;

    /// <summary>Handles push messages of types that the game doesn't know. They belong to another service on the same
    /// server.</summary>
    internal static Action<SessionMessage>? OtherPush;

    /// <summary>Handles a push message. Unknown types are ignored, and an exception affects only this
    /// message.</summary>
    public static void ReceivedPushMessage(SessionMessage msg)
    {
        if (msg.Type == null || (pushes.GetValueOrDefault(msg.Type) ?? OtherPush) is not { } tell)
            return;
        PushType = msg.Type;
        Guard.Run(() => tell(msg));
        PushType = null;
    }

    /// <summary>The type of the push that is being handled, for the log.</summary>
    internal static string? PushType;

    static void Ignore(SessionMessage m) { }

    // Parses a number that is sent as text because it may exceed 32 bits. Messages without a valid number are ignored.
    static void WithNumber(string? text, Action<long> tell)
    {
        if (long.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number))
            tell(number);
    }

    static void WithOnlineState(SessionMessage m, Action<long> tell)
    {
        Log.Info($"pushed {m.Type} {m.Msg} {m.IntValue} {m.StringValue}");
        WithNumber(m.Msg, tell);
    }
}
