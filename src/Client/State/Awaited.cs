namespace Larkfield;

// The hub's registry and the state managers, as far as the rest of the client calls them already. Each goes when the real one
// arrives. What asks the server only tells the log.

public partial class MainDataManager
{
    internal static UserInfoDataManager? userInfoMgr;
    internal static UnitDataManager? unitMgr;
    internal static ItemDataManager? itemMgr;
    internal static QuestDataManager? questMgr;
    internal static AreaNpcDataManager? areaNpcMgr;
    internal static PvpDataManager? pvpMgr;
    internal static PartyDataManager? partyMgr;
    internal static MatchDataManager? matchMgr;
    internal static GuildDataManager? guildMgr;
    internal static DungeonDataManager? dungeonMgr;
    internal static TryCountDataManager? tryCntMgr;
    internal static VoiceTalkDataManager? voiceTalkMgr;

    public static UserInfoDataManager? getUserInfoDataManager() => userInfoMgr;
    public static UnitDataManager? getUnitDataManager() => unitMgr;
    public static ItemDataManager? getItemDataManager() => itemMgr;
    public static QuestDataManager? getQuestDataManager() => questMgr;
    public static AreaNpcDataManager? getAreaNpcDataManager() => areaNpcMgr;
    public static PvpDataManager? getPvpDataManager() => pvpMgr;
    public static PartyDataManager? getPartyDataManager() => partyMgr;
    public static MatchDataManager? getMatchDataManager() => matchMgr;
    public static GuildDataManager? getGuildDataManager() => guildMgr;
    public static DungeonDataManager? getDungeonDataManager() => dungeonMgr;
    public static TryCountDataManager? getTryCountDataManager() => tryCntMgr;
    public static VoiceTalkDataManager? getVoiceTalkDataManager() => voiceTalkMgr;

    public static readonly Dictionary<string, DataManager> DataManagers = [];
    public static DataManager? getDataManager(string type) => DataManagers.GetValueOrDefault(type);
    public static List<DataManager> getDataManagerList() => [.. DataManagers.Values];

    public void DataManagerInitDone() { }
    public void DataManagerInitUserDone() { }

    public static Transform? getUIRootTransform() => World.Find("UI Root (DontDestroy)") is { } root ? root.Transform : null;

    public const string LOADING_RESOURCE_ASSETBUNDLE_NAME = "loadingrsc";
    public static string? GetRandomLoadingResourceAssetName(string? key) => null;

    public bool IsNoShowDisconnectPopup;

    public void Disconnect(bool isMovePrevScene)
    {
        if (isMovePrevScene)
            VLSceneManager.LoadPatchScene();
    }
}

public partial class UserInfoDataManager : DataManager
{
    internal rk.UserInfo? userInfo;
    internal readonly Dictionary<string, rk.UserResource> resources = [];
    internal int maxChecks;

    public bool IS_TUTORIAL_PLAYING { get; internal set; }
    public rk.UserInfo? getUserInfo() => userInfo;
    public rk.UserResource getUserResource(string? type) => resources.GetValueOrDefault(type ?? "") ?? new();
    public void checkUserResourceMax() => maxChecks++;

    public void EnterLobby(Action? cb) => EnterLobby(false, cb);
    public void EnterLobby(bool doExitGuildTown, Action? cb) => Log.Warning($"EnterLobby {doExitGuildTown}");
    public void EnterLobbyWithQuestCheck(Action? cb) => Log.Warning("EnterLobbyWithQuestCheck");
    public void EnterGuild(bool check, Action? cb) => Log.Warning("EnterGuild");
    public void GiveUp() => Log.Warning("GiveUp");
    public void CheckContentsBlock(string name, Action? cb) => Log.Warning("CheckContentsBlock " + name);
}

public partial class UnitDataManager : DataManager
{
    public event EventManager.VoidDelegate? onLeaderChanged, onItemListReloadData;
    internal int usedSkillPoints;

    public rk.UnitInfo? MAIN_UNIT { get; set; }
    public rk.UnitInfo? SELECTED_HERO { get; set; }
    public rk.UnitInfo getMainUnit() => MAIN_UNIT ?? new();
    public rk.UnitUniqPassive? getEquippedUniqPassive() => null;
    public int GetUseSkillPoint() => usedSkillPoints;
    public void loadUnitList(Action? callback) => callback?.Invoke();
    public void ShowRebirthConfirm() => Log.Warning("ShowRebirthConfirm");
}

public partial class ItemDataManager : DataManager
{
    public event EventManager.VoidDelegate? onItemListRedraw, onItemSortOrderChanged, onSelectedItemListUpdate;
    internal long listTime = 100;
    internal Func<int, int> CountInBag = idx => 0;

    public string sortTab = "";
    public RollingGridMapper.SortOrder sortOrder = RollingGridMapper.SortOrder.None;
    public long getItemListTime() => listTime;
    public List<rk.UserItem>? getAllUnitItemList(rk.UnitInfo? unit) => null;
    public rk.UserItem? getUserItemInfo(long item_seq) => null;
    public int getUserItemCountByInvenType(int item_idx, string inven_type) => CountInBag(item_idx);
}

public partial class QuestDataManager : DataManager
{
    public event EventManager.VoidDelegate? onAchievementDone;
    public Func<int, rk.UserQuest?> getUserQuestInfo = quest => null;
    public Func<int, int, rk.UserQuest?> getUserQuestInfoByCondition = (quest, order) => null;
    public rk.Achievement? SELECTED_ACHIEVE { get; set; }
    public List<rk.UserAchievement> getCollectionRewardDoneList() => [];
    public bool checkHaveStartSceneQuest() => false;
}

public partial class PvpDataManager : DataManager
{
    public event EventManager.VoidDelegate? onGuildRvrEnterPossible;
    public int MY_KILL => 0;
    public Func<rk.UserPvpRecord?> GetUserPvPRecord = () => null;
}

public partial class PartyDataManager : DataManager
{
    internal bool isInParty;
    public bool InParty(bool includeMode) => isInParty;
    public void ResetParty(Action? cb) => cb?.Invoke();
}

public partial class MatchDataManager : DataManager
{
    public void ReturnModeLoadUI() { }
}

public partial class GuildDataManager : DataManager
{
    public rk.UserGuildTree? getGuildTreeInfo() => null;
    public Func<rk.GuildMember?> getUserGuildMember = () => null;
}

public partial class DungeonDataManager : DataManager
{
    public Func<int, rk.Challenge?> getChallengeInfo = challenge => null;
}

public partial class TryCountDataManager : DataManager
{
    public Func<int, rk.UserTryCnt?> GetInfo = counter => null;
}

public enum VoiceTalkType { None, Party, Mode, Guild }

public partial class VoiceTalkDataManager : DataManager
{
    public void LeaveTalkRoom(VoiceTalkType type) { }
}
