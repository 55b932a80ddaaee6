namespace Larkfield;

// The managers of the player's state: one for each theme, made together, and asked for from everywhere.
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

    /// <summary>Finds a manager by its class name, which layouts and scripts use.</summary>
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

    /// <summary>Loads the popup for a new level ahead: it opens during fights, where loading it would cost a
    /// frame.</summary>
    public void PreloadLevelUpPopup() => VLAssetManager.PreInstantiate<SceneObject>(VLAssetManager.POPUP, "LevelUpPopup", true);

    static void ForgetManagers()
    {
        DataManagers.Clear();
        (lobbyMgr, userInfoMgr, unitMgr, itemMgr, questMgr, areaNpcMgr, providerMgr) = (null, null, null, null, null, null, null);
        (pvpMgr, frdMgr, talkMgr, partyMgr, chatMgr, raidMgr, matchMgr) = (null, null, null, null, null, null, null);
        (guildMgr, dungeonMgr, tryCntMgr, cashProductMgr, voiceTalkMgr, rankTalkMgr, collectMgr) =
            (null, null, null, null, null, null, null);
    }

    // --- Their loads

    /// <summary>Lets the managers start up, once the static data is there. `act` runs on the main thread when all have
    /// reported.</summary>
    public void load(Action act)
    {
        DataManagerInitDoneAction = act;
        initDoneCnt = 0;   // a login that was refused is tried again with the same hub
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
                return;   // the player has left meanwhile
            if (!Guard.Run(() => load(manager)))
                AddMainAction(EndFailedLoad);   // it will never report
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
