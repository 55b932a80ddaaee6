namespace Larkfield.Tests.Quests;

/// <summary>The prologue as a new player lives it: by keys and by clicks on what is on show.</summary>
public class NightPlayTests : QuestPlayTest
{
    [Theory]
    [InlineData(101)]
    [InlineData(102)]
    [InlineData(103)]
    public void The_night_leads_from_the_meadow_to_the_town(int hero)
    {
        Enter($"night:1:{hero}");
        PlayInNight(() => Slot(Night).OrNull()?.quest_info?.CONDITIONS.Exists(row => row is { GOAL: 3, NOW_VALUE: > 0 }) == true,
            "won fight", seconds: 90);
        PlayNight();
        Play(4);
        Assert.Equal(1001, MainDataManager.getAreaNpcDataManager()!.CURRENT_STAGE!.STAGE_IDX);
        Assert.Equal((1, "OPEN"), Saved(1001));
    }
}
