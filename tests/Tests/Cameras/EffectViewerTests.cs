using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Cameras;

public sealed class EffectViewerTests : Startup.StartTest
{
    [Fact]
    public void Each_skill_spawns_its_effect_at_the_event_of_its_clip_and_a_run_spawns_none()
    {
        BuiltContent.Open();
        Scenes.Load("EffectViewer");
        StepUntil(() => World.Find("Character").Alive());
        World.Find("Character")!.GetComponentBelow<Animator>()!.MovesUnseen = true;
        SceneObject? Spawned(string name)
            => World.FindComponents<Transform>().Find(t => t.Name.StartsWith(name)).OrNull()?.Object;
        void Play(string animation, int frames)
        {
            World.Find($"UI Root/UiGrid/{animation}")!.Send("OnClick");
            Step(frames);
        }

        Play("Run", 60);
        Play("Skill_5", 20);
        Assert.Null(Spawned("SunBeam"));
        Step(40);
        Assert.Null(Spawned("SunBeam")!.Parent);
        Play("Skill_2", 30);
        Assert.Equal("Character", Spawned("DashTrail")!.Parent!.Name);
    }
}
