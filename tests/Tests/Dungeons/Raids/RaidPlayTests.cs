using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Dungeons;

/// A raid by clicks: from the selector to the boss, with lantern dolls.
public sealed class RaidPlayTests() : PlayTest(draws: true)
{
    const int Ferry = 1103, Ferryman = 2008;
    const string Page = "UI_Raid/UI Root (Raid)/RaidNormal/";

    [Fact]
    public void A_raid_is_found_and_begins_with_its_boss()
    {
        Enter("veteran");
        VLTabManager.setTabMenu("MODE_LIST", "RAID_HARD");
        MainSceneItem.LoadScenes("UI_Raid", true, null, true);
        UntilShown("UI_Raid");
        Step(30);
        Save("RaidRing");
        Click("UI_Raid/UI Root (Raid)/Tab4");
        Step(30);
        Save("RaidFerry");
        Assert.Equal("안개 사공", Read(Page + "Name"));
        Click(Page + "Ask/Idle/Match");
        PlayUntil(() => Shown("MatchingResultPopup") != null, "match", 60);
        Step(5);
        Save("RaidMatched");
        PlayUntil(() => LoadingController.GetActiveLoadingController(), "loading", 60);
        Step(2);
        Save("RaidLoading");
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Ferry, "raid", 120);
        PlayUntil(() => Shown("BossScene") != null, "boss scene", 15);
        for (var i = 0; i < 5; i++)
        {
            Play(0.8);
            Save($"RaidBoss{i}");
        }
    }
}
