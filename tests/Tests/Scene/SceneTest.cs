using System.Numerics;
using System.Text;
using Larkfield.Tests.Engine;
using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;
using vq;

namespace Larkfield.Tests.Scene;

/// <summary>The battle scene with the game's own tables, HUD, camera and figures on a sketched level, and the test as
/// its server: `Receive` hands it messages as the connection does, and `Sent` is what it has sent. The level is flat,
/// 60 by 40 metres, with a wall along x = 30 that ends at z = 30.</summary>
public abstract class SceneTest : GameTest
{
    protected const uint HeroId = 1000, MyPlayer = 1, MyCamp = 1, MonsterCamp = 2;
    protected const int Town = 1001, Meadow = 1002, Haram = 101, Capling = 2001, Barkbeast = 2002;

    const string Level = """
        <Scene name="Level">
          <Object name="Main Camera"><Camera /></Object>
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

    /// <summary>Layouts of the test's own, which messages can name through `Asset`.</summary>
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

    /// <summary>Figures and shapes have no layout in the sources.</summary>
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

    // --- The server's side

    /// <summary>Up to the moment at which the server would begin to talk.</summary>
    protected void Connect(int stage = Meadow)
    {
        MainDataManager.areaNpcMgr!.CURRENT_STAGE = MainDataProvider.getStageProvider()!.getInfo(stage);
        MainDataManager.BattleServerId = 1;
        KBattleNetConnect.TestLink = Link = new();
        KBattleScript.BeginBattle(false);
    }

    /// <summary>The server's first messages, with the hero at (20, 30), facing north.</summary>
    protected static void Welcome(string? field = null) => Receive(
        new VMsgPlayerId { PlayerId = MyPlayer, CampIndex = MyCamp },
        new VMsgLoadLevel { FieldName = field ?? MainDataManager.areaNpcMgr!.CURRENT_STAGE!.FIELD_NAME },
        Player(HeroId, MyPlayer, 20, 30),
        new VMsgSetupUI());

    /// <summary>Returns when the hero can be steered and the camera is at rest.</summary>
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

    /// <summary>Another player of the hero's camp, unless `change` makes something else of it.</summary>
    protected ZUnitObject Add(float x, float z, Action<VMsgUnitInfo>? change = null)
    {
        var info = Player(++lastId, lastId, x, z);
        change?.Invoke(info);
        Receive(info);
        return (ZUnitObject)Field.data.vobjects[info.ObjId];
    }

    /// <summary>Returns when its model is on show.</summary>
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

    /// <summary>The id by which messages name a field asset.</summary>
    protected ushort Asset(string name) => ownAssets[name];

    /// <summary>The id by which messages name a pivot or another text.</summary>
    protected static ushort Pivot(string name)
        => (ushort)Enumerable.Range(1, 999).First(id => BattleProvider.GetPivotString((uint)id) == name);

    // --- The player's side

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

    /// <summary>The pixel of a place a little above the ground.</summary>
    protected static Vector2 PixelOf(Vector3 place)
        => Field.mainCamera!.WorldToScreen(place + new Vector3(0, 0.4f, 0)).AsVector2();

    /// <summary>A click, and the frames in which it becomes a tap.</summary>
    protected static void Tap(Vector2 pixel)
    {
        Click(pixel);
        Step(2);
    }

    /// <summary>The copies of a template that are on show.</summary>
    protected static List<SceneObject> Copies(string template)
        => [.. World.FindComponents<Transform>().Select(t => t.Object).Where(o => o.Name == template)];

    protected static void Near(Vector3 expected, Vector3 actual, float tolerance = 0.05f)
        => Assert.True(Vector3.Distance(expected, actual) <= tolerance, $"{actual}, not {expected}");
}
