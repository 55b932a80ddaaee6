using System.Diagnostics;
using System.Numerics;
using Larkfield.Tests.Engine;
using Larkfield.Tests.Scene;
using Larkfield.Tests.Screens;
using Larkfield.Tests.State;
using Larkfield.Tests.StaticData;
using vq;

namespace Larkfield.Tests.Units;

/// <summary>Base class for tests of units in a battle scene. Uses the game's own tables and models in a simplified
/// village, without a server or camera. Tests pass server messages to `Apply` and check the client's messages in
/// `Sent`. For tests with the HUD and camera, see `SceneTest`.</summary>
public abstract class FieldObjectTest : EngineTest
{
    protected const uint HeroId = 1000, MyPlayer = 1, MyCamp = 1, MonsterCamp = 2;
    protected const int Haram = 101, Capling = 2001, Barkbeast = 2002;

    protected readonly KBattleScript Scene;

    readonly RecordedLink link = new();
    uint lastId = HeroId;

    protected List<object> Sent => link.Sent;
    protected static BattleProvider Tables => BattleProvider.Current!;

    protected FieldObjectTest()
    {
        BuiltContent.Open();
        TestTables.UseContent();
        Session.vsession = new TestSession { userInfo = new() { USER_SEQ = MyPlayer } };
        new SceneObject("Hub").AddComponent<MainDataManager>();
        Step();   // Run a frame, in which `MainDataManager` creates the other managers.
        LevelSketch.Load(LevelSketch.Village);

        Scene = KBattleScript.s_instance = new SceneObject("Battle").AddComponent<KBattleScript>();
        Scene.data = new(Scene) { net = new() { tcp = link }, setupUI = true };
        Scene.broot = new SceneObject("broot").Transform;
        Scene.simulateRoot = new SceneObject("preview").Transform;
        Scene.fieldSetting = new("F_LarkField", Tables.GetFieldConfig("F_LarkField")!);
        Scene.playerId = MyPlayer;
        Scene.campIndex = MyCamp;
    }

    public override void Dispose()
    {
        Scene.data.fieldContext.setEnd();
        MainDataManager.Clear();
        Session.vsession = null;
        TestTables.Forget();
        base.Dispose();
        BuiltContent.Close();
    }

    /// <summary>Handles server messages. An exception in a handler makes the test fail, whereas the game's frame loop
    /// would only log it.</summary>
    protected void Apply(params IServerMessage[] messages)
    {
        foreach (var message in messages)
            Assert.True(Scene.switchType.Switch(message), $"{message.GetType().Name} has no handler");
    }

    protected ZUnitObject AddHero(float x = 2, float z = 2, Action<VMsgUnitInfo>? change = null) => Add(x, z, info =>
    {
        (info.ObjId, info.HERO_IDX, info.MOB_IDX) = (HeroId, Haram, 0);
        (info.PlayerId, info.USER_SEQ, info.CampIndex) = (MyPlayer, MyPlayer, MyCamp);
        change?.Invoke(info);
    });

    protected ZUnitObject AddPlayer(uint player, Action<VMsgUnitInfo>? change = null) => Add(3, 3, info =>
    {
        (info.HERO_IDX, info.MOB_IDX, info.PlayerId, info.USER_SEQ, info.CampIndex) = (Haram, 0, player, player, MyCamp);
        change?.Invoke(info);
    });

    /// <summary>Adds a monster and waits for its model. `change` can turn it into another kind of unit. Clears
    /// `Sent`.</summary>
    protected ZUnitObject Add(float x = 4, float z = 2, Action<VMsgUnitInfo>? change = null)
    {
        var info = Monster(x, z);
        change?.Invoke(info);
        Apply(info);
        var unit = (ZUnitObject)Scene.data.vobjects[info.ObjId];
        if (info.SHOW_ALWAYS)
            Until(() => unit.isRealized);
        Step();
        Sent.Clear();
        return unit;
    }

    protected VMsgUnitInfo Monster(float x, float z) => new()
    {
        ObjId = ++lastId,
        Name = "이름",
        HERO_IDX = Capling,
        MOB_IDX = Capling,
        CampIndex = MonsterCamp,
        SHOW_ALWAYS = true,
        PosL = At(x, z),
        Stats = new() { [Stat("HP")] = 80_000, [Stat("HP_MAX")] = 100_000, [Stat("F_MOVE_SPEED")] = 4000 },
    };

    /// <summary>Runs frames with a duration of zero until the condition is true, for example while models
    /// load.</summary>
    protected static void Until(Func<bool> isSo)
    {
        for (var since = Stopwatch.GetTimestamp(); !isSo();)
        {
            Assert.True(Stopwatch.GetElapsedTime(since) < Patience.Limit, "It didn't happen");
            Step(1, 0);
        }
    }

    protected void SetStat(ZUnitObject unit, string name, long milliValue)
        => Apply(new VMsgStatChanged { ObjId = unit.getId, StatId = Stat(name), Value = milliValue });

    protected void Aim(ZUnitObject unit, ZUnitObject? target)
        => Apply(new VMsgUnitTarget { ObjectId = unit.getId, TargetId = target?.getId ?? 0 });

    protected static ushort Stat(string name) => Tables.statNameToStatNo[name];

    protected static GPoint Point(float x, float z, float y = 0) => new(new Vector3(x, y, z));

    protected static PosInfo At(float x, float z, short dAngle = 0) => new() { Point = Point(x, z), DAngle = dAngle };

    protected static MilliSeconds Ms(uint milliseconds) => new() { milliSeconds = milliseconds };

    /// <summary>Returns the id of an asset in network messages.</summary>
    protected static ushort Asset(string name) => (ushort)Enumerable.Range(1, Tables.MapPrefab2.Length)
        .First(id => Tables.MapPrefab2[id - 1].GetHexCode() == ContentBuilder.BattleTables.KeyOf(name));

    /// <summary>Returns the number by which network messages refer to this text, such as the name of a
    /// template.</summary>
    protected static ushort Text(string text)
        => (ushort)Enumerable.Range(1, 999).First(id => BattleProvider.GetPivotString((uint)id) == text);

    /// <summary>Returns the active copies of a template.</summary>
    protected static List<SceneObject> Copies(string template)
        => [.. World.FindComponents<Transform>(false).Select(t => t.Object).Where(o => o.Name == template)];

    protected static void Near(Vector3 expected, Vector3 actual, float tolerance = 0.06f)
        => Assert.True(Vector3.Distance(expected, actual) <= tolerance, $"{actual}, not {expected}");
}
