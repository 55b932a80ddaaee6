using System.Numerics;
using System.Text;
using Larkfield.Tests.Engine;
using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;
using vq;

namespace Larkfield.Tests.Scene;

/// <summary>Base class of tests for the battle scene, with the game's own tables, HUD, camera and characters on a
/// simple level. The test acts as the server: `Receive` passes messages to the scene, and `Sent` returns what the scene
/// has sent. The level is flat and 60 x 40 metres large. It has a wall along x = 30 that ends at z = 30.</summary>
public abstract class SceneTest : GameTest
{
    protected const uint HeroId = 1000, MyPlayer = 1, MyCamp = 1, MonsterCamp = 2;
    protected const int Town = 1001, Meadow = 1002, Haram = 101, Capling = 2001, Barkbeast = 2002;

    const string Level = """
        <Scene name="Level">
          <Object name="Main Camera"><Camera /><Object name="Ears"><AudioListener /></Object></Object>
          <Object name="MapSettingController"><MapSettingController CameraFar="500" /></Object>
          <Object name="Ground"><NavGround /></Object>
        </Scene>
        """;

    readonly Dictionary<string, ushort> ownAssets = [];
    uint lastId = HeroId;

    private protected RecordedLink Link { get; private set; } = new();

    protected static KBattleScript Field => KBattleScript.s_instance!;
    protected static ZUnitObject Hero => Field.data.selectedUnitObject!;
    protected static BattleProvider Tables => BattleProvider.Current!;

    /// <summary>The XML of additional layouts that the test needs, such as effects that the server's messages
    /// name.</summary>
    protected virtual string[] FieldAssets => [];

    protected SceneTest()
    {
        TestTables.UseContent();
        MainDataProvider.instance!.Object.GetOrAddComponent<DontDestroyObject>();
        MainDataManager.instance!.IsLoadedUIDefault = true;
        MainDataManager.unitMgr!.MAIN_UNIT = new(Haram) { HERO_IDX = Haram };
        CameraControl.LoadOptions();
        BuiltContent.OpenUnits([.. FieldAssets.SelectMany(AddAsset)]);
        var screens = Scenes.Source!;
        Scenes.Source = name => name.StartsWith("UI_", StringComparison.Ordinal) ? screens(name) : BuildLevel();
    }

    /// <summary>Finds a template among the layout files, or else among the built assets, such as characters.</summary>
    public override SceneObject? FindTemplate(string name)
        => base.FindTemplate(name).OrNull() ?? VLAssetManager.Load<SceneObject>(VLAssetManager.RES, name);

    List<SceneObject> BuildLevel()
    {
        var objects = LayoutBuilder.BuildScene(new("level.xml", Level), this);
        objects[^1].GetComponent<NavGround>()!.Mesh = LevelSketch.Village;
        return objects;
    }

    IEnumerable<BundledFile> AddAsset(string layout)
    {
        var name = new LayoutFile("test.xml", layout).Name;
        var key = new hex128 { b = (ulong)ownAssets.Count + 1 };
        Tables.MapPrefab2 = [.. Tables.MapPrefab2, key];
        ownAssets[name] = (ushort)Tables.MapPrefab2.Length;
        var linker = $"""<Data name="{key.GetHexCode()}"><MarshalObjectLinker obj="@{name}" /></Data>""";
        yield return new(name + ".xml", "layout", Encoding.UTF8.GetBytes(layout));
        yield return new(key.GetHexCode() + ".xml", "data", Encoding.UTF8.GetBytes(linker));
    }

    // --- Acting as the server

    /// <summary>Starts the battle scene, up to the point where the server would send its first message.</summary>
    protected void Connect(int stage = Meadow)
    {
        MainDataManager.areaNpcMgr!.CURRENT_STAGE = MainDataProvider.getStageProvider()!.getInfo(stage);
        MainDataManager.BattleServerId = 1;
        KBattleNetConnect.TestLink = Link = new();
        KBattleScript.BeginBattle(false);
    }

    /// <summary>Makes the client receive the server's first messages. The hero is at (20, 30) and faces
    /// north.</summary>
    protected static void Welcome(string? field = null) => Receive(
        new VMsgPlayerId { PlayerId = MyPlayer, CampIndex = MyCamp },
        new VMsgLoadLevel { FieldName = field ?? MainDataManager.areaNpcMgr!.CURRENT_STAGE!.FIELD_NAME },
        Player(HeroId, MyPlayer, 20, 30),
        new VMsgSetupUI());

    /// <summary>Enters a stage, and waits until the player can control the hero and the camera has stopped
    /// moving.</summary>
    protected void Enter(int stage = Meadow)
    {
        Connect(stage);
        Welcome();
        StepUntil(() => !KBattleScript.GetLandingStatus());
        AnswerHolds();
        Field.camCon!.CancelCameraWalk();
        Field.camCon.instantSet = true;
        Step(2);
        Link.Sent.Clear();
    }

    protected void AnswerHolds()
    {
        foreach (var call in Server.Open.Where(call => call.StartsWith("match.", StringComparison.Ordinal)))
            Server.Answer(call);
    }

    protected static void Receive(params object?[] messages)
    {
        foreach (var message in messages)
            Field.data.net!.Receive(message);
        Step();
    }

    protected List<T> Sent<T>() => [.. Link.Sent.OfType<T>()];

    protected static VMsgUnitInfo Player(uint id, uint player, float x, float z) => new()
    {
        ObjId = id, PlayerId = player, USER_SEQ = player, CampIndex = MyCamp, HERO_IDX = Haram, Name = "종달새",
        PosL = At(x, z, 900),
        Stats = new() { [Stat("HP")] = 80_000, [Stat("HP_MAX")] = 100_000, [Stat("F_MOVE_SPEED")] = 5000 },
    };

    /// <summary>Adds another player of the hero's camp. `change` can turn it into a different unit.</summary>
    protected ZUnitObject Add(float x, float z, Action<VMsgUnitInfo>? change = null)
    {
        var info = Player(++lastId, lastId, x, z);
        change?.Invoke(info);
        Receive(info);
        return (ZUnitObject)Field.data.vobjects[info.ObjId];
    }

    /// <summary>Adds a monster, and waits until its model is visible.</summary>
    protected ZUnitObject AddMonster(float x, float z, int kind = Capling, Action<VMsgUnitInfo>? change = null)
    {
        var monster = Add(x, z, info =>
        {
            (info.PlayerId, info.USER_SEQ, info.CampIndex, info.SHOW_ALWAYS) = (0, 0, MonsterCamp, true);
            info.HERO_IDX = info.MOB_IDX = kind;
            info.Stats![Stat("B_MON")] = kind == Barkbeast ? 1000 : 0;
            change?.Invoke(info);
        });
        StepUntil(() => monster.isRealized);
        Step();
        return monster;
    }

    protected static ushort Stat(string name) => Tables.statNameToStatNo[name];
    protected static PosInfo At(float x, float z, short dAngle = 0) => new(new GPoint(new Vector3(x, 0, z)), dAngle);

    /// <summary>Returns the id that messages use for a field asset.</summary>
    protected ushort Asset(string name) => ownAssets[name];

    /// <summary>Returns the id that server messages use for the name of a pivot, a point on a model.</summary>
    protected static ushort Pivot(string name)
        => (ushort)Enumerable.Range(1, 999).First(id => BattleProvider.GetPivotString((uint)id) == name);

    // --- Letting time pass, and pressing keys as a player does

    protected static void Play(double seconds) => Step((int)Math.Round(seconds * 60));

    protected static void Down(Key key) => Input.Post(new(InputKind.KeyDown, Key: key));
    protected static void Up(Key key) => Input.Post(new(InputKind.KeyUp, Key: key));

    protected static void Hold(Key key, double seconds)
    {
        Down(key);
        Play(seconds);
        Up(key);
        Step();
    }

    /// <summary>Returns the pixel of a position, measured slightly above the ground.</summary>
    protected static Vector2 PixelOf(Vector3 place)
        => Field.mainCamera!.WorldToScreen(place + new Vector3(0, 0.4f, 0)).AsVector2();

    /// <summary>Clicks, and then runs the two frames that the game needs to recognise the click as a tap.</summary>
    protected static void Tap(Vector2 pixel)
    {
        Click(pixel);
        Step(2);
    }

    /// <summary>Returns all visible instances of a template.</summary>
    protected static List<SceneObject> Copies(string template)
        => [.. World.FindComponents<Transform>().Select(t => t.Object).Where(o => o.Name == template)];

    protected static void Near(Vector3 expected, Vector3 actual, float tolerance = 0.05f)
        => Assert.True(Vector3.Distance(expected, actual) <= tolerance, $"{actual}, not {expected}");
}
