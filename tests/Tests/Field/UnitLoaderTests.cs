using System.Collections;

namespace Larkfield.Tests.Field;

/// <summary>Tests the order and the time budget of the loader's jobs, and the sets of animations and sounds that it
/// loads.</summary>
public class UnitLoaderTests : UnitModelTest
{
    readonly List<string> steps = [];

    IEnumerator Job(string name, int count, Action? work = null)
    {
        for (var i = 1; i <= count; i++)
        {
            steps.Add(name + i);
            work?.Invoke();
            if (i < count)
                yield return null;
        }
    }

    string StepsOfOneFrame()
    {
        steps.Clear();
        Step();
        return string.Join(' ', steps);
    }

    [Fact]
    public void Jobs_take_turns_and_only_the_last_done_action_runs_once_they_are_through()
    {
        UnitAsyncLoader.AddJob2(Job("warm-up", 1));
        Step();
        UnitAsyncLoader.SetLoadingDone(() => steps.Add("replaced"));
        UnitAsyncLoader.AddJob2(Job("a", 3));
        UnitAsyncLoader.AddJob2(Job("b", 2, () => UnitAsyncLoader.AddJob2(Job("late", 1))));
        UnitAsyncLoader.SetLoadingDone(() => steps.Add("done"));
        Assert.Equal(["a1 b1", "a2 late1 b2", "a3 late1 done", ""], Enumerable.Range(0, 4).Select(_ => StepsOfOneFrame()));
    }

    [Fact]
    public void A_step_that_uses_up_the_budget_ends_the_frames_work()
    {
        var usual = UnitAsyncLoader.FrameBudget;
        UnitAsyncLoader.FrameBudget = TimeSpan.MinValue;
        UnitAsyncLoader.AddJob2(Job("slow", 1));
        UnitAsyncLoader.AddJob2(Job("next", 1));
        var steps = (StepsOfOneFrame(), StepsOfOneFrame());
        UnitAsyncLoader.FrameBudget = usual;
        Assert.Equal(("slow1", "next1"), steps);
    }

    [Fact]
    public void A_load_that_throws_finishes_its_handle_and_holds_nobody_up()
    {
        var broken = UnitAsyncLoader.LoadAsync<TextAsset>(VLAssetManager.UNIT, null!);
        var monster = Request(Monster);
        FinishLoading();
        Assert.True(broken is { isDone: true, asset: null } && monster.IsRealized);
        Assert.StartsWith("ArgumentNullException", Assert.Single(Errors));
    }

    [Fact]
    public void An_animation_set_that_arrives_after_the_type_has_changed_is_not_cached()
    {
        UnitAnimLoader.InitHeroHash([new() { HERO_IDX = 3001 }]);
        UnitAnimLoader.LoadHeroes(new() { FIELD_TYPE = "FIELD" }, false);
        Step();
        UnitAnimLoader.InitHeroHash([]);
        UnitAnimLoader.LoadHeroes(new() { FIELD_TYPE = "LOBBY" }, true);
        FinishLoading();
        Assert.Null(UnitAnimLoader.LoadAnim(3001, "town"));

        UnitAnimLoader.InitHeroHash([new() { HERO_IDX = Hero }]);
        UnitAnimLoader.LoadHeroes(new() { FIELD_TYPE = "FIELD" }, true);
        FinishLoading();
        Assert.NotNull(UnitAnimLoader.LoadAnim(Hero, "battle"));
        Assert.Null(UnitAnimLoader.LoadAnim(Hero, "town"));
    }

    [Fact]
    public void A_sound_set_is_there_from_its_first_unit_to_its_last()
    {
        Request(Monster).Destroy();
        FinishLoading();
        Assert.False(SoundGroups.Exists("Hop"));

        var (first, second) = (Build(Monster), Build(Monster));
        Assert.Single(World.FindComponents<SoundGroup>(), group => group.Name == "Hop");
        first.Destroy();
        Assert.True(SoundGroups.Exists("Hop"));
        second.Destroy();
        Assert.False(SoundGroups.Exists("Hop"));
    }

    [Fact]
    public void A_preloaded_set_serves_all_other_units_and_stays()
    {
        UnitMaker.InitConfig();
        UnitMaker.soundConfigs![Monster][(int)SoundSetType.PRE_LOADED] = "Y";
        BattleSoundManager.PreloadSound();
        Assert.Null(BattleSoundManager.Load(Monster, SoundSetType.REMOTE));
        BattleSoundManager.Load(Monster, SoundSetType.LOCAL)!.Release();
        FinishLoading();
        Assert.Equal((true, false), (SoundGroups.Exists("Remote_Hop"), SoundGroups.Exists("Hop")));
    }
}
