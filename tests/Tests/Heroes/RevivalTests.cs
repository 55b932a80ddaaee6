using System.Numerics;
using Larkfield.LocalWorld;
using Larkfield.Tests.Hud;
using RC;

namespace Larkfield.Tests.Heroes;

/// <summary>Tests death and revival against the local server.</summary>
public sealed class RevivalTests : HudPlayTest
{
    const string Popup = "RebirthPopup", Paid = Popup + "/Window/Choices/Ok", Free = Popup + "/Window/Choices/Cancel",
        Debuff = Root + "BattleMode/TopLeft/Rebirth/Line", Advice = "LevelUpGuideAlertPopup";

    Vector3 start, grave;

    long Balance(string currency) => Server.Store.Use(tx => tx.GetPlayer(UserSeq).Balance(currency));

    void EnterWith(long gems)
    {
        Enter("meadow");
        Server.Store.Use(tx =>
        {
            var player = tx.GetPlayer(UserSeq);
            player.Pay("GEM", player.Balance("GEM"));
            player.Grant(new("GEM", gems), new("TEST"));
        });
        start = ServerHero.Position;
        Hold(Key.W, 1.5);
    }

    void Die()
    {
        grave = ServerHero.Position;
        ServerHero.Lose(ServerHero.Hp, Nearest(Capling));
        PlayUntil(() => Shown(Popup) != null, "offer");
    }

    void UntilRisen()
    {
        PlayUntil(() => ServerHero.IsAlive && !Hero.isDead && Shown(Popup) == null, "revival");
        Play(0.5);
    }

    [Fact]
    public void The_paid_revival_takes_gems_once_and_leaves_the_hero_where_he_fell()
    {
        EnterWith(gems: 25);
        Die();
        Play(1);
        Picture("hud-dead");
        Click(Paid);
        UntilRisen();
        Assert.True(Vector3.Distance(grave, Hero.displayPosition) < 0.5f);
        Assert.Equal((15, 15), (Balance("GEM"), MainDataManager.userInfoMgr!.getUserResource("GEM").ALL_AMT));
        Assert.Equal((null, $"{ServerHero.HpMax} / {ServerHero.HpMax}"), (Shown(Debuff), Read(Status + "Life/Text")));

        Assert.False(Server.Call<unit.rebirth_res>(UserSeq, false).ret);
        Assert.Equal(15, Balance("GEM"));
    }

    [Fact]
    public void The_offer_comes_back_when_news_by_force_has_closed_it()
    {
        const string News = "NormalAlertPopup";
        EnterWith(gems: 25);
        Die();
        PopupManager.showAlertPopup("길드 추방", "길드로부터 추방당하였습니다.", isForce: true);
        Play(5);
        Assert.True(Shown(News) != null && Shown(Popup) == null);
        Click(News + "/Body/Window/Ok");
        PlayUntil(() => Shown(Popup) != null, "second offer", 10);
        Play(0.5);
        Click(Paid);
        UntilRisen();
        Play(5);
        Assert.Null(Shown(Popup));
    }

    // The hero is already dead when the player asks to change heroes, so the server must refuse.
    [Fact]
    public void Nobody_takes_the_place_of_a_dead_hero()
    {
        EnterWith(gems: 25);
        var heroes = MainDataManager.unitMgr!;
        var (fallen, other) = (heroes.getMainUnit().HERO_IDX, heroes.getInfoByHero(102)!);
        Die();
        heroes.setLeaderUnit(other, false, true);
        PlayUntil(() => !MainDataManager.IsLoading(), "answer");
        Assert.Equal((fallen, false), (heroes.getMainUnit().HERO_IDX, ServerHero.IsAlive));
        Play(0.5);
        Picture("hud-dead-change");
        Click(Paid);
        UntilRisen();
    }

    [Fact]
    public void An_ember_is_shown_as_the_price_and_taken_in_place_of_gems()
    {
        const int Ember = 10012;
        const string Price = Paid + "/REBIRTH_PAID/Cost";
        EnterWith(gems: 25);
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Grant(Goods.Item(Ember), new("TEST")));
        PlayUntil(() => MainDataManager.itemMgr!.GetRebirthCost().IS_ITEM, "ember");
        Die();
        Play(1);
        Picture("hud-dead-ember");
        Assert.Equal("1", Shown(Price + "/Amount")!.GetComponent<Label>()!.text);
        Assert.Equal("Torch", Shown(Price + "/Icon")!.GetComponent<Sprite>()!.spriteName);
        Click(Paid);
        UntilRisen();
        Assert.Equal((25, false), (Balance("GEM"), MainDataManager.itemMgr!.GetRebirthCost().IS_ITEM));
    }

    [Fact]
    public void The_free_revival_leads_to_the_start_and_leaves_a_debuff_that_gold_removes()
    {
        EnterWith(gems: 25);
        Die();
        Click(Free);
        UntilRisen();
        Assert.True(Vector3.Distance(start, Hero.displayPosition) < 3 && Vector3.Distance(grave, Hero.displayPosition) > 3);
        Assert.Equal(25, Balance("GEM"));
        Assert.Matches(@"^2:5\d$", Read(Debuff + "/Time"));
        Assert.NotNull(Shown(Status + "Buffs/DebuffIcon"));
        Click(Advice + "/Window/Ways/Bag");
        PlayUntil(() => MainSceneItem.peek_scene() == "UI_Hero_Equip" && Shown("UI_Hero_Equip") != null, "bag");
        Play(0.5);
        Assert.Null(Shown(Advice));
        Play(10);
        PressBack();
        Play(0.5);
        Assert.Matches(@"^2:4\d$", Read(Debuff + "/Time"));
        var talk = PopupManager.showQuestScene("Talk_OkiGreets", true)!;
        Play(1);
        talk.Destroy();
        Play(1);
        Assert.InRange(Shown(Status + "Buffs/DebuffIcon/Time")!.GetComponent<ProgressBar>()!.value, 0.85f, 0.95f);

        var gold = Balance("GLD");
        MainDataManager.unitMgr!.ShowRebirthDebuffPopup();
        Play(0.5);
        Assert.Equal("600", Read("RebirthDebuffPopup/Body/Window/Cost"));
        Picture("hud-debuff");
        Click("RebirthDebuffPopup/Body/Window/Ok");
        PlayUntil(() => Shown(Debuff) == null && Shown("RebirthDebuffPopup") == null, "removal");
        Assert.Equal(gold - 600, Balance("GLD"));
        Assert.False(Server.Call<unit.delete_rebirth_debuff_res>(UserSeq).ret);
    }

    [Fact]
    public void A_free_revival_logs_no_error_and_gives_advice_until_the_box_is_ticked()
    {
        EnterWith(gems: 0);
        var errors = Errors.Count();
        foreach (var ticks in (int[])[2, 1])
        {
            Die();
            Click(Free);
            UntilRisen();
            for (var i = 0; i < ticks; i++)
                Click(Advice + "/Window/Never");
            Picture("hud-advice");
            Click(Advice + "/Window/Ok");
            PlayUntil(() => !ServerHero.IsSafe, "end of the hero's protection");
        }
        Die();
        Click(Free);
        UntilRisen();

        Assert.Null(Shown(Advice));
        Assert.Empty(Errors.Skip(errors));
    }

    [Fact]
    public void Who_cant_pay_is_offered_the_store_and_asked_again_afterwards()
    {
        EnterWith(gems: 9);
        Die();
        Assert.Throws<CallError>(() => Server.Call<unit.rebirth_res>(UserSeq, false));
        Click(Paid);
        Play(0.5);
        Picture("hud-short");
        Click("CostConfirmGoShopPopup/Body/Window/Ok");
        PlayUntil(() => Shown("UI_Store") != null, "store");
        Play(0.5);
        Assert.Null(Shown(Popup));
        PressBack();
        PlayUntil(() => Shown(Popup) != null, "second offer");
        Assert.Equal((false, 9), (ServerHero.IsAlive, Balance("GEM")));
    }

    [Theory]
    [InlineData("OFF", 25, 25)]
    [InlineData("ON", 25, 15)]
    [InlineData("ON", 9, 9)]
    public void The_timer_revives_as_the_options_say(string instantly, long gems, long left)
    {
        EnterWith(gems);
        KeyValueStore.Set(GameOptionController.REBIRTH_AUTO, "ON");
        KeyValueStore.Set(GameOptionController.REBIRTH_INSTANT, instantly);
        Die();
        Play(4);
        Picture("hud-dead-timer");
        UntilRisen();
        Assert.Equal((left, left == gems), (Balance("GEM"), MainDataManager.unitMgr!.IS_REBIRTH_DEBUFF));
    }
}
