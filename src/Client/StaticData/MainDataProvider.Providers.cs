namespace Larkfield;

// The providers of all tables. The getters can be called on any thread, and return null while there is no live
// `instance`.
public partial class MainDataProvider
{
    public BattleProvider? battleProv;
    public HeroProvider? heroProv;
    public QuestConditionProvider? questCondProv;
    public QuestProvider? questProv;
    public AreaProvider? areaProv;
    public RewardProvider? rewardProv;
    public DropRewardProvider? droprewardProv;
    public ItemProvider? itemProv;
    public HeroStatProvider? heroStatProv;
    public GuidProvider? guidProv;
    public SettingProvider? settingProv;
    public NpcProvider? npcProv;
    public NpcConditionProvider? npcConditionProv;
    public ProductProvider? productProv;
    public MarketProvider? marketProv;
    public UserResourceTypeProvider? userResourceTypeProv;
    public RecipeProvider? recipeProv;
    public HeroSkillProvider? heroSkillProv;
    public StageProvider? stageProv;
    public PvpProvider? pvpProv;
    public StatDefProvider? statDefProv;
    public SceneProvider? sceneProv;
    public MonsterProvider? monProv;
    public CommunityProvider? commuProv;
    public StageMonsterProvider? stageMonsterProv;
    public RaidProvider? raidProv;
    public DungeonProvider? dungeonProv;
    public DialogueProvider? dialogueProv;
    public TalentProvider? talentProv;
    public TalentConditionProvider? talentConProv;
    public FormulaDefProvider? formulaDefProv;
    public EmblemProvider? emblemProv;
    public BuildupRateProvider? buildupRateProv;
    public LevelExpProvider? levelExpProv;
    public BuffProvider? buffProv;
    public TryCountProvider? tryCntProv;
    public BuffDescProvider? buffDescProv;
    public ItemSetEffectProvider? itemSetProv;
    public ChallengeProvider? challengeProv;
    public GuildSkillProvider? guildSkillProv;
    public GuildTreeProvider? guildTreeProv;
    public GuildTreeActionProvider? guildTreeActionProv;
    public GuildCastleProvider? guildCastleProv;
    public LoadingTipProvider? loadingTipProv;
    public GachaProvider? gachaprov;
    public RankProvider? rankprov;
    public AchievementProvider? achievementProv;
    public TitleProvider? titleProv;
    public CategoryProvider? cateProv;
    public AwStoneProvider? awstoneProv;
    public LevelStatProvider? levelStatProv;
    public TypeInfoProvider? typeInfoProv;
    public UniqPassiveProvider? upassProv;
    public FieldBossProvider? fieldBossProv;
    public DisplayConditionProvider? displayConditionProv;
    public TimeConditionProvider? timeCondProv;
    public TotalRankProvider? totalRankProv;
    public WeaponEffProvider? weaponEffProv;
    public PvpEquipProvider? pvpEquipProv;
    public ListSourceProvider? listSourceProv;
    public GrowthGuideProvider? growthGuideProv;
    public EmoticonProvider? emoticonProv;
    public GameGuideProvider? gameGuideProv;
    public CollectionProvider? CollectionProv;

    public static HeroProvider? getHeroProvider() => instance.OrNull()?.heroProv;
    public static QuestConditionProvider? getQuestConditionProvider() => instance.OrNull()?.questCondProv;
    public static QuestProvider? getQuestProvider() => instance.OrNull()?.questProv;
    public static AreaProvider? getAreaProvider() => instance.OrNull()?.areaProv;
    public static RewardProvider? getRewardProvider() => instance.OrNull()?.rewardProv;
    public static DropRewardProvider? getDropRewardProvider() => instance.OrNull()?.droprewardProv;
    public static ItemProvider? getItemProvider() => instance.OrNull()?.itemProv;
    public static HeroStatProvider? getHeroStatProvider() => instance.OrNull()?.heroStatProv;
    public static GuidProvider? getGuidProvider() => instance.OrNull()?.guidProv;
    public static SettingProvider? getSettingProvider() => instance.OrNull()?.settingProv;
    public static NpcProvider? getNpcProvider() => instance.OrNull()?.npcProv;
    public static NpcConditionProvider? getNpcConditionProvider() => instance.OrNull()?.npcConditionProv;
    public static ProductProvider? getProductProvider() => instance.OrNull()?.productProv;
    public static MarketProvider? getMarketProvider() => instance.OrNull()?.marketProv;
    public static UserResourceTypeProvider? getUserResourceTypeProvider() => instance.OrNull()?.userResourceTypeProv;
    public static RecipeProvider? getRecipeProvider() => instance.OrNull()?.recipeProv;
    public static HeroSkillProvider? getHeroSkillProvider() => instance.OrNull()?.heroSkillProv;
    public static StageProvider? getStageProvider() => instance.OrNull()?.stageProv;
    public static PvpProvider? getPvpProvider() => instance.OrNull()?.pvpProv;
    public static StatDefProvider? getStatDefProvider() => instance.OrNull()?.statDefProv;
    public static SceneProvider? getSceneProvider() => instance.OrNull()?.sceneProv;
    public static MonsterProvider? getMonsterProvider() => instance.OrNull()?.monProv;
    public static CommunityProvider? getCommunityProvider() => instance.OrNull()?.commuProv;
    public static StageMonsterProvider? getStageMonsterProvider() => instance.OrNull()?.stageMonsterProv;
    public static RaidProvider? getRaidProvider() => instance.OrNull()?.raidProv;
    public static DungeonProvider? getDungeonProvider() => instance.OrNull()?.dungeonProv;
    public static DialogueProvider? getDialogueProvider() => instance.OrNull()?.dialogueProv;
    public static TalentProvider? getTalentProvider() => instance.OrNull()?.talentProv;
    public static TalentConditionProvider? getTalentConditionProvider() => instance.OrNull()?.talentConProv;
    public static FormulaDefProvider? getFormulaDefProvider() => instance.OrNull()?.formulaDefProv;
    public static EmblemProvider? getEmblemProvider() => instance.OrNull()?.emblemProv;
    public static BuildupRateProvider? getBuildupRateProvider() => instance.OrNull()?.buildupRateProv;
    public static LevelExpProvider? getLevelExpProvider() => instance.OrNull()?.levelExpProv;
    public static BuffProvider? getBuffProvider() => instance.OrNull()?.buffProv;
    public static TryCountProvider? getTryCountProvider() => instance.OrNull()?.tryCntProv;
    public static BuffDescProvider? getBuffDescProvider() => instance.OrNull()?.buffDescProv;
    public static ItemSetEffectProvider? getItemSetEffectProvider() => instance.OrNull()?.itemSetProv;
    public static ChallengeProvider? getChallengeProvider() => instance.OrNull()?.challengeProv;
    public static GuildSkillProvider? getGuildSkillProvider() => instance.OrNull()?.guildSkillProv;
    public static GuildTreeProvider? getGuildTreeProvider() => instance.OrNull()?.guildTreeProv;
    public static GuildTreeActionProvider? getGuildTreeActionProvider() => instance.OrNull()?.guildTreeActionProv;
    public static GuildCastleProvider? getGuildCastleProvider() => instance.OrNull()?.guildCastleProv;
    public static LoadingTipProvider? getLoadingTipProvider() => instance.OrNull()?.loadingTipProv;
    public static GachaProvider? getGachaProvider() => instance.OrNull()?.gachaprov;
    public static RankProvider? getRankProvider() => instance.OrNull()?.rankprov;
    public static AchievementProvider? getAchievementProvider() => instance.OrNull()?.achievementProv;
    public static TitleProvider? getTitleProvider() => instance.OrNull()?.titleProv;
    public static CategoryProvider? getCategoryProvider() => instance.OrNull()?.cateProv;
    public static AwStoneProvider? getAwStoneProvider() => instance.OrNull()?.awstoneProv;
    public static LevelStatProvider? getLevelStatProvider() => instance.OrNull()?.levelStatProv;
    public static TypeInfoProvider? getTypeInfoProvider() => instance.OrNull()?.typeInfoProv;
    public static UniqPassiveProvider? getUniqPassiveProvider() => instance.OrNull()?.upassProv;
    public static FieldBossProvider? getFieldBossProvider() => instance.OrNull()?.fieldBossProv;
    public static DisplayConditionProvider? getDisplayConditionProvider() => instance.OrNull()?.displayConditionProv;
    public static TimeConditionProvider? getTimeConditionProvider() => instance.OrNull()?.timeCondProv;
    public static TotalRankProvider? getTotalRankProvider() => instance.OrNull()?.totalRankProv;
    public static WeaponEffProvider? getWeaponEffProvider() => instance.OrNull()?.weaponEffProv;
    public static PvpEquipProvider? getPvpEquipProvider() => instance.OrNull()?.pvpEquipProv;
    public static ListSourceProvider? getListSourceProvider() => instance.OrNull()?.listSourceProv;
    public static GrowthGuideProvider? getGrowthGuideProvider() => instance.OrNull()?.growthGuideProv;
    public static EmoticonProvider? getEmoticonProvider() => instance.OrNull()?.emoticonProv;
    public static GameGuideProvider? getGameGuideProvider() => instance.OrNull()?.gameGuideProv;
    public static CollectionProvider? getCollectionProvider() => instance.OrNull()?.CollectionProv;

    // Creates all providers. `InitSerial` runs in this order.
    List<DataProvider> CreateProviders() =>
    [
        battleProv = setResourceLoading2(new BattleProvider()),
        heroProv = setResourceLoading2(new HeroProvider()),
        questCondProv = setResourceLoading2(new QuestConditionProvider()),
        questProv = setResourceLoading2(new QuestProvider()),
        areaProv = setResourceLoading2(new AreaProvider()),
        rewardProv = setResourceLoading2(new RewardProvider()),
        droprewardProv = setResourceLoading2(new DropRewardProvider()),
        itemProv = setResourceLoading2(new ItemProvider()),
        heroStatProv = setResourceLoading2(new HeroStatProvider()),
        guidProv = setResourceLoading2(new GuidProvider()),
        settingProv = setResourceLoading2(new SettingProvider()),
        npcProv = setResourceLoading2(new NpcProvider()),
        npcConditionProv = setResourceLoading2(new NpcConditionProvider()),
        productProv = setResourceLoading2(new ProductProvider()),
        marketProv = setResourceLoading2(new MarketProvider()),
        userResourceTypeProv = setResourceLoading2(new UserResourceTypeProvider()),
        recipeProv = setResourceLoading2ThreadPriority(new RecipeProvider(), 90),
        heroSkillProv = setResourceLoading2(new HeroSkillProvider()),
        stageProv = setResourceLoading2(new StageProvider()),
        pvpProv = setResourceLoading2(new PvpProvider()),
        statDefProv = setResourceLoading2ThreadPriority(new StatDefProvider(), 20),
        sceneProv = setResourceLoading2(new SceneProvider()),
        monProv = setResourceLoading2(new MonsterProvider()),
        commuProv = setResourceLoading2(new CommunityProvider()),
        stageMonsterProv = setResourceLoading2ThreadPriority(new StageMonsterProvider(), 100),
        raidProv = setResourceLoading2(new RaidProvider()),
        dungeonProv = setResourceLoading2(new DungeonProvider()),
        dialogueProv = setResourceLoading2(new DialogueProvider()),
        talentProv = setResourceLoading2(new TalentProvider()),
        talentConProv = setResourceLoading2(new TalentConditionProvider()),
        formulaDefProv = setResourceLoading2(new FormulaDefProvider()),
        emblemProv = setResourceLoading2(new EmblemProvider()),
        buildupRateProv = setResourceLoading2(new BuildupRateProvider()),
        levelExpProv = setResourceLoading2(new LevelExpProvider()),
        buffProv = setResourceLoading2(new BuffProvider()),
        tryCntProv = setResourceLoading2(new TryCountProvider()),
        buffDescProv = setResourceLoading2(new BuffDescProvider()),
        itemSetProv = setResourceLoading2(new ItemSetEffectProvider()),
        challengeProv = setResourceLoading2(new ChallengeProvider()),
        guildSkillProv = setResourceLoading2(new GuildSkillProvider()),
        guildTreeProv = setResourceLoading2(new GuildTreeProvider()),
        guildTreeActionProv = setResourceLoading2(new GuildTreeActionProvider()),
        guildCastleProv = setResourceLoading2(new GuildCastleProvider()),
        loadingTipProv = setResourceLoading2(new LoadingTipProvider()),
        gachaprov = setResourceLoading2(new GachaProvider()),
        rankprov = setResourceLoading2(new RankProvider()),
        achievementProv = setResourceLoading2(new AchievementProvider()),
        titleProv = setResourceLoading2(new TitleProvider()),
        cateProv = setResourceLoading2(new CategoryProvider()),
        awstoneProv = setResourceLoading2(new AwStoneProvider()),
        levelStatProv = setResourceLoading2(new LevelStatProvider()),
        typeInfoProv = setResourceLoading2(new TypeInfoProvider()),
        upassProv = setResourceLoading2(new UniqPassiveProvider()),
        fieldBossProv = setResourceLoading2ThreadPriority(new FieldBossProvider(), 20),
        displayConditionProv = setResourceLoading2(new DisplayConditionProvider()),
        timeCondProv = setResourceLoading2(new TimeConditionProvider()),
        totalRankProv = setResourceLoading2(new TotalRankProvider()),
        weaponEffProv = setResourceLoading2(new WeaponEffProvider()),
        pvpEquipProv = setResourceLoading2(new PvpEquipProvider()),
        listSourceProv = setResourceLoading2(new ListSourceProvider()),
        growthGuideProv = setResourceLoading2(new GrowthGuideProvider()),
        emoticonProv = setResourceLoading2(new EmoticonProvider()),
        gameGuideProv = setResourceLoading2(new GameGuideProvider()),
        CollectionProv = setResourceLoading2(new CollectionProvider()),
    ];
}
