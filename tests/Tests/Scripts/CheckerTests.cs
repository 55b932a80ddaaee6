using Larkfield.Tests.Scripts.Fakes;

namespace Larkfield.Tests.Scripts
{
    /// <summary>Tests the Lua scripts that come with the game, with fakes for the game objects that they use.</summary>
    public sealed class CheckerTests : ScriptTest
    {
        LuaScript Checker(string name)
        {
            Told.Lines.Clear();
            var script = VLLuaUtil.GetLuaScript(name, "");
            script["This"] = new Slot();
            script["CountChecker"] = typeof(CountChecker);
            script["MainDataManager"] = typeof(Hub);
            script["MainDataProvider"] = typeof(Tables);
            script["PopupManager"] = script["VLTabManager"] = script["VLLuaUtil"] = typeof(Told);
            foreach (var type in typeof(Told).Assembly.GetTypes().Where(t => t.Namespace == typeof(Told).Namespace))
                MainDataManager.RegisterLUAType(type);
            MainDataManager.RegisterLUAType<rk.Quest>();   // In the game, `MainDataProvider` registers this type.
            return script;
        }

        [Theory]
        [InlineData("ACHIEVEMENT", "", false)]
        [InlineData("ACHIEVEMENT", "ACHIEVE_CNT", false)]
        [InlineData("ACHIEVEMENT", "ACHIEVE_CNT ACHIEVEMENT", true)]
        [InlineData("ACHIEVEMENT", "level up ACHIEVEMENT", true)]
        [InlineData("MISSIOIN", "ACHIEVE_CNT", false)]
        [InlineData("QUEST_MENU", "MISSION_CNT ACHIEVEMENT", true)]
        [InlineData("GUILD_ACHV", "GUILD_ACHV_CNT", true)]
        [InlineData("COLLECTION", "ACHIEVE_CNT", false)]
        [InlineData("COLLECTION", "new-EQUIP", false)]
        [InlineData("BAG", "new-COLLECTION", true)]
        [InlineData("RAID", "RAID_HARD", false)]
        [InlineData("RAID", "RAID_HARD MAIN_RAID", true)]
        [InlineData("RAID_NORMAL", "RAID_HARD MAIN_RAID", false)]
        [InlineData("ARENA", "MAIN_PVP", false)]
        [InlineData("ARENA", "MAIN_PVP ARENA", true)]
        [InlineData("ARENA_ALL", "MAIN_PVP guild reward", true)]
        [InlineData("LEAGUE_REWARD", "MAIN_PVP guild reward", true)]
        [InlineData("LEAGUE_REWARD", "MAIN_PVP ARENA", false)]
        [InlineData("FREE_SUMMON_ARMOR", "SUMMON_ARMOR", true)]
        [InlineData("FREE_SUMMON", "SUMMON_ARMOR", true)]
        [InlineData("FREE_SUMMON", "SUMMON_ARMOR used", false)]
        [InlineData("VIP_REWARD", "vip", true)]
        public void Red_dots_show_what_waits(string rule, string state, bool isShown)
        {
            Told.State = state;
            foreach (var counter in new[] { "ACHIEVE_CNT", "MISSION_CNT", "GUILD_ACHV_CNT" })
                CountChecker.setCount(counter, state.Split(' ').Contains(counter) ? 1 : 0);
            Checker("RedIconChecker").Call("Check", rule);
            Assert.Equal([$"dot {isShown}"], Told.Lines);
            Assert.Empty(Errors);
        }

        [Theory]
        [InlineData("DUNGEON", "MOB", "mode DUNGEON", "tab MODE_LIST DUNGEON_NORMAL", "screen UI_Raid")]
        [InlineData("HERO_RAID", "MOB", "mode HERO_RAID", "tab MODE_LIST RAID_HARD", "screen UI_Raid")]
        [InlineData("CHECK", "Item", "hunt")]
        [InlineData("CHECK", "SUB_QUEST_HAVE", "visit")]
        [InlineData("CHECK", "JOINED_PARTY", "tab FRIENDS SEARCH", "popup FriendsInfo", "toast 접속 중인 친구가 없습니다. 새 친구를 사귀어 보세요.")]
        [InlineData(null, null, "go")]
        public void Quest_steps_lead_on(string? check, string? condition, params string[] told)
        {
            Checker("QuestConditionChecker")
                .Call("Check", new rk.QuestCondition { CHECK_TYPE = check, CONDITION_TYPE = condition });
            Assert.Equal(told, Told.Lines);
            Assert.Empty(Errors);
        }

        [Theory]
        [InlineData("RAID", "tab MODE_LIST RAID_NORMAL", "screen UI_Raid")]
        [InlineData("STORE", "screen UI_Store")]
        [InlineData("TRADE", "toast locked")]
        [InlineData(null, "toast 갓동이 100마리")]
        public void Goals_lead_to_their_screens(string? action, params string[] told)
        {
            Checker("AchievementChecker").Call("Check", new rk.Achievement { ACTION_TYPE = action, SUB_TITLE = "갓동이 100마리" });
            Assert.Equal(told, Told.Lines);
            Assert.Empty(Errors);
        }
    }
}

namespace Larkfield.Tests.Scripts.Fakes
{
    /// <summary>Replaces game classes that the Lua scripts call, such as `PopupManager`, and records these
    /// calls.</summary>
    public class Told
    {
        internal static readonly List<string> Lines = [];
        internal static string State = "";
        internal static bool Is(string word) => State.Contains(word);

        public static void ToastAlert(string msg, float duration = 2) => Lines.Add("toast " + msg);
        public static void setTabMenu(string group, string tab) => Lines.Add($"tab {group} {tab}");
        public static void OpenScreen(string name) => Lines.Add("screen " + name);
        public static void showPopup(string name, bool isFirst, bool duplication) => Lines.Add("popup " + name);
        public static bool isPopupOn() => false;
    }

    /// <summary>Stands in for the component that scripts know as `This`, and records their calls.</summary>
    public class Slot
    {
        public rk.Quest quest_info = new();
        public void ShowDotLayer(bool on) => Told.Lines.Add($"dot {on}");
        public void SetMode(rk.QuestCondition qc) => Told.Lines.Add("mode " + qc.CHECK_TYPE);
        public void LoadScene(string sceneName) => Told.OpenScreen(sceneName);
        public void chaseQuestTarget() => Told.Lines.Add("hunt");
        public void directMoveToStage() => Told.Lines.Add("go");
        public void findNpc() => Told.Lines.Add("visit");
    }

    public class Hub
    {
        public static Manager getUserInfoDataManager() => new();
        public static Manager getItemDataManager() => new();
        public static Manager getMatchDataManager() => new();
        public static Manager getPvpDataManager() => new();
        public static Manager getGuildDataManager() => new();
        public static Manager getFriendDataManager() => new();
        public static Manager getTryCountDataManager() => new();
    }

    public class Manager
    {
        public Row getUserInfo() => new() { IS_ACHIEVE_LEVEL_UP = Told.Is("level up") };
        public List<Row> getAvailModes(string filter) => [new(), new() { IS_OPEN = Told.Is(filter), HAVE_TRY_COUNT = true }];
        public Row? getUserArenaRank() => null;
        public Row getUserFieldRank() => new();
        public Row getUserGuildRank() => new() { HAVE_REWARD = Told.Is("guild reward") };
        public Row GetInfo(int idx) => new() { CNT = Told.Is("used") ? 1 : 0 };
        public bool haveNewItemByBigTabType(string bag) => Told.Is("new-" + bag);
        public bool CheckVipReward() => Told.Is("vip");
        public int getOnlineFriendCnt() => 0;
    }

    public class Tables
    {
        public static Table getDisplayConditionProvider() => new();
        public static Table getMarketProvider() => new();
        public static Table getProductProvider() => new();
        public static Table getPvpProvider() => new();
        public static Table getTryCountProvider() => new();
        public static Table getDungeonProvider() => new();
        public static Table getRaidProvider() => new();
    }

    public class Table
    {
        public bool getDisplayConditionResult(string system, int key) => Told.Is(system);
        public Row getInfo(string system, int key) => new() { IS_OPEN = system != "MAIN_TRADE", LOCKED_STRING_DP = "locked" };
        public Row getInfo(int idx) => new() { CNT = 1 };
        public Row getInfoByType(string type) => new() { HAVE_TRY_COUNT = Told.Is(type) };
        public Row? getMarketInfo(string key) => Told.Is(key) ? new() : null;
        public Row getFreeProductByMarketIdx(int idx) => new();
        public Row getStageDungeonInfo(int stage) => new() { TYPE = "NORMAL" };
        public Row getStageRaidInfo(int stage) => new() { TYPE = "HARD" };
    }

    public class Row
    {
        public int CNT, MARKET_IDX, PRODUCT_IDX, TRY_CNT_IDX;
        public bool IS_OPEN, HAVE_TRY_COUNT, HAVE_REWARD, IS_ACHIEVE_LEVEL_UP;
        public string? TYPE, LOCKED_STRING_DP;
    }
}
