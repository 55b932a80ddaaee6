using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.Heroes;

/// <summary>Tests the revival options in each kind of stage, and what happens if the player can't afford
/// them.</summary>
public sealed class RevivalOfferTests : GameTest
{
    static UnitDataManager Heroes => MainDataManager.unitMgr!;

    public RevivalOfferTests()
    {
        TestTables.UseContent();
        VLAssetBundleManager.LoadScene("UI_Default_Town", LoadSceneMode.Additive);
        Step(3);
        MainDataManager.userInfoMgr!.loadUserResource(null, false, false);
        Server.Answer(Server.Open[^1],
            """ "_0":[{"RESOURCE_TYPE":"GEM","ALL_AMT":100},{"RESOURCE_TYPE":"GLD","ALL_AMT":5000000000}]""");
    }

    static void DieIn(string onDead, string? option = null, string type = "NORMAL")
    {
        MainDataManager.areaNpcMgr!.CURRENT_STAGE
            = new() { STAGE_IDX = 7, STAGE_TYPE = type, ON_DEAD = onDead, ON_DEAD_OPT = option };
        Heroes.ShowRebirth("갓동이", 0);
        Step(30);
    }

    [Theory]
    [InlineData("REBIRTH_FREE", "REBIRTH_PAID", "REBIRTH_PAID REBIRTH_FREE")]
    [InlineData("EXIT", "RETRY_ONLY", "RETRY EXIT")]
    [InlineData("EXIT", "EXIT", "EXIT")]
    [InlineData("", null, "CLOSE")]
    public void The_confirm_shows_the_stages_actions(string onDead, string? option, string shown)
    {
        DieIn(onDead, option);
        Assert.Equal(shown, string.Join(' ', World.FindComponents<RebirthChoice>()
            .Select(choice => choice.Object.Children.Single(face => face.ActiveSelf).Name)));
    }

    [Theory]
    [InlineData("PVP2", "부활까지 4초")]
    [InlineData("RVR", "부활까지 9초")]
    public void Where_the_server_revives_only_the_time_is_told(string type, string time)
    {
        DieIn("REBIRTH_AUTO", type: type);
        Assert.Equal(("갓동이에게 죽음", time),
            (Read("RebirthDelayPopup/Band/Middle/Title"), Read("RebirthDelayPopup/Band/Middle/Text")));
        Assert.False(PopupManager.isPopupOn());
    }

    [Theory]
    [InlineData("PVP2", "REBIRTH_AUTO")]
    [InlineData("GUILD_WAR", "REBIRTH_AUTO")]
    [InlineData("GUILD_WAR", "REBIRTH_FREE")]
    public void In_matches_the_herald_tells_of_the_player_s_own_death(string type, string onDead)
    {
        var asked = new List<string>();
        SoundGroups.Asked = asked.Add;
        DieIn(onDead, type: type);
        SoundGroups.Asked = null;
        var cue = Assert.Single(asked, name => name.Contains("_Death"));
        Assert.Contains(VLAssetManager.Load<SceneObject>(VLAssetManager.PREFAB, "Herald")!.Children, group => group.Name == cue);
    }

    [Fact]
    public void A_refused_revival_leaves_the_confirm_open_and_a_granted_one_closes_only_it()
    {
        DieIn("REBIRTH_FREE", "REBIRTH_PAID");
        Click("RebirthPopup/Window/Choices/Cancel");
        Assert.Equal("unit.rebirth True", Server.Calls[^1]);
        Server.Answer("unit.rebirth", """ "_0":false""");
        Step(30);
        Assert.Equal("처리 중 오류가 발생했습니다.", Read("ToastAlertPopup/Body/Text"));
        PopupManager.CloseToast();
        Step(30);

        Click("RebirthPopup/Window/Choices/Ok");
        PopupManager.showAlertPopup2("알림", "그 사이에 온 소식입니다.");
        Server.Answer("unit.rebirth", """ "_0":true""");
        Assert.Equal(["NormalAlertPopup"], PopupManager.list.Select(popup => popup.Name));
    }

    [Fact]
    public void A_click_that_was_meant_for_an_enemy_pays_for_no_revival()
    {
        Pointers.GuardsDoubleClicks = true;
        MainDataManager.areaNpcMgr!.CURRENT_STAGE = new() { STAGE_IDX = 7, ON_DEAD = "REBIRTH_FREE", ON_DEAD_OPT = "REBIRTH_PAID" };
        Heroes.ShowRebirth("갓동이", 0);
        Step(5);
        Click("RebirthPopup/Window/Choices/Ok");
        Assert.DoesNotContain(Server.Calls, call => call.StartsWith("unit.rebirth"));
        Step(60);
        Click("RebirthPopup/Window/Choices/Ok");
        Assert.Equal("unit.rebirth False", Server.Calls[^1]);
    }

    [Fact]
    public void Who_can_t_pay_before_the_store_opens_reads_so_above_the_revival()
    {
        MainDataManager.userInfoMgr!.loadUserResource(null, false, false);
        Server.Answer(Server.Open[^1], """ "_0":[{"RESOURCE_TYPE":"GEM","ALL_AMT":0}]""");
        DieIn("REBIRTH_FREE", "REBIRTH_PAID");
        Click("RebirthPopup/Window/Choices/Ok");
        Step(30);
        Assert.EndsWith("열립니다.", Read("NormalAlertPopup/Body/Message"));
        Click("NormalAlertPopup/Body/Window/Ok");
        Step(60);
        Assert.Equal(["RebirthPopup"], PopupManager.list.Select(popup => popup.Name));
    }

    [Fact]
    public void A_shortage_offers_the_store_only_for_what_it_sells()
    {
        MainDataManager.questMgr!.Take(new()
        {
            _0 = [new() { QUEST_IDX = 1004, QUEST_ORDER = 3, QUEST_STATUS = "REWARD_DONE" }],   // opens the store
        }, isFirst: false);
        var heard = new List<string>();
        bool Check(string currency, long cost)
            => CostUtil.checkCostAndGo(currency, cost, false, false, () => heard.Add("on"), () => heard.Add("no"));
        Assert.True(Check("GEM", 100) && Check("GLD", 5_000_000_000));
        Assert.False(Check("GLD", 5_000_000_001));
        Step(30);
        Assert.Equal("골드가 부족합니다.\n골드를 구매하시겠습니까?", Get<Label>("CostConfirmGoShopPopup/Body/Message").text);
        Click("CostConfirmGoShopPopup/Body/Window/Cancel");

        Assert.False(Check("Nothing", 1));
        Assert.Equal(["no", "on"], heard);
        Assert.Equal("NormalAlertPopup", PopupManager.LastPopup()!.Name);
    }
}
