namespace Larkfield.Tests.Quests;

/// <summary>Plays the story as most players do: click on a quest in the field's list, and the hero does the rest
/// automatically.</summary>
[Takes(seconds: 125)]
public sealed class QuestRoadTests : QuestPlayTest
{
    protected override bool HasGearLesson => true;

    [Theory]
    [InlineData(101)]
    [InlineData(102)]
    [InlineData(103)]
    public void Every_hero_plays_the_first_quests_by_clicks_on_what_is_on_show(int hero)
    {
        Enter($"quest:1001:1:{hero}");
        for (var quest = 1001; quest <= 1004; quest++)
        {
            PlayStory(quest, 0, 600);
            Play(2);
            Picture($"quest-{hero}-after-{quest}");
        }
        Assert.True(MainDataManager.unitMgr!.getMainUnit().LEVEL >= 10);
        Assert.Equal((1, "OPEN"), Saved(1005));
    }

    [Fact]
    public void The_first_boss_waits_until_he_has_spoken()
    {
        const int Horned = 2012;
        Enter("quest:1002:4");
        PlayOn(1002, IsTalking, "talk", 60);
        var taken = ServerHero.DamageTaken;
        Play(15);
        Assert.True(IsTalking());
        Assert.Equal(taken, ServerHero.DamageTaken);
        if (Nearest(Horned) is { } boss)
            Assert.Equal(boss.HpMax, boss.Hp);
        PlayOn(1002, () => !IsTalking() && Nearest(Horned) is { IsInBattle: true }, "fight", 60);
        Picture("quest-first-boss");
    }

    static bool IsTalking() => World.FindComponents<QuestDialogueController>().Any(scene => scene.Object.ActiveInHierarchy);

    [Fact]
    public void One_tap_leads_to_somebody_in_another_field()
    {
        const int Guest = 1002;   // The number of a quest whose NPC is in the meadow, another field
        Enter($"quest:{Guest}");
        ClickSlot(Guest);
        PlayUntil(() => World.FindComponents<QuestDialogueController>().Any(scene => scene.Object.ActiveInHierarchy),
            "talk at the campfire", 60);
    }
}
