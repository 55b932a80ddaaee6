// What the providers and records ask of the player's state and of screens that are being built elsewhere.
// All of it answers "nothing", unless a test tells it to. Each class goes when the real one arrives.

namespace Larkfield
{
    public partial class MainDataManager
    {
        internal static UnitDataManager? unitData;
        internal static QuestDataManager? questData;
        internal static GuildDataManager? guildData;
        internal static AreaNpcDataManager? areaNpcData;
        internal static DungeonDataManager? dungeonData;
        internal static TryCountDataManager? tryCountData;

        public static UnitDataManager? getUnitDataManager() => unitData;
        public static QuestDataManager? getQuestDataManager() => questData;
        public static GuildDataManager? getGuildDataManager() => guildData;
        public static AreaNpcDataManager? getAreaNpcDataManager() => areaNpcData;
        public static DungeonDataManager? getDungeonDataManager() => dungeonData;
        public static TryCountDataManager? getTryCountDataManager() => tryCountData;
    }

    public partial class UnitDataManager
    {
        public rk.UnitInfo? MAIN_UNIT { get; set; }
        public rk.UnitInfo getMainUnit() => MAIN_UNIT ?? new();
        public rk.UnitUniqPassive? getEquippedUniqPassive() => null;
    }

    public partial class ItemDataManager
    {
        public RollingGridMapper.SortOrder sortOrder = RollingGridMapper.SortOrder.None;
        public List<rk.UserItem>? getAllUnitItemList(rk.UnitInfo? unit) => null;
    }

    public partial class QuestDataManager
    {
        public Func<int, rk.UserQuest?> getUserQuestInfo = quest => null;
        public Func<int, int, rk.UserQuest?> getUserQuestInfoByCondition = (quest, order) => null;
        public rk.Achievement? SELECTED_ACHIEVE { get; set; }
        public List<rk.UserAchievement> getCollectionRewardDoneList() => [];
        public Action<string> Fire = eventName => { };
    }

    public partial class GuildDataManager
    {
        public rk.UserGuildTree? getGuildTreeInfo() => null;
        public Func<rk.GuildMember?> getUserGuildMember = () => null;
    }

    public partial class AreaNpcDataManager
    {
        public rk.Stage? CURRENT_STAGE { get; set; }
        public bool CheckAvailFieldForTeleport() => true;
    }

    public partial class DungeonDataManager
    {
        public Func<int, rk.Challenge?> getChallengeInfo = challenge => null;
    }

    public partial class TryCountDataManager
    {
        public Func<int, rk.UserTryCnt?> GetInfo = counter => null;
    }

    public partial class PvpDataManager
    {
        public int MY_KILL => 0;
        public Func<rk.UserPvpRecord?> GetUserPvPRecord = () => null;
    }

    // Screens

    public partial class PopupManager
    {
        public static Func<string, string, float, bool, bool, SceneObject?> ToastAlert = (msg, popupName, duration, closeOthers, noDuplicate) => null;
        public static Action<string, string, Action, Action, string, bool> showConfirmPopup = (title, msg, ok, cancel, popupName, noClose) => { };
        public static void close(bool all) { }

        public static SceneObject? ToastPopup(string popupName, float duration, Action onEnd)
        {
            onEnd();
            return null;
        }
    }

    public partial class PopupGridMapperDelegate : Component
    {
        public GridMapper? gridMapper;
    }

    public partial class GridMapper
    {
        public void setData(System.Collections.IList list, bool add) { }
    }

    public partial class RollingGridMapper
    {
        public enum SortOrder { Ascend, Descend, None }
    }

    public partial class DataMapper : Component
    {
        public void setData(object data) { }
    }

    public partial class OpenTutorialController : Component
    {
        public void setTypeInfo(List<rk.TypeInfo> opened) { }
    }

    public partial class LoadingController
    {
        public static void AddLoadingDoneEvent(Action action) => action();
    }

    public partial class MainSceneItem
    {
        public static readonly Stack<string> sceneStack = [];
        public static void UnloadAllUI(bool load, bool menuChangeCheck) { }
        public static Action<string, bool, Action?, bool> LoadScenes = (name, stacked, callback, menuChangeCheck) => { };
    }

    public partial class MainUIManager : Component
    {
        public static MainUIManager? instance;
        public void ExitStage(Action action) => action();
    }

    public partial class VLTabManager
    {
        public static void setTabMenu(string groupKey, string defaultTab) { }
    }

    public partial class ModeSlotController
    {
        public static void setSelectMode(rk.Mode mode) { }
    }

    // The field

    public partial class TraceUtil
    {
        public static Func<int, HashSet<int>, bool, bool, bool, bool> BeginTraceMob = (stage, monsters, explicitCancel, isWithFighting, cancelQuest) => false;
    }

    public partial class UnitAnimLoader
    {
        public static void InitHeroHash() { }
    }

    static class AnimatorNames
    {
        /// The same for state and parameter names, on every machine.
        public static int StringToHash(string name) => name.Aggregate(unchecked((int)2166136261), (hash, c) => (hash ^ c) * 16777619);
    }

    static class MotiveConst
    {
        /// The most values that one statement takes.
        public const int SQLITE_MAX_VARIABLES = 999;
    }
}

namespace rk
{
    public partial class UserItem
    {
        public bool IS_AVAIL => true;   // for the forge's current mode
        public List<int>? SETTING_IDX_LIST => null;
        public int ITEM_EQUIP_SCORE_SUM => ITEM_EQUIP_SCORE;
    }

    public partial class Quest
    {
        public string DISPLAY_CONDITION_DP_QUEST_TITLE => QUEST_TITLE ?? "";
    }

    public partial class Stage
    {
        public string? STAGE_TYPE_DP => STAGE_TYPE;
    }

    public partial class Title
    {
        public bool IS_USER_TITLE => false;
    }
}
