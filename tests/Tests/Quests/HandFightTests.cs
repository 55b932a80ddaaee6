using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;

namespace Larkfield.Tests.Quests;

/// <summary>Fights the first battles by hand, like a beginner who only knows the keys for walking and for his
/// blow.</summary>
public sealed class HandFightTests : QuestPlayTest
{
    const int Story = 1001, Meadow = 1002, FirstHunt = 3, Scarecrow = 2005;

    // Follows the line to the first monsters of the quest.
    void GoHunting(string state, float near)
    {
        Enter(state);
        ClickSlot(Story);
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Meadow && ServerHero.GapTo(Nearest(Capling)) < near, "mushrooms");
    }

    // A beginner walks into the middle of the mushrooms and strikes once in a while.
    [Theory]
    [InlineData(101)]
    [InlineData(102)]
    [InlineData(103)]
    public void The_first_hunt_is_won_by_who_only_strikes_now_and_then(int hero)
    {
        const double betweenBlows = 1.5;
        GoHunting($"quest:{Story}:{FirstHunt}:{hero}", near: 1.5f);
        var least = 1.0;
        PlayUntil(() =>
        {
            Tap(Key.Space);
            Play(betweenBlows);
            least = Math.Min(least, (double)ServerHero.Hp / ServerHero.HpMax);
            if (ServerHero.GapTo(Nearest(Capling)) > 12 && !KBattleScript.s_instance!.IsLed)
                ClickSlot(Story);
            return Saved(Story).Order > FirstHunt;
        }, "end of the hunt", 180);
        Assert.InRange(least, 0.35, 0.9);
    }

    // The lesson about the quest list begins between the first two fights.
    const string Lesson = "TUTORIAL_QUEST/Tap/Hole", MapLesson = "TUTORIAL_MAP/Open/Hole";
    const int SleepyCap = 21001;

    static bool IsLessonShown => IsSeen(Lesson);
    static bool IsSeen(string path) => Shown(path).OrNull()?.GetComponent<Widget>() is { FinalAlpha: > 0 };

    void PlaceBefore(MonsterUnit foe)
        => ServerHero.Place(ServerHero.Field.Ground.Nearest(foe.Position + new System.Numerics.Vector3(0, 0, -4)), 0);

    [Theory]
    [InlineData(101)]
    [InlineData(102)]
    [InlineData(103)]
    public void Who_never_stops_striking_wins_both_first_fights_and_has_time_to_read_the_lesson_between_them(int hero)
    {
        Enter($"night:2:{hero}");
        PlayUntil(() => Nearest(SleepyCap) != null, "mushrooms");
        PlaceBefore(Nearest(SleepyCap));
        var shownFor = 0.0;
        PlayUntil(() =>
        {
            var before = Clock.RealTime;
            Hold(Key.Space, 0.1);
            Play(0.2);
            shownFor += IsLessonShown ? Clock.RealTime - before : 0;
            return Saved(Night).Order == 4;
        }, "end of the second fight", 90);
        Assert.InRange(shownFor, 2.5, 6);
    }

    [Fact]
    public void A_blow_under_a_lesson_strikes_and_the_lesson_returns_after_the_fight()
    {
        Enter("night:3");
        PlayUntil(() => IsLessonShown && Nearest(SleepyCap) != null, "lesson");
        var foe = Nearest(SleepyCap);
        PlaceBefore(foe);
        Play(3.5);
        Tap(Key.Space);
        PlayUntil(() => foe.Hp < foe.HpMax, "blow", 3);
        Picture("hand-lesson-aside");
        Assert.False(IsLessonShown);
        PlayUntil(() =>
        {
            foreach (var attacker in ServerHero.Field.Units.OfType<MonsterUnit>().Where(unit => unit.Target == ServerHero).ToList())
                attacker.Lose(attacker.Hp, ServerHero);
            return IsLessonShown;
        }, "lesson", 10);
        Play(0.1);
        Assert.True(ServerHero.Field.IsResting);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Who_holds_the_key_down_since_before_he_could_read_the_lesson_strikes_after_it(bool sinceBeforeLesson)
    {
        Enter("meadow:101:5");
        var foe = Face(Capling);
        if (sinceBeforeLesson)
            Input.Post(new(InputKind.KeyDown, Key: Key.Space));
        PopupManager.showTutorialPopup("TUTORIAL_MAP");
        PlayUntil(() => IsSeen(MapLesson), "lesson", 5);
        if (!sinceBeforeLesson)
            Input.Post(new(InputKind.KeyDown, Key: Key.Space));
        Play(0.3);
        Tap(Key.D1);   // a skill that isn't held must not take the place of the one that is
        Play(1);
        Assert.True(IsSeen(MapLesson));
        Assert.Equal(foe.HpMax, foe.Hp);
        PlayUntil(() => !foe.IsAlive, "end of the fight", 15);
        Input.Post(new(InputKind.KeyUp, Key: Key.Space));
    }

    [Fact]
    public void A_key_held_under_a_lesson_does_not_end_the_lead_that_the_lesson_asks_for()
    {
        Enter("night:3");
        PlayUntil(() => IsLessonShown && Nearest(SleepyCap) != null, "lesson");
        PlaceBefore(Nearest(SleepyCap));
        Input.Post(new(InputKind.KeyDown, Key: Key.Space));
        Play(0.9);   // longer than between two strokes, but too short to read
        Assert.True(IsLessonShown);
        ClickOn(Slot(Night)!.Object);
        Play(1);
        Assert.True(KBattleScript.s_instance!.IsLed);
        Input.Post(new(InputKind.KeyUp, Key: Key.Space));
    }

    // Between two monsters there is no time to read a lesson again. It would only darken the screen for a moment.
    [Fact]
    public void Who_hunts_on_after_he_has_read_a_lesson_sees_his_new_level_and_then_the_lesson_again()
    {
        const string level = "LevelUpPopup";
        Enter("quest:1002:2:101");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(Meadow)));
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Meadow && IsSeen(MapLesson), "lesson of the story", 20);
        var foe = Face(Capling);
        Play(3.5);
        Tap(Key.Space);
        PlayUntil(() => foe.Hp < foe.HpMax, "blow", 3);
        foreach (var near in ServerHero.Field.Units.OfType<MonsterUnit>().Where(unit => ServerHero.GapTo(unit) < 20).ToList())
            near.Lose(near.Hp, ServerHero);
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Grant(
            Goods.Exp(Experience.Needed(tx.Tables, tx.GetPlayer(UserSeq).MainHero!.Level)), new("TEST")));
        var isTold = false;
        for (var stroke = 0; stroke < 20; stroke++)
        {
            Tap(Key.Space);
            Play(0.35);
            Assert.False(IsSeen(MapLesson));
            isTold |= Shown(level) != null;
        }
        Assert.True(isTold);
        Picture("hand-level-before-lesson");
        PlayUntil(() => IsSeen(MapLesson), "lesson", 12);
        Assert.Null(Shown(level));
    }

    [Fact]
    public void A_blow_meets_the_monster_of_the_quest_and_not_the_nearest()
    {
        GoHunting($"quest:{Story}:{FirstHunt}", near: 60);
        Click(Root + "Field/BottomRight/Buttons/Auto");   // takes the hero back
        var prey = Nearest(Capling);
        ServerHero.Place(ServerHero.Field.Ground.Nearest(prey.Position + new System.Numerics.Vector3(0, 0, -9)), 0);
        var field = ServerHero.Field;
        field.Spawns.Place(field.Content.Monsters[Scarecrow], new(ServerHero.Position, 0), camp: 2);
        Hold(Key.S, 0.3);
        Play(0.3);
        Picture("hand-noticed");
        Assert.Equal(prey.Id, Hero.target?.getId);
        Hold(Key.Space, 0.1);
        Play(0.2);
        Assert.Same(prey, ServerHero.Target);
    }
}
