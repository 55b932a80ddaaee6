namespace Larkfield.Tests.Quests;

/// <summary>Plays the prologue like a new player, with keys and with clicks on visible controls.</summary>
public class NightPlayTests : QuestPlayTest
{
    const string Strike = "BottomRight/SkillButtonLayer/Button_Skill_Normal", TurnCamera = "BottomLeft/Buttons/Revert";

    [Theory]
    [InlineData(101)]
    [InlineData(102)]
    [InlineData(103)]
    public void The_night_leads_from_the_meadow_to_the_town(int hero)
    {
        Enter($"night:1:{hero}");
        Assert.Equal((false, false), (IsInReach(Strike), IsInReach(TurnCamera)));
        PlayInNight(() => Slot(Night).OrNull()?.quest_info?.CONDITIONS.Exists(row => row is { GOAL: 3, NOW_VALUE: > 0 }) == true,
            "won fight", seconds: 90);
        Assert.Equal((true, false), (IsInReach(Strike), IsInReach(TurnCamera)));
        PlayNight();
        Play(4);
        Assert.Equal(1001, MainDataManager.getAreaNpcDataManager()!.CURRENT_STAGE!.STAGE_IDX);
        Assert.Equal((1, "OPEN"), Saved(1001));
        Assert.Equal((true, true), (IsInReach(Strike), IsInReach(TurnCamera)));
    }

    [Fact]
    public void A_hand_shows_who_just_stands_before_the_owl_how_to_fight()
    {
        Enter("night:6");
        PlayInNight(() => ServerHero.Field.Heroes.Count == 3, "allies", seconds: 30);
        Hold(Key.S, 2);   // ends what a click on the quest may have begun
        PlayUntil(() => Shown("Offer/Hand") != null, "hand", seconds: 6);
    }

    // Whether a part of the HUD is visible. Its scale is 0 until the tutorial has introduced it.
    static bool IsInReach(string part) => Shown("UI Root (Battle)/Field/" + part) is { Transform.LocalScale.X: 1 };
}
