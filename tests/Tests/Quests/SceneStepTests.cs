using System.Numerics;
using Larkfield.LocalWorld;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Quests;

/// <summary>Tests dialogue scenes with every kind of step, in the real field and with the real server.</summary>
public class SceneStepTests : PlayTest
{
    readonly SceneObject stage = new("Scenes");

    // Creates an inactive dialogue scene without steps. The test adds the steps before it shows the scene.
    SceneObject NewScene()
    {
        stage.SetActive(false);
        var scene = new SceneObject("TestScene", stage);
        scene.AddComponent<PopupConfig>().isBackOn = false;
        scene.AddComponent<QuestDialogueController>();
        return scene;
    }

    static T Add<T>(SceneObject scene, Action<T>? set = null, Vector3 at = default) where T : Component, new()
    {
        var step = new SceneObject(typeof(T).Name, scene);
        step.Transform.LocalPosition = at;
        step.AddComponent<Witness>();
        var part = step.AddComponent<T>();
        set?.Invoke(part);
        return part;
    }

    // Records the names of a cut scene's steps in the order in which they are shown.
    class Witness : Component
    {
        public static readonly List<string> Seen = [];

        protected override void OnEnabled()
        {
            if (Object.Parent.OrNull()?.GetComponent<QuestDialogueController>() is { init: true })
                Seen.Add(Object.Name);
        }
    }

    // Plays the scene by tapping. Returns the steps in the order in which they were shown.
    List<string> Watch(SceneObject scene, double seconds = 60)
    {
        var player = scene.GetComponent<QuestDialogueController>()!;
        Witness.Seen.Clear();
        PopupManager._showPopup(scene, scene.Name, true);
        PlayUntil(() =>
        {
            if (player.Alive() && player.heroDialogueUI.Alive())
                player.NextScene();
            return !scene.Alive();
        }, "end of the scene", seconds);
        return Witness.Seen;
    }

    bool IsHeldByServer => Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<MatchHolds>().SceneUntil > 0);
    static int Units => KBattleScript.s_instance!.broot!.Object.Children.Count;

    [Fact]
    public void Bubbles_and_trial_cameras_work_by_themselves()
    {
        Enter("town");
        var bubble = new SceneObject("Bubble", PopupManager.SceneLayer).AddComponent<HeroDialogue>();
        (bubble.title, bubble.desc) = ("옥이", "왔구나.");
        var trial = new SceneObject("Trial");
        trial.SetActive(false);
        _ = new SceneObject("MeadowCamera", trial);   // The camera finds its template by the name of this object.
        var camera = trial.AddComponent<TestCameraController>();
        trial.SetActive(true);
        Play(0.5);
        Assert.Contains(World.FindComponents<Label>(), label => label.text.Contains("왔구나"));
        camera.Do();
        camera.cpa = trial.GetComponentBelow<PathPlayer>();
        camera.Play();
        Assert.True(camera.cpa.Alive() && camera.cpa.IsPlaying);
        bubble.Object.SetActive(false);
        Assert.False(bubble.heroDialogueUI.Alive());
        trial.Destroy();
    }

    [Fact]
    public void A_camera_path_is_watched_to_its_end()
    {
        const string Path = "MeadowCamera", Main = "Main Camera";
        Enter("town");
        Play(1);
        var scene = NewScene();
        Add<CameraWorkController>(scene, s => s.popup_name = Path);
        Add<ShutterController>(scene, s => s.delayTime = 0.5f);
        PopupManager._showPopup(scene, scene.Name, true);
        PlayUntil(() => World.Find(Path).Alive(), "camera");
        Assert.False(World.Find(Main).Alive());
        PlayUntil(() => !World.Find(Path).Alive(), "end of the path");
        Assert.True(scene.Alive() && World.Find(Main).Alive());
        PlayUntil(() => !scene.Alive(), "end of the scene");
        Assert.True(World.Find(Main).Alive());
    }

    [Fact]
    public void Steps_of_each_kind_play_in_their_order_and_leave_nothing_behind()
    {
        Enter("town");
        Play(1);
        var (units, modules, mobs) = (Units, KBattleScript.s_instance!.ModuleCount, ServerHero.Field.Units.Count);
        var scene = NewScene();
        var eye = new SceneObject("_Eye", scene).AddComponent<Camera>();
        eye.Object.SetActive(false);
        Add<HeroLoader>(scene, s => (s.ID, s.HERO_ID) = ("A", "DODAM"), new(3, 0, -9));
        Add<HeroLoader>(scene, s => (s.ID, s.IS_PLAYER) = ("B", true), new(1, 0, -9));
        // The hero "A" already exists, so this step must not create a second one.
        Add<HeroLoader>(scene, s => (s.ID, s.HERO_ID) = ("A", "DODAM"));
        Add<NPCLoader>(scene, s => (s.ID, s.NPC_ID, s.JOB_ID, s.use_field_npc) = ("Oki", "NPC_OKI", "NPC_OKI", true));
        Add<MonsterLoader>(scene, s => (s.ID, s.MONSTER_ID) = ("Cap", "MOB_CAPLING"), new(0, 0, -6));
        Add<HeroMover>(scene, s => (s.ID, s.DURATION) = ("A", 0.5f), new(4, 0, -6));
        Add<HeroEmotionSetter>(scene, s => (s.ID, s.EMOTION, s.DURATION) = ("A", "Emotion_4", 0.5f))
            .Object.AddComponent<ShutterController>().delayTime = 0.5f;
        Add<HeroShortCutDisplay>(scene, s => (s.ID, s.hide) = ("A", true));
        Add<MyUnitDisplayer>(scene);
        Add<ObjectDisplayer>(scene, s => s.tag_name = "HIDE_ALL");
        Add<UnitCameraWorkController>(scene, s => (s.popup_name, s.ID, s.CameraID) = ("TalkCamera", "A", "Talk"));
        Add<CameraPlayer>(scene, s => s.CameraID = "Talk");
        Add<UnitCameraWorkController>(scene, s => (s.CameraID, s.hide) = ("Talk", true));
        Add<MotiveCameraController>(scene, s => (s.camera, s.MotiveCameraId) = (eye, "Eye"))
            .Object.AddComponent<ShutterController>().delayTime = 0.3f;
        Add<MotiveCameraCorrectionController>(scene, s => (s.MotiveCameraId, s.duration) = ("Eye", 0.3f));
        Add<FadeInController>(scene);
        Add<FadeOutController>(scene, s => s.White = true);
        Add<FadeInOutController>(scene, s => s.CutsceneUI = true);
        Add<NpcMaker>(scene, s => (s.NPC_KEY, s.MONSTER_ID) = ("Guest", "MOB_CAPLING"), new(1, 0, -8));
        // Two walks in a row, because the second one begins while the end of the first is still being handled.
        for (var walk = 0; walk < 2; walk++)
        {
            var way = Add<NpcMover>(scene, s => (s.NPC_KEY, s.MONSTER_ID) = ("Guest", "MOB_CAPLING")).Object;
            new SceneObject("Point", way).Transform.LocalPosition = new(2 - walk, 0, -8);
        }
        Add<NpcClear>(scene, s => s.NPC_KEY = "Guest");
        Add<BattleStarter>(scene).Object.AddComponent<ShutterController>().delayTime = 0.1f;
        Add<DialogueGroupController>(scene, s => s.DIALOGUE = "D_OKILAMP");
        Add<HeroCloser>(scene, s => s.ID = "B");
        Add<ShutterController>(scene, s => s.delayTime = 0.1f);
        var steps = scene.Children.Select(step => step.Name).Where(name => name != "_Eye").ToList();

        var seen = Watch(scene);
        Play(2);

        Assert.Equal(steps, seen);
        Assert.Equal((units, mobs, 0, false), (Units, ServerHero.Field.Units.Count, KBattleScript.cutsceneCount, IsHeldByServer));
        Assert.InRange(KBattleScript.s_instance.ModuleCount, 0, modules + 2);
        Assert.True(World.Find("Main Camera").Alive());
        Assert.True(NPCFactory.getNpcUnitObject(3001)!.mgo.rt!.Object.ActiveInHierarchy);
        Assert.DoesNotContain(LogLines, line => line.Level == LogLevel.Exception);
    }

    [Fact]
    public void What_is_missing_costs_a_line_in_the_log_and_never_the_scene()
    {
        Enter("town");
        var scene = NewScene();
        Add<HeroLoader>(scene, s => (s.ID, s.HERO_ID) = ("A", "NOBODY"));
        Add<NPCLoader>(scene, s => (s.ID, s.NPC_ID, s.JOB_ID) = ("B", "NOBODY", "NOBODY"));
        Add<MonsterLoader>(scene, s => (s.ID, s.MONSTER_ID) = ("C", "NOBODY"));
        Add<HeroMover>(scene, s => s.ID = "A");
        Add<HeroMover>(scene, s => (s.ID, s.SPOT_NAME) = ("B", "Nowhere"));
        Add<UnitCameraWorkController>(scene, s => (s.popup_name, s.ID, s.CameraID) = ("NoCamera", "A", "X"));
        Add<CameraPlayer>(scene, s => s.CameraID = "X");
        Add<CameraWorkController>(scene, s => s.popup_name = "NoCamera");
        Add<NpcMaker>(scene, s => (s.NPC_KEY, s.MONSTER_ID) = ("Guest", "NOBODY"));
        Add<NpcMover>(scene, s => s.NPC_KEY = "Guest");
        Add<DialogueGroupController>(scene, s => s.DIALOGUE = "NO_WORDS");
        Add<ShutterController>(scene, s => s.delayTime = 0.1f);

        Assert.Equal("ShutterController", Watch(scene, 30).Last());
        Play(1);
        Assert.False(IsHeldByServer);
        Assert.DoesNotContain(LogLines, line => line.Level == LogLevel.Exception);
    }

    // If no step waits, the scene ends before it is drawn for the first time.
    [Fact]
    public void A_long_chain_of_steps_that_wait_for_nothing_ends_at_once()
    {
        Enter("town");
        var scene = NewScene();
        for (var i = 0; i < 2000; i++)
            Add<MyUnitDisplayer>(scene);
        Watch(scene, 2);
        Play(1);
        Assert.Equal((false, 0), (IsHeldByServer, KBattleScript.cutsceneCount));
    }

    [Fact]
    public void Escape_skips_a_scene_once_and_closes_no_other_popup()
    {
        Enter("town");
        PopupManager.showConfirmPopup("먼저", "1");
        var (scene, units) = (NewScene(), ServerHero.Field.Units.Count);
        Add<HeroLoader>(scene, s => (s.ID, s.HERO_ID) = ("A", "DODAM"));
        Add<NpcMaker>(scene, s => (s.NPC_KEY, s.MONSTER_ID) = ("Guest", "MOB_CAPLING"), new(1, 0, -8));
        Add<ShutterController>(scene, s => s.delayTime = 100);
        Add<HeroCloser>(scene, s => s.ID = "A");
        Add<HeroCloser>(scene, s => s.ID = "A");
        Add<NpcClear>(scene, s => s.NPC_KEY = "Guest");
        PopupManager._showPopup(scene, scene.Name, true);
        Play(1);
        Assert.Equal(units + 1, ServerHero.Field.Units.Count);
        Hold(Key.Escape, 0.05);
        Play(0.5);
        Assert.False(scene.Alive());
        Assert.True(PopupManager.isPopupOn());
        Assert.Equal((false, units), (IsHeldByServer, ServerHero.Field.Units.Count));
        PopupManager.close();
    }
}
