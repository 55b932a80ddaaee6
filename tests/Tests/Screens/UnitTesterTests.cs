using System.Numerics;

namespace Larkfield.Tests.Screens;

/// <summary>Tests the runner for user interface tests, with the game's real popups.</summary>
public sealed class UnitTesterTests : GameTest
{
    protected override string[] Layouts =>
    [
        """
        <Layout name="Steps">
          <MainUnitTestController />
          <Object name="Open"><ObjectFindAndClicker find_key="Opener" /></Object>
          <Object name="Nothing" />
          <Object name="Title"><LabelComparer find_key="NormalConfirmPopup/Body/Window/Title" compare_str=" 나가기 " /></Object>
          <Object name="Button"><ObjectUISpriteChecker find_key="NormalConfirmPopup/Body/Window/Ok" sprite_name="ButtonGold" /></Object>
          <Object name="Find"><ObjectFinder find_key="NormalConfirmPopup/Body/Window/Cancel" save_object_key="cancel" /></Object>
          <Object name="Close"><ObjectClicker save_object_key="cancel" /></Object>
        </Layout>
        """,
        """<Layout name="Typing"><MainUnitTestController /><Object name="Key"><MakeKey save_str_key="name" rand_text="새{}" /></Object><Object name="Find"><ObjectFinder find_key="Field" save_object_key="field" /></Object><Object name="Type"><InputSetter save_object_key="field" save_str_key="name" /></Object></Layout>""",
    ];

    // Opens a dialog when it is tapped.
    sealed class Opener : Component
    {
        void OnClick() => PopupManager.showConfirmPopup("나가기", "현재 필드에서 나가시겠습니까?");
    }

    MainUnitTestController Run(string name, Action<SceneObject>? prepare = null)
        => VLAssetManager.Load<SceneObject>(VLAssetManager.POPUP, name)!.Instantiate(prepare: prepare)
            .GetComponent<MainUnitTestController>()!;

    string Result => Errors.LastOrDefault(e => e.StartsWith("Test ")) ?? "";

    [Fact]
    public void Steps_run_one_after_the_other_and_a_wrong_label_fails()
    {
        new SceneObject("Opener").AddComponent<Opener>();
        var test = Run("Steps");
        Step(60 * 25);
        Assert.Equal("Test Success", Result);
        Assert.Contains("Testing (6/6)  Close", Errors);
        Assert.False(PopupManager.isPopupOn());
        Assert.Equal([false, false, false, false, false, false], test.Object.Children.Select(c => c.ActiveSelf));

        test.Object.Find("Title")!.GetComponent<LabelComparer>()!.compare_str = "들어가기";
        test.Restart();
        Step(60 * 25);
        Assert.Equal("Test Fail", Result);
        Assert.Contains("Result : Title  False  No Same", Errors);
        PopupManager.close(isAll: true);
        World.Find("Opener").Destroy();
        test.Restart();
        Step(60 * 15);
        Assert.Contains("Result : Open  False  Find Time Over", Errors);
    }

    [Fact]
    public void Recorded_taps_replay_with_their_pauses()
    {
        var button = new SceneObject("Opener", World.Find("UI Root (DontDestroy)/Popups/90_Show"));
        button.AddComponent<Panel>();
        button.AddComponent<BoxCollider>().size = new(100, 100, 0);
        button.AddComponent<Opener>();
        button.Transform.LocalPosition = new(-500, -200, 0);
        var recorder = new SceneObject("Test").AddComponent<ClickRecorder>();
        var test = recorder.Object.AddComponent<MainUnitTestController>();
        recorder.StartRecord();
        Step(60);
        Click(new Vector2(140, 160));
        Step(148);
        Click("NormalConfirmPopup/Body/Window/Cancel");
        recorder.EndRecord();
        Click(new Vector2(140, 160));
        PopupManager.close(isAll: true);
        Assert.Equal(["Record_0000", "Record_0001"], test.Object.Children.Select(c => c.Name));
        Assert.Equal(2.5f, MathF.Round(test.Object.Find("Record_0001")!.GetComponent<PositionClicker>()!.wait_time, 2));

        recorder.AddRecord(button);
        test.Restart();
        Step(70);
        Assert.True(PopupManager.isPopupOn());
        Step(152);
        Assert.False(PopupManager.isPopupOn());
        Step(300);
        Assert.True(PopupManager.isPopupOn());
        Assert.Equal("Test Success", Result);
    }

    [Fact]
    public void Texts_are_made_and_typed()
    {
        Clock.SetWallClock(() => new(2026, 10, 30, 14, 5, 0, default));
        var field = new SceneObject("Field").AddComponent<InputField>();
        Run("Typing");
        Step(60 * 10);
        Assert.Equal(("Test Success", "새A301405"), (Result, field.value));
    }
}
