namespace Larkfield.Tests.Screens;

/// <summary>Uses the mouse to test the scene "Lists", which shows samples of lists, tabs and dialogs.</summary>
public sealed class ShowroomTests : GameTest
{
    const string Bag = "Lists/Bag/List";

    public ShowroomTests()
    {
        // Remove the existing `MainDataManager` and popups, because the scene "Lists" contains its own.
        ReturnToTitle();
        MainDataManager.Clear();
        VLAssetBundleManager.AssetBundles["lua"] = new(new Bundle("lua",
            [new("RedIconChecker.lua", "text",
                File.ReadAllBytes(Path.Combine(BuiltContent.Root, "content", "lua", "RedIconChecker.lua")))],
                (_, _) => null));
        Scenes.Load("Lists");
        Step(30);
    }

    public override void Dispose()
    {
        VLLuaUtil.RemoveLuaScript("RedIconChecker", "C");
        base.Dispose();
    }

    List<DataMapper> Slots => Get<RollingGridMapper>(Bag).getDrawedDataMapperList();
    static string Text(DataMapper slot, string label) => slot.Object.Find(label)!.GetComponent<Label>()!.text;

    [Fact]
    public void Ten_thousand_things_scroll_to_their_end_and_back_and_a_changed_one_redraws_its_slot_alone()
    {
        Drag(Bag + "/Bar/Thumb", new(0, -600));
        Step(10);
        var last = Slots[^1];
        var thing = last.getData<Sample>()!;
        Assert.Equal(("10000", thing.ICON), (Text(last, "Level"), last.Object.Find("Icon")!.GetComponent<Sprite>()!.spriteName));

        var (count, redrawn) = (thing.COUNT, new List<DataMapper>());
        Slots.ForEach(slot => slot.onDataChanged += () => redrawn.Add(slot));
        Click(EventCamera.ToPixels(last.Transform.Position, last.Object.Layer));
        Assert.Equal([last], redrawn);
        Assert.Equal($"{count + 1}", Text(last, "Count"));

        Drag(Bag + "/Bar/Thumb", new(0, 600));
        Step(10);
        Assert.Equal(Enumerable.Range(1, 40).Select(n => $"{n}"), Slots.Select(slot => Text(slot, "Level")));
        Assert.Equal(40, Get<RollingGridMapper>(Bag).Object.Children.Count);
    }

    [Fact]
    public void A_tab_loses_its_dot_when_it_was_seen_and_the_back_key_leads_to_the_first_one()
    {
        var dot = World.Find("Lists/Bag/Gear")!.Find("Dot")!;
        Assert.True(dot.ActiveSelf);
        Click("Lists/Bag/Gear");
        Step(20);
        Assert.False(dot.ActiveSelf);
        Assert.All(Slots, slot => Assert.Contains(slot.getData<Sample>()!.ICON, Get<Showroom>("Lists").gear));
        PressBack();
        Assert.Equal("10,000개", Read("Lists/Bag/Total"));
    }

    [Theory]
    [InlineData("레벨 2", "Test Success")]
    [InlineData("레벨 3", "Test Fail")]
    public void Recorded_taps_replay_and_a_wrong_label_fails_them(string expected, string result)
    {
        var recorder = new SceneObject("Test").AddComponent<ClickRecorder>();
        var test = recorder.Object.AddComponent<MainUnitTestController>();
        recorder.StartRecord();
        foreach (var button in (string[])["Lists/Try/Timed", "TimerConfirmPopup/Body/Window/Cancel", "Lists/Try/Train"])
        {
            Step(70);
            Click(button);
        }
        recorder.EndRecord();
        var check = new SceneObject("Level", recorder.Object).AddComponent<LabelComparer>();
        (check.find_key, check.compare_str, check.wait_time) = ("Lists/Try/Experience/Text", expected, 3);

        World.Keep(recorder.Object);
        Scenes.Unload("Lists");   // This discards all changes that the taps have made to the scene.
        Step();
        ReturnToTitle();
        MainDataManager.Clear();
        Scenes.Load("Lists");
        Step(30);
        Assert.Equal("레벨 1", Read("Lists/Try/Experience/Text"));
        test.Restart();
        Step(60 * 9);
        Assert.Equal(result, Errors.Last(e => e.StartsWith("Test ", StringComparison.Ordinal)));
    }
}
