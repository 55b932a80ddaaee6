using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Dungeons;

/// <summary>Plays a raid with dolls by clicking: from the selection through the boss fight and the dice rolls to the
/// return home.</summary>
public sealed class RaidPlayTests() : PlayTest(draws: true)
{
    const int Ferry = 1103;
    const string Root = "UI_Raid/UI Root (Raid)/", Page = Root + "RaidNormal/", Dice = "LootPartyRewardSlot/";

    readonly FieldTime time = new();

    protected override WorldOptions Change(WorldOptions options) => options with { Time = time, HasTownsfolk = true };
    protected override void OnWorldStep() => time.Advance();

    [Fact]
    public void A_raid_is_found_won_and_rolled_for()
    {
        Enter("veteran");
        VLTabManager.setTabMenu("MODE_LIST", "RAID_HARD");
        MainSceneItem.LoadScenes("UI_Raid", true, null, true);
        UntilShown("UI_Raid");
        Step(30);
        Save("RaidRing");
        Click(Root + "Tab4");
        Step(30);
        Save("RaidFerry");
        Assert.Equal("안개 사공", Read(Page + "Name"));
        Click(Page + "Ask/Idle/Match");
        PlayUntil(() => Shown("MatchingResultPopup") != null, "match", 60);
        PlayUntil(() => LoadingController.GetActiveLoadingController(), "loading", 60);
        Save("RaidLoading");
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Ferry, "raid", 120);
        PlayUntil(() => ServerHero.Field.Heroes.Count == 4, "company", 20);
        PlayUntil(() => Shown("BossScene") != null, "boss scene", 15);
        Play(1.6);
        Save("RaidBoss");
        PressBack();   // ends the scene, and doesn't ask whether to leave the raid
        Play(0.2);
        Assert.Equal((null, null), (Shown("BossScene"), Shown("ExitStagePopup")));
        Play(3);
        Save("RaidFight");

        var boss = ServerHero.Field.Units.OfType<MonsterUnit>().Single(unit => unit.Kind.IsBoss);
        boss.Lose(boss.Hp, ServerHero);
        var hero = MainDataManager.unitMgr!.MAIN_UNIT!;
        MainDataManager.unitMgr.updateUnitExp(new() { HERO_IDX = hero.HERO_IDX, STONE_LV = hero.STONE_LV + 1 });
        PlayUntil(() => Shown("ModeResultPopup") != null && Shown("LootPartyRewardSlot") != null, "result");
        Play(1.5);
        Save("RaidResult");
        Click(Dice + "Ask/Buttons/Roll");
        PlayUntil(() => Shown(Dice + "Won/Shown") != null || Shown(Dice + "Lost/Result") != null, "winner", 40);
        Save("RaidWinner");
        var gold = Read("ModeResultPopup/Window/Gains/Gold/Amount");
        MainDataManager.areaNpcMgr!.AddTotalGoldInStage(50);   // As when the player wins with the dice.
        Assert.NotEqual(gold, Read("ModeResultPopup/Window/Gains/Gold/Amount"));
        MainDataManager.areaNpcMgr.AddTotalGemInStage(5);   // The first gems need a place beside the gold.
        Assert.Equal([-190, 0, 190], Shown("ModeResultPopup/Window/Gains")!.Children.Select(gain => gain.Transform.LocalPosition.X));
        Click("ModeResultPopup/Buttons/Figures/Button");
        Play(0.5);
        Save("RaidStatistics");
        Click("RaidStatisticsPopup/Window/Ok");
        Click("ModeResultPopup/Buttons/Home/Button");
        PlayUntil(() => IsInField && Shown(Page + "Ask") != null, "way home");
        Assert.Equal("2 / 3", Read(Page + "Ask/Entries"));
        foreach (var key in new[] { "a", "b", "c" })
            DiceRewardManager.ShowDiceRewardPopup(new() { StringValue = key, Msg = "GLD", IntValue = 500 });
        Play(1);
        Save("RaidRollsAfterwards");
        Click(Root + "Tab1");   // must not lie below the dice
        Play(0.5);
        Assert.True(HasStoneNews);
        Click(Root + "DungeonNormal/Ask/Idle/Direct");
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Row.STAGE_TYPE == "DUNGEON", "dungeon", 60);
        Play(0.5);
        Assert.False(HasStoneNews);   // would cover what is to be done here
    }

    static bool HasStoneNews => World.FindComponents<AnnouncementTurn>(true).Exists(news => news.Object.Name == "AwStoneLevelupPopup");
}
