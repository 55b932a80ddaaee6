namespace Larkfield.Tests.Engine;

public sealed class SceneTests : EngineTest
{
    readonly List<string> seen = [];

    sealed class Reporter : Component
    {
        public Action<string> tell = null!;
        protected override void OnEnabled() => tell("enabled");
        protected override void OnDisabled() => tell("disabled");
        protected override void OnDestroyed() => tell("destroyed");
    }

    /// <summary>Makes every scene contain the two root objects "One" and "Two".</summary>
    public SceneTests() => Scenes.Source = _ => [Root("One"), Root("Two")];

    SceneObject Root(string name)
    {
        var o = new SceneObject(name, asset: false);
        o.PlaceComponent(new Reporter { tell = hook => seen.Add($"{name}.{hook}") });
        return o;
    }

    [Fact]
    public void A_scene_that_loads_itself_is_hidden_as_a_whole_before_any_of_it_is_destroyed()
    {
        Scenes.Load("A");
        Step();
        var old = World.Find("One")!;
        old.AddComponent(new Reporter { tell = hook => { if (hook == "enabled") Scenes.Load("A"); } });
        seen.Clear();
        Step();
        Assert.Equal("One.disabled Two.disabled One.destroyed Two.destroyed One.enabled Two.enabled", string.Join(" ", seen));
        Assert.False(old.Alive());
        Assert.Equal(2, Assert.Single(World.LoadedScenes).Roots.Count);
    }

    [Fact]
    public void A_scene_in_the_queue_becomes_active_and_one_that_nobody_asked_for_never_does()
    {
        Scenes.Load("A");
        Scenes.LoadAdditive("B");
        Scenes.SetActive("B");
        Scenes.SetActive("C");
        Step();
        Assert.Equal("B", World.ActiveScene.Name);
        Scenes.LoadAdditive("C");
        Step();
        Assert.Equal("B", World.ActiveScene.Name);
    }

    [Fact]
    public void What_is_made_after_the_last_scene_has_gone_is_found_and_ends_with_the_next_load()
    {
        Scenes.Load("A");
        Step();
        Scenes.Unload("A");
        Step();
        var loose = new SceneObject("Loose");
        Assert.Same(loose, World.Find("Loose"));
        Scenes.Load("B");
        Step();
        Assert.False(loose.Alive());
    }

    [Fact]
    public void Paths_and_tags_find_the_first_active_object_that_fits()
    {
        var root = new SceneObject("Root");
        _ = new SceneObject("Ok", new SceneObject("Window", root), active: false) { Tag = "Wanted" };
        var wanted = new SceneObject("Ok", new SceneObject("Window", root)) { Tag = "Wanted" };
        Assert.Same(wanted, World.Find("Window/Ok"));
        Assert.Same(wanted, World.Find("Root/Window/Ok"));
        Assert.Same(wanted, World.FindWithTag("Wanted"));
        Assert.Null(World.Find("Root/Ok"));
    }
}
