using Larkfield.Tests.State;

namespace Larkfield.Tests.StaticData;

/// <summary>Tests the display texts of prices, rewards and levels, which depend on tables and on the player's
/// state.</summary>
public sealed class SharedRecordTests : StaticDataTest
{
    readonly UserInfoDataManager account = new();
    readonly ItemDataManager bag = new();

    public SharedRecordTests()
    {
        (MainDataManager.userInfoMgr, MainDataManager.itemMgr) = (account, bag);
        Load("""
            ITEM: ITEM_IDX,ITEM_NAME,ITEM_TYPE,ITEM_SPRITE,ITEM_GRADE,DESCRIPTION
            5,꿀차,POTION,Honey,COMMON,따뜻하다
            6,저녁놀 옷,SKIN_BODY,Robe,RARE,곱다
            7,불씨 룬,RUNE_ATTACK,Rune,RARE,
            """,
            "USER_RESOURCE_TYPE: RESOURCE_TYPE,RESOURCE_NAME,SPRITE_NAME,DESC; GLD,골드,Coins,금화; EXP,경험,Star,자란다",
            "TYPE_INFO: TYPE,NAME,SPRITE_NAME; HERO_EXP,영웅 경험|자란다,Star; ACP,업적 포인트,Laurel; TITLE,이름 앞에 붙는다,Crown",
            "NPC: NPC_IDX,NPC_NAME,PORTRAIT_NAME; 3,옥이,Oki",
            "QUEST: QUEST_IDX,QUEST_ORDER,LOC_TARGET_IDX; 10,1,20; 10,2,21",
            "STAGE: STAGE_IDX,STAGE_TYPE; 20,GOLDDUNGEON; 21,NORMAL",
            "LEVEL_ST: LV_TYPE,LV_KEY,LEVEL,STAT_IDX,VALUE; VIP,V_GOLDDUNGEON_REWARD_UP,2,0,15; ACHIEVEMENT,,1,4,30",
            "STAT_DEF: STAT_IDX,DP_NAME; 4,방어력");
    }

    public override void Dispose()
    {
        (MainDataManager.userInfoMgr, MainDataManager.itemMgr) = (null, null);
        TestPlayer.SignIn(null);
        base.Dispose();
    }

    // Expected values: name, icon, text as a mail attachment, kind, sort order in achievement lists, and description.
    [Theory]
    [InlineData("ITEM", 5, "꿀차|Honey|꿀차 x1,234|아이템|106|따뜻하다")]
    [InlineData("ITEM", 6, "저녁놀 옷|Robe|저녁놀 옷 x1,234|아이템|103|곱다")]
    [InlineData("ITEM", 7, "불씨 룬|Rune|불씨 룬 x1,234|아이템|108|")]
    [InlineData("ITEM", 99, "ITEM|||재화|100|ITEM")]
    [InlineData("GLD", 5000, "골드|Coins|5,000 골드|재화|102|금화")]
    [InlineData("HERO_EXP", 5, "영웅 경험|Star|HERO_EXP|경험치|102|자란다")]
    [InlineData("ACP", 5, "업적 포인트|Laurel|ACP|경험치|110|업적 포인트")]
    [InlineData("TITLE", 1, "새벽지기|Crown|TITLE|칭호|101|이름 앞에 붙는다")]
    [InlineData("NPC_EXP", 3, "NPC_EXP|Oki|NPC_EXP|재화|102|NPC_EXP")]
    public void Rewards(string type, int value, string shown)
    {
        var reward = new rk.Reward { REWARD_TYPE = type, REWARD_VALUE = value, REWARD_CNT = 1234, SUB_SYSTEM_TYPE = "새벽지기" };
        Assert.Equal(shown,
            string.Join('|', reward.DP_NAME, reward.DP_SPRITE_NAME, reward.ATTACH_TITLE, reward.ACHIEVE_REWARD_TYPE_DP,
            reward.ACHIEVE_REWARD_SORT_IDX, reward.ACHIEVE_REWARD_DESC_DP));
    }

    [Fact]
    public void Reward_counts_and_materials()
    {
        bag.Own(new() { ITEM_SEQ = 1, ITEM_IDX = 5, ITEM_CNT = 10, INVEN_TYPE = "INV_0" },
            new() { ITEM_SEQ = 2, ITEM_IDX = 5, ITEM_CNT = 7, INVEN_TYPE = "INV_102" });
        var reward = new rk.Reward { REWARD_TYPE = "ITEM", REWARD_VALUE = 5, REWARD_CNT = 1 };
        Assert.Equal(("", "1", "10 / 1", true),
            (reward.REWARD_CNT_DP, reward.EVENT_VALUE_DP, reward.MATERIAL_CNT_DP, reward.IS_MAKABLE));
        reward.REWARD_CNT = 1234;
        Assert.Equal(("x 1,234", "꿀차 1234개", false), (reward.REWARD_CNT_DP, reward.RETRIEVE_REWARD_DP, reward.IS_MAKABLE));
        Assert.Equal("옥이 친밀도", new rk.Reward { REWARD_TYPE = "NPC_EXP", REWARD_VALUE = 3 }.NPC_REWARD_TITLE);
        Assert.Equal("", new rk.Reward { REWARD_TYPE = "ITEM", REWARD_VALUE = 99 }.RETRIEVE_REWARD_DP);
        Assert.Contains("No Item Error", Errors);
    }

    // The changed gear arrives before the changed rune in it. Its score must still include the rune's new score.
    [Fact]
    public void Gear_counts_the_new_score_of_what_it_holds()
    {
        bag.Own(Owned(1, 6, 100), Owned(2, 7, 10));
        bag.MergeOptions([new() { OPT_SEQ = 1, ITEM_SEQ = 1, OPT_ITEM_SEQ = 2 }], null);
        Assert.Equal(110, bag.GetEquipScore(1, 0));
        bag.MergeItems([Owned(1, 6, 200), Owned(2, 7, 30)]);
        Assert.Equal(230, bag.GetEquipScore(1, 0));

        static rk.UserItem Owned(long seq, int itemIdx, int score) => new()
        {
            ITEM_SEQ = seq, ITEM_IDX = itemIdx, ITEM_CNT = 1, ITEM_EQUIP_SCORE = score, INVEN_TYPE = "INV_101"
        };
    }

    // The VIP bonus applies only to quest rewards in the gold and experience dungeons, and only if a formula determines
    // their amount.
    [Theory]
    [InlineData("QUEST", 1, "1000", 1000, 1150)]
    [InlineData("QUEST", 2, "1000", 1000, 1000)]
    [InlineData("QUEST", 1, null, 1000, 1000)]
    [InlineData("RANK", 1, "1000", 1000, 1000)]
    [InlineData("QUEST", 1, "200000000", 200_000_000, 230_000_000)]   // The intermediate result exceeds 32 bits.
    public void Vip_bonus(string system, int order, string? formula, int value, int result)
    {
        TestPlayer.SignIn(new() { VIP_LV = 2 });
        var reward = new rk.Reward
        {
            SYSTEM_TYPE = system, SUB_SYSTEM_TYPE = "10", SYSTEM_KEY = order, REWARD_TYPE = "GLD", REWARD_VALUE = value,
            REWARD_CALC = formula
        };
        Assert.Equal(result, reward.CALC_REWARD_VALUE);
    }

    // The bonus for a winning streak must not grow when the points are read again, as in a redraw.
    [Fact]
    public void A_battle_counts_once_for_the_streak()
    {
        var record = TestPlayer.Fought(new() { ACC_WIN = 1 });
        Load("SETTING: SETTING_KEY,SETTING_VALUE\nARENA_POINT,REWARD+ARENA_ACC_WIN_PT\nARENA_ACC_WIN_PT,\"0,3,5\"");
        var reward = new rk.Reward { REWARD_TYPE = "ARENA_POINT", REWARD_VALUE = 10, SYSTEM_KEY = 1 };
        Assert.Equal((13, 13, 2), (reward.CALC_REWARD_VALUE, reward.CALC_REWARD_VALUE, record.ACC_WIN));
        MainDataManager.pvpMgr = null;
    }

    [Theory]
    [InlineData(999_999_999, "999,999,999")]
    [InlineData(16_777_217, "16,777,217")]
    [InlineData(1_000_000_000, "1,000,000k")]
    [InlineData(1_234_567_890_123, "1,234,567,890k")]
    public void Held_amounts_are_exact(long amount, string shown)
    {
        account.Hold("GLD", amount);
        Assert.Equal(shown, new rk.CostTypeValue { COST_TYPE = "GLD" }.STOCK_VALUE);
    }

    [Fact]
    public void Prices_and_levels()
    {
        var cost = new rk.CostTypeValue { COST_TYPE = "ITEM", REF_ID = 5 };
        Assert.Equal(("Honey", "꿀차를 사용하시겠습니까?"), (cost.COST_SPRITE, cost.DP_MSG));
        cost.REF_ID = 6;
        Assert.Equal("Robe", cost.COST_SPRITE);
        cost.REF_ID = 0;
        Assert.Equal((false, "", "0"), (cost.IS_ITEM, cost.COST_SPRITE, cost.STOCK_VALUE));
        Assert.Equal("골드를 사용하시겠습니까?", new rk.CostTypeValue { COST_TYPE = "GLD" }.DP_MSG);

        TestPlayer.SignIn(new() { ACHIEVE_LV = 1 });
        var level = new rk.LevelExp { LVEXP_KEY = "ACHIEVEMENT", COST_TYPE = "GLD" };
        Assert.Equal(("업적 1단계", true, "Coins"), (level.ACHIEVE_LEVEL_DP, level.EQUAL_CURRENT_ACHIEVE_LEVEL, level.COST_SPRITE));
        Assert.Equal("방어력 +30", Assert.Single(level.ACHIEVE_STAT_LIST!).ACHV_STAT_DP);
        Assert.Equal("", new rk.LevelExp { LVEXP_KEY = "VIP" }.ACHIEVE_LEVEL_DP);
        Assert.Equal("15% 더", new rk.LevelSt { DESCRIPTION = "{0}% 더", VALUE = 15 }.VIP_INFO_DESCRIPTION);
    }
}
