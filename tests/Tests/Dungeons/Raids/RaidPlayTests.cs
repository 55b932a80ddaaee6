using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Dungeons;

/// A raid by clicks, with lantern dolls: from the selector over the boss and the dice to the way home.
public sealed class RaidPlayTests() : PlayTest(draws: true)
{
    const int Ferry = 1103;
    const string Root = "UI_Raid/UI Root (Raid)/", Page = Root + "RaidNormal/";

    readonly FieldTime time = new();

    protected override WorldOptions Change(WorldOptions options) => options with { Time = time, HasTownsfolk = true, Seed = 1 };

    protected override void OnWorldStep() => time.Advance();

    static HeroUnit[] Company(HeroUnit hero) => [.. hero.Field.Heroes.Where(other => other != hero)];

    [Fact]
    public void A_raid_is_found_won_and_rolled_for()
    {
        Enter(Environment.GetEnvironmentVariable("RAID_STATE") ?? "veteran");
        VLTabManager.setTabMenu("MODE_LIST", "RAID_HARD");
        MainSceneItem.LoadScenes("UI_Raid", true, null, true);
        UntilShown("UI_Raid");
        Step(30);
        Save("RaidRing");
        Click(Root + "Tab4");
        Step(30);
        Save("RaidFerry");
        Assert.Equal("안개 사공", Read(Page + "Name"));
        if (Environment.GetEnvironmentVariable("RAID_RING") != null)
        {
            Click(Root + "Tab5");
            Step(10);
            Click(Root + "RaidHard/Ask/Idle/Match");
        }
        else
        Click(Page + "Ask/Idle/Match");
        PlayUntil(() => Shown("MatchingResultPopup") != null, "match", 60);
        Play(1);
        Save("RaidMatched");
        PlayUntil(() => LoadingController.GetActiveLoadingController(), "loading", 60);
        Play(0.2);
        Save("RaidLoading");
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx is Ferry or 1104, "raid", 120);
        PlayUntil(() => Shown("BossScene") != null, "boss scene", 15);
        Play(1.6);
        Save("RaidBoss");
        PlayUntil(() => Shown("BossScene") == null, "fight", 15);
        Click("Buttons/Auto");
        var log = new List<string>();
        for (var i = 0; i < 40 && Shown("LootPartyRewardSlot") == null; i++)
        {
            Play(3);
            Save($"RaidFight{i:00}");
            var boss = ServerHero.Field.Units.OfType<MonsterUnit>().FirstOrDefault(m => m.Kind.IsBoss);
            log.Add($"{i * 3} boss {boss?.Hp}/{boss?.HpMax} me {ServerHero.Hp}/{ServerHero.HpMax} dealt {ServerHero.DamageDealt} "
                + string.Join(" ", Company(ServerHero).Select(h => $"{h.Level}:{h.Hp}/{h.HpMax}:{h.DamageDealt}:{h.Deaths}")));
            File.WriteAllLines("/tmp/raidh/raid.txt", log);
        }
        Play(1);
        Save("RaidDice");
        PlayUntil(() => Shown("ModeResultPopup") != null, "result");
        Play(1.5);
        Save("RaidResult");
        Click("LootPartyRewardSlot/Ask/Buttons/Roll");
        Play(0.5);
        Save("RaidRolled");
        Play(6);
        Save("RaidWinner");
        World.FindComponents<ModeResultPopupController>().First().ShowStatistics();
        Play(1);
        Save("RaidStatistics");
    }
}
