namespace Larkfield;

// The data managers. Each holds one part of the player's state. They are created together and used everywhere.
public partial class MainDataManager
{
    public static readonly Dictionary<string, DataManager> DataManagers = [];
    static readonly List<DataManager> mgrList = [];

    internal static LobbyDataManager? lobbyMgr;
    internal static UserInfoDataManager? userInfoMgr;
    internal static UnitDataManager? unitMgr;
    internal static ItemDataManager? itemMgr;
    internal static QuestDataManager? questMgr;
    internal static AreaNpcDataManager? areaNpcMgr;
    internal static ProviderDataManager? providerMgr;
    internal static PvpDataManager? pvpMgr;
    internal static FriendDataManager? frdMgr;
    internal static TalkDataManager? talkMgr;
    internal static PartyDataManager? partyMgr;
    internal static ChatDataManager? chatMgr;
    internal static RaidDataManager? raidMgr;
    internal static MatchDataManager? matchMgr;
    internal static GuildDataManager? guildMgr;
    internal static DungeonDataManager? dungeonMgr;
    internal static TryCountDataManager? tryCntMgr;
    internal static CashProductDataManager? cashProductMgr;
    internal static VoiceTalkDataManager? voiceTalkMgr;
    internal static RankingDataManager? rankTalkMgr;
    internal static CollectionDataManager? collectMgr;

    public static LobbyDataManager? getLobbyDataManager() => lobbyMgr;
    public static UserInfoDataManager? getUserInfoDataManager() => userInfoMgr;
    public static UnitDataManager? getUnitDataManager() => unitMgr;
    public static ItemDataManager? getItemDataManager() => itemMgr;
    public static QuestDataManager? getQuestDataManager() => questMgr;
    public static AreaNpcDataManager? getAreaNpcDataManager() => areaNpcMgr;
    public static ProviderDataManager? getProviderDataManager() => providerMgr;
    public static PvpDataManager? getPvpDataManager() => pvpMgr;
    public static FriendDataManager? getFriendDataManager() => frdMgr;
    public static TalkDataManager? getTalkDataManager() => talkMgr;
    public static PartyDataManager? getPartyDataManager() => partyMgr;
    public static ChatDataManager? getChatDataManager() => chatMgr;
    public static RaidDataManager? getRaidDataManager() => raidMgr;
    public static MatchDataManager? getMatchDataManager() => matchMgr;
    public static GuildDataManager? getGuildDataManager() => guildMgr;
    public static DungeonDataManager? getDungeonDataManager() => dungeonMgr;
    public static TryCountDataManager? getTryCountDataManager() => tryCntMgr;
    public static CashProductDataManager? getCashProductDataManager() => cashProductMgr;
    public static VoiceTalkDataManager? getVoiceTalkDataManager() => voiceTalkMgr;
    public static RankingDataManager? getRankingDataManager() => rankTalkMgr;
    public static CollectionDataManager? getCollectionDataManager() => collectMgr;

    /// <summary>Finds a manager by its class name. Layouts and scripts use these names.</summary>
    public static DataManager? getDataManager(string type) => DataManagers.GetValueOrDefault(type);

    /// <summary>All managers, in the order in which they load.</summary>
    public static List<DataManager> getDataManagerList() => mgrList;

    int initDoneCnt, initUserDoneCnt;
    Action? DataManagerInitDoneAction, DataManagerInitUserDoneAction;

    void init()
    {
        Log.Info("Init MainDataManager");
        initDoneCnt = initUserDoneCnt = 0;
        mgrList.Clear();
        mgrList.AddRange(
        [
            lobbyMgr = new(),
            userInfoMgr = new(),
            unitMgr = new(),
            itemMgr = new(),
            questMgr = new(),
            areaNpcMgr = new(),
            providerMgr = new(),
            pvpMgr = new(),
            frdMgr = new(),
            talkMgr = new(),
            partyMgr = new(),
            chatMgr = new(),
            raidMgr = new(),
            matchMgr = new(),
            guildMgr = new(),
            dungeonMgr = new(),
            tryCntMgr = new(),
            cashProductMgr = new(),
            voiceTalkMgr = new(),
            rankTalkMgr = new(),
            collectMgr = new(),
        ]);
        DataManagers.Clear();
        mgrList.ForEach(AddDataManager);
        PreloadLevelUpPopup();
    }

    static void AddDataManager(DataManager d) => DataManagers[d.GetType().Name] = d;

    /// <summary>Loads the level-up popup in advance. It usually opens during fights, where loading would cause a
    /// stutter.</summary>
    public void PreloadLevelUpPopup() => VLAssetManager.PreInstantiate<SceneObject>(VLAssetManager.POPUP, "LevelUpPopup", true);

    static void ForgetManagers()
    {
        DataManagers.Clear();
        (lobbyMgr, userInfoMgr, unitMgr, itemMgr, questMgr, areaNpcMgr, providerMgr) = (null, null, null, null, null, null, null);
        (pvpMgr, frdMgr, talkMgr, partyMgr, chatMgr, raidMgr, matchMgr) = (null, null, null, null, null, null, null);
        (guildMgr, dungeonMgr, tryCntMgr, cashProductMgr, voiceTalkMgr, rankTalkMgr, collectMgr) =
            (null, null, null, null, null, null, null);
    }

    // --- Loading the managers

    /// <summary>Initialises all managers after the static data has been loaded. `act` runs on the main thread when all
    /// are done.</summary>
    public void load(Action act)
    {
        DataManagerInitDoneAction = act;
        // `load` runs again when the player retries a refused login.
        initDoneCnt = 0;
        RunManagers(manager => manager.Init());
    }

    /// <summary>Lets all managers load the player's data after the login. `act` runs on the main thread when the last
    /// reply has arrived.</summary>
    public void loadUser(Action act)
    {
        DataManagerInitUserDoneAction = act;
        isLoadingUser = true;
        RunManagers(manager => manager.InitUser());
    }

    void RunManagers(Action<DataManager> load) => NetCommon.StartThread("Managers", () =>
    {
        foreach (var manager in mgrList.ToArray())
        {
            if (!this.Alive() || !ReferenceEquals(instance, this))
                return;   // the player has left the game while it was loading
            if (!Guard.Run(() => load(manager)))
                // Without this manager's data, the game can't be played, so return to the title.
                AddMainAction(EndFailedLoad);
        }
    });

    public void DataManagerInitDone()
    {
        if (Interlocked.Increment(ref initDoneCnt) == mgrList.Count && DataManagerInitDoneAction is { } done)
            AddMainAction(done);
    }

    public void DataManagerInitUserDone()
    {
        if (Interlocked.Increment(ref initUserDoneCnt) == mgrList.Count)
            AddMainAction(() =>
            {
                isLoadingUser = false;
                DataManagerInitUserDoneAction?.Invoke();
            });
    }
}
