using System.Runtime.CompilerServices;
using vw;

namespace Larkfield;

// What the hub, the account and screens ask of features that are being built elsewhere. Each line goes when the real one arrives.
// What a push would set off tells the log so, with the push's type.

static class Awaited
{
    /// What runs later than its push names it.
    public static void Tell(SessionMessage? push = null, [CallerMemberName] string operation = "")
        => Log.Info($"{push?.Type ?? MainDataManager.PushType ?? "Somebody"} waits for {operation}, which isn't built yet");
}

// Heroes

public partial class UnitDataManager
{
    public rk.UnitEquipSet[] EquipSets { get; private set; } = [];
    public rk.UnitTalent[] Talents { get; private set; } = [];
    public Dictionary<int, rk.UnitSkill> SkillLevels { get; private set; } = [];

    public int GetUseSkillPoint() => SkillLevels.Values.Sum(skill => skill.LEVEL);
    public rk.UnitUniqPassive? getEquippedUniqPassive() => null;
    public void GetEquipSetStat(int setIdx) { }
    public void UpdateEquipSetStat(int setIdx, int newBattlePower) { }

    public void loadUnitEquipSetList(Action? cb) => RC.unit.get_unit_equip_set_list(Server, OnReply<RC.unit.get_unit_equip_set_list_res>(reply =>
    {
        EquipSets = reply.list ?? [];
        cb?.Invoke();
    }));

    public void loadUnitTalent(Action? cb) => RC.unit.get_unit_talent_list(Server, OnReply<RC.unit.get_unit_talent_list_res>(reply =>
    {
        Talents = reply.list ?? [];
        cb?.Invoke();
    }));

    public void loadSkillLevel(Action? cb) => RC.unit.get_skill_level(Server, OnReply<RC.unit.get_skill_level_res>(reply =>
    {
        SkillLevels = reply.skillMap ?? [];
        cb?.Invoke();
    }));

    public void loadUnitAwStoneStatList(Action? cb) => RC.unit.get_aw_stone_info(Server, mainUnitSeq, OnReply<RC.unit.get_aw_stone_info_res>(reply =>
    {
        statListLoad(reply.awStoneList ?? []);
        cb?.Invoke();
    }));

    public void loadUnitUniqPassive(Action? cb) => RC.unit.get_all_uniq_passive(Server, OnReply<RC.unit.get_all_uniq_passive_res>(_ => cb?.Invoke()));

    public bool IS_REBIRTH_DEBUFF { get; set => Change(ref field, value); }
    public float REBIRTH_DEBUFF_UNTIL { get; set => Change(ref field, value); }

    void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        onRebirthDebuffChanged.Raise();
    }

    public void ShowRebirthConfirm() => Log.Warning("ShowRebirthConfirm");
}

// Items

public partial class ItemDataManager
{
    public event EventManager.VoidDelegate? onItemListRedraw, onItemSortOrderChanged, onSelectedItemListUpdate;
    public RollingGridMapper.SortOrder sortOrder = RollingGridMapper.SortOrder.None;
    public string sortTab = "";
    public List<rk.UserItem>? getAllUnitItemList(rk.UnitInfo? unit) => null;
    public void ResetBestEquip() { }   // none is kept yet
    public void updateItemList(Action? cb, bool e_fire, bool showLoading) => loadItemListWithOpt(cb, false, showLoading);
    public void InitEventItemChangeInfo(rk.UserWorldSummary[]? wsArr, string? str) => Awaited.Tell();
    public void AddDiceItem(SessionMessage m) => Awaited.Tell();
    public void AddQuestRewardLootItem(string? type, int value, int count, int level, int tier, int maxTier, string kind, int quest) => Awaited.Tell();
}

public partial class SmeltPopupController : Component
{
    public void CloseAll() { }
}

public partial class MakeComposeParent
{
    public static string tabName = "";
    public static rk.UserItem? mainTarget { get; set; }
}

// Quests and achievements

public partial class QuestDataManager
{
    public rk.UserQuest getMaxMainQuestList() => new();
    public rk.Achievement? SELECTED_ACHIEVE { get; set; }
    public List<rk.UserAchievement> getCollectionRewardDoneList() => [];
    public bool checkHaveStartSceneQuest() => false;
    public void ReleaseQuestAll() { }   // none is shown yet
    public void UserAchiveRewardListReset() { }
    public NewQuestManager? GetNewQuestManager() => null;
    public List<rk.UserQuest>? getStageQuestList() => null;
    public void CancelQuest(bool setAuto) { }   // nothing is chased yet
    public void UpdateResetATypeQuest() { }
    public void ExitCheck(Action cb) => cb();
    public void setQuestConditionInfo(string? key, int value) => Awaited.Tell();
    public void setQuestConditionDone(string? quest, int order) => Awaited.Tell();
    public void showQuestReward(int quest, string? order, string? rewards) => Awaited.Tell();
    public void checkShareQuestDone(int quest, int order) => Awaited.Tell();
    public void QuestFail(int quest) => Awaited.Tell();
    public void NpcMoveDone(string? npc) => Awaited.Tell();
    public void checkAchivementUpdate(int achievement, long value) => Awaited.Tell();
    public void checkAchivementDone(int achievement, long value) => Awaited.Tell();
    public void checkGuildAchivementDone(int achievement, long value) => Awaited.Tell();
}

public partial class NewQuestManager
{
    public DefaultQuestController? GetQuestCtrl(int quest_idx) => null;
}

public partial class DefaultQuestController
{
    public void dododo() { }
}

public partial class NewQuestSceneManager
{
    public static bool InCutScene() => false;
}

public partial class CollectionDataManager
{
    public void InitDoneCollectList(bool isNew, Action? cb) => cb?.Invoke();
}

// The world

public partial class AreaNpcDataManager
{
    public bool IsTotalRewardStage() => false;
    public void InitTotalStageReward() { }
    public void RVRLevelCorrectCheck() => Awaited.Tell();
    public void AddTotalGoldInStage(int gold) => Awaited.Tell();
    public void AddTotalExpInStage(int exp) => Awaited.Tell();
    public void SetFieldBossStage(string? text, int stage, int monster) => Awaited.Tell();
}

public partial class NpcMenuController : Component
{
    public string GetNpcSkill() => "";
}

// Friends, chat and voices

public partial class FriendDataManager
{
    public void updateFriendInfo(long seq, int state, string? time) => Awaited.Tell();
}

public partial class ChatDataManager
{
    public void AddMsgSystemOnly(SessionMessage m) => Awaited.Tell();
    public void AddMsgAdsOnly(SessionMessage m) => Awaited.Tell();
}

public enum VoiceTalkType { None, Party, Mode, Guild }

public partial class VoiceTalkDataManager
{
    public void LeaveTalkRoom() { }
    public void LeaveTalkRoom(VoiceTalkType type) { }
    public void LeaveAfterSoftClosing() { }
    public void CheckLeavedVoiceTalkRoom() { }
    public void SetProfile() { }
}

// Party and modes

public partial class PartyDataManager
{
    public bool IsManager(long user_seq, bool includeMode) => false;
    public void ResetParty(Action? cb) => cb?.Invoke();
    public void leaveParty(Action? cb) => Awaited.Tell();
    public void GetInvitedParty(string? party, long inviter) => Awaited.Tell();
    public void GetJoinRequest(string? party, long user, int hero, int level, string? name, int power) => Awaited.Tell();
    public void PartyUpdated(string? change, long user) => Awaited.Tell();
    public void PartyBattlePowerUpdated(long user, int power) => Awaited.Tell();
    public void requestRefused(long user, bool refused) => Awaited.Tell();
    public void requestRejected(string? party) => Awaited.Tell();
    public void PartyLeaved(string? name, int members) => Awaited.Tell();
    public void PartyJoined(string? name, int members) => Awaited.Tell();
    public void RemoveModePartyUser(long user) => Awaited.Tell();
}

public partial class MatchDataManager
{
    public void ReturnModeLoadUI() { }
    public void ResetParty() { }
    public void ClearMatching() { }
    public void CheckMatchedStage(rk.Stage stage) { }
    public void RemoveOppPartyUser(long user) => Awaited.Tell();
    public void MatchStart(string? mode, int idx, bool direct) => Awaited.Tell();
    public void _MatchCancel(string? mode, int idx) => Awaited.Tell();
    public void GetMatchInfo(string? channel) => Awaited.Tell();
    public void MatchCanceled(string? name, int idx, int type, string? mode) => Awaited.Tell();
    public void GetResult(bool isStage, int result, string? type, string? key, string? rewards) => Awaited.Tell();
    public void GetResultAhead(string? key, Action<string?> then) => Awaited.Tell();
}

public partial class RaidDataManager
{
    public void beginRaid() => Awaited.Tell();
    public void setReadyToFight(string? users) => Awaited.Tell();
}

public partial class DungeonDataManager
{
    public void beginDungeon() => Awaited.Tell();
    public void setReadyToFight(string? users) => Awaited.Tell();
}

public partial class TryCountDataManager
{
    public void getTryCount(int idx, Action? cb) => LoadTryCount(idx, false, cb, null);
    public void LoadTryCount(int idx, bool isForceReset, Action? cbSuccess, Action? cbFail)
    {
        if (idx == 0)
            cbSuccess?.Invoke();
        else
            loadAllTryCount(cbSuccess);
    }
}

public partial class PvpDataManager
{
    public int MY_KILL => 0;
    public void beginPvp() => Awaited.Tell();
    public void setReadyToFight(string? users) => Awaited.Tell();
}

public static partial class DiceRewardManager
{
    public static void diceResult(SessionMessage m) => Awaited.Tell(m);
    public static void ShowDiceRewardPopup(SessionMessage m) => Awaited.Tell(m);
    public static void ShowStageDiceResultPopup(string? rewards, Action done) => Awaited.Tell();
}

// The guild

public partial class GuildDataManager
{
    public rk.UserGuildTree? getGuildTreeInfo() => null;
    public string? getOtherGuildName(long guild_seq) => null;
    public List<rk.Guild> getRequestedGuildList() => [];
    public List<rk.Guild> getInvitedGuildList() => [];
    public void ShowClashRoyalResult() => Awaited.Tell();
    public void changeUserGuildResInfo(string? resource, long value) => Awaited.Tell();
    public void InvitedFromGuild(string? name, int members, long guild) => Awaited.Tell();
    public void GuildAccepted(string? name, bool afterTutorial) => Awaited.Tell();
    public void GuildRefused(string? name, bool afterTutorial) => Awaited.Tell();
    public void GuildKicked(string? name, bool afterTutorial) => Awaited.Tell();
    public void GuildAppointed(int level) => Awaited.Tell();
    public void updateMemberInfo(long user, int state, string? time) => Awaited.Tell();
    public void loadRequestedUserList(Action? cb) => Awaited.Tell();
    public void loadInvitedUserList(Action? cb) => Awaited.Tell();
    public void loadInvitedGuildList(Action? cb) => Awaited.Tell();
    public void loadRequestGuildList(Action? cb) => Awaited.Tell();
}

public partial class GuildRvrInfoController : Component
{
    public void SetGuildRvrInfo(rk.GuildRvrInfo info) => Awaited.Tell();
}

// Shops

public partial class CashProductDataManager
{
    public enum GetRemainTransactionCallType { MANUAL, PURCHASE, AUTO }

    public void ExecGetRemainTransactions(GetRemainTransactionCallType callType) => Log.Info($"[IAP] getRemainTransactions : callType:{callType}");
    public void ProcessStoreKitCashProduct() => Awaited.Tell();
}
