using System.Numerics;
using System.Text.Json;
using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;
using RC;

namespace Larkfield.Tests.Dungeons;

/// <summary>Tests the field boss and the dice rolls with a second player, whose client is only a socket
/// connection.</summary>
public sealed class FieldBossPlayTests() : PlayTest(draws: true)
{
    const int Meadow = 1002, Knothorn = 2002, Earrings = 13501;
    const byte Line = 20;
    const string Slot = "NewQuestManager/05_02_FIELD_BOSS/Slot", Ranking = "FieldBossStatisticsPopup/Window/";

    readonly FieldTime time = new();
    BareClient? guest;
    long friend;

    protected override WorldOptions Change(WorldOptions options) => options with { Time = time };
    protected override void OnWorldStep() => time.Advance();

    public override void Dispose()
    {
        guest?.Dispose();
        base.Dispose();
    }

    // Signs in a second player, who enters the boss's field in the same channel.
    HeroUnit BringFriend()
    {
        friend = StartingStates.Make(Server, "meadow:102:20", "friend", "달래");
        guest = new BareClient(Server).Open().SignIn(friend, "friend");
        Assert.Equal(0, guest.Try("user.enter_field", $"[{Meadow},0]"));
        var field = Server.Store.Use(tx => Larkfield.LocalWorld.Places.BattleServer(Meadow, tx.GetPlayer(friend).Channel));
        guest.SendSyn(Line, field, []);
        guest.SendData(Line, [4, .. new byte[32], 7, .. new byte[8]]);
        PlayUntil(() => Server.Battles.HeroOf(friend) is { IsLoading: false }, "friend");
        return Server.Battles.HeroOf(friend)!;
    }

    [Fact]
    public void He_is_announced_outlives_a_hidden_HUD_and_pays_his_hunters_by_their_share()
    {
        Enter("boss:101:20");
        Server.Battles.KeepsTimetable = true;
        PlayUntil(() => Shown("FieldBossAlertPopup") != null, "alert");
        Play(1);
        Save("FieldBossAlert");
        Assert.Equal("옹이뿔", Read(Slot + "/Boss/Name"));

        UIOnOffManager.SetByTag("HIDE_ALL", true);
        Play(1);
        Shown("StageQuestInfo")!.SetActive(false);   // Hides the panel, as a change of screens does.
        Play(1);
        Shown("UI Root (Battle)")!.Children.First(child => child.Name == "StageQuestInfo").SetActive(true);
        UIOnOffManager.SetByTag("SHOW_ALL", true);
        Play(1);
        Assert.NotNull(Shown(Slot));
        Assert.Equal("출현중", Read("FieldBoss/Plate/Status"));

        Click(Slot);
        Play(2);
        Assert.NotNull(Shown(Slot + "/Focus"));
        PlayUntil(() => Vector3.Distance(ServerHero.Position, Nearest(Knothorn).Position) < 14, "boss", 60);
        Save("FieldBossHunt");
        var other = BringFriend();
        var boss = Nearest(Knothorn);
        var life = boss.Hp;
        boss.Lose(life * 7 / 10, other);
        boss.Lose(boss.Hp, ServerHero);
        PlayUntil(() => Shown("FieldBossStatisticsPopup") != null, "ranking");
        Play(1);
        Save("FieldBossRanking");
        Assert.StartsWith("내 순위: 2위", Read(Ranking + "Rank"));

        var own = Server.Call<raid.get_field_boss_result_res>(UserSeq, Knothorn);
        var first = Server.Call<raid.get_field_boss_result_res>(friend, Knothorn);
        Assert.Equal([friend, UserSeq], own.list!.Select(hunter => hunter.UserSeq));
        Assert.True(Gold(first) > Gold(own));
        Assert.Equal((0, 1), (first.rewards!["FINISH_REWARD"].Length, own.rewards!["FINISH_REWARD"].Length));
        Assert.Equal([30, 20], new[] { first, own }.Select(result
            => result.rewards!["RANK_REWARD"].Single(won => won.REWARD_TYPE == "GEM").REWARD_VALUE));

        static int Gold(raid.get_field_boss_result_res result)
            => result.rewards!["DEFAULT_REWARD"].Where(won => won.REWARD_TYPE == "GLD").Sum(won => won.REWARD_VALUE);
    }

    [Fact]
    public void Who_is_elsewhere_looks_for_him_no_longer_when_others_have_felled_him()
    {
        Enter("boss:101:20");
        Server.Battles.KeepsTimetable = true;
        PlayUntil(() => Shown(Slot) != null, "word on the boss");
        MainDataManager.userInfoMgr!.EnterLobby(null);
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx != Meadow && Shown(Slot) != null, "word in the town");
        var other = BringFriend();
        var boss = other.Field.Units.OfType<MonsterUnit>().Single(unit => unit.Kind.Row.MOB_IDX == Knothorn);
        boss.Lose(boss.Hp, other);
        PlayUntil(() => Shown(Slot) == null, "end of it", 20);
        Assert.False(PopupManager.hasPopup("FieldBossStatisticsPopup"));
    }

    [Fact]
    public void Who_is_near_but_has_not_fought_him_looks_for_him_no_longer_when_his_time_is_over()
    {
        Enter("boss:101:20");
        Server.Battles.KeepsTimetable = true;
        PlayUntil(() => Shown(Slot) != null, "word on the boss");
        Play(3);
        ServerHero.Field.Spawns.WakeFieldBoss(Knothorn, Server.Clock.Now.ToUnixTimeSeconds() + 4);
        PlayUntil(() => Shown(Slot) == null, "end of it", 8);
    }

    [Fact]
    public void Two_roll_one_is_silent_and_both_see_the_winner()
    {
        Enter("meadow:101:20");
        BringFriend();
        Server.Store.Use(tx => DiceRolls.Open(tx, [UserSeq, friend], Goods.Item(Earrings)));
        PlayUntil(() => Shown("LootPartyRewardSlot") != null, "dice");
        Play(1);
        Click("LootPartyRewardSlot/Ask/Buttons/Roll");
        Play(1);
        Save("DiceRolled");
        Assert.EndsWith("점", Read("LootPartyRewardSlot/Rolled/Shown/No"));
        Assert.Null(Shown("LootPartyRewardSlot/Won/Shown"));
        // Advances the server's clock directly, because playing these 30 seconds could take minutes on a busy machine.
        for (var seconds = 30; seconds > 0; seconds--)
            for (var steps = 1000 / Larkfield.LocalWorld.Battle.Field.StepTime; steps > 0; steps--)
                time.Advance();
        PlayUntil(() => Shown("LootPartyRewardSlot/Won/Shown") != null, "winner", 10);
        Save("DiceWon");
        Assert.EndsWith("점으로 획득하였습니다!", Read("LootPartyRewardSlot/Won/Shown/Result"));
        PlayUntil(() => Shown("LootPartyRewardSlot") == null, "end", 10);
        for (var told = ""; !told.Contains("DICE_RESULT");)
            told = guest!.ReadReplyText().Text;
    }

    [Fact]
    public void The_treasure_of_a_stage_is_shared_out_before_its_result()
    {
        Enter("meadow:101:20");
        BringFriend();
        var prizes = Server.Store.Use(tx => DiceRolls.OpenAtStageEnd(tx, [UserSeq, friend],
            [Goods.Item(Earrings), Goods.Item(14601), Goods.Item(10203)]));
        var done = 0;
        DiceRewardManager.ShowStageDiceResultPopup(prizes, () => done++);
        Play(1);
        Save("StageDice");
        PressBack();   // doesn't give the treasure away
        Play(0.5);
        Assert.Equal("[입찰]/[포기]를 선택하지 않은 아이템이 존재합니다.", Read("NormalAlertPopup/Body/Message"));
        PressBack();
        Play(0.5);
        Assert.Equal((null, true), (Shown("NormalAlertPopup"), Shown("AncientDungeonDicePopup") != null));
        var keys = JsonDocument.Parse(prizes).RootElement.EnumerateArray().Select(dice => dice.GetProperty("DICE_KEY").GetString());
        foreach (var key in keys)
            Server.Call<user.giveup_dice_res>(friend, key);
        for (var i = 0; i < 3; i++)
        {
            var slot = Shown("AncientDungeonDicePopup/Window/Prizes")!.Children[i];
            slot.Name = $"Dice{i}";
            Click($"Prizes/Dice{i}/Ask/Buttons/Roll");
            Play(1.5);
        }
        Play(1);
        Save("StageDiceDone");
        Click("AncientDungeonDicePopup/Window/Next");
        Assert.Equal(1, done);
    }
}
