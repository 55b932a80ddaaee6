using System.Numerics;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Hud;

/// <summary>Base class for tests of the HUD in a real battle against the local server. Screenshots go to
/// build/pictures.</summary>
public abstract class HudPlayTest : PlayTest
{
    protected const int Capling = 2001;
    protected const string Root = "UI Root (Battle)/", Status = Root + "BattleMode/TopLeft/Status/",
        Target = Root + "Field/TopCenter/Target/", Skills = Root + "Field/BottomRight/SkillButtonLayer/";

    protected HudPlayTest() : base(draws: true) { }

    protected static void Picture(string name) => Save(name);

    protected static ZUnitObject Hero => KBattleScript.getSelectedUnitObject()!;

    protected static T Get<T>(string path) where T : class => Shown(path)!.GetComponent<T>()!;

    protected static ZUnitObject OnClient(Unit unit) => (ZUnitObject)KBattleScript.getObjectById(unit.Id)!;

    /// <summary>Places the hero in front of a monster of this kind and targets it.</summary>
    protected MonsterUnit Face(int mobIdx, float distance = 2.5f, float aside = 0.8f)
    {
        var monster = Nearest(mobIdx);
        var camera = KBattleScript.s_instance!.mainCamera!.Transform;
        var ahead = Vector3.Normalize(camera.Forward with { Y = 0 });
        ServerHero.Place(monster.Position - ahead * distance - camera.Right * aside, ServerHero.Heading);
        Play(1);
        PlayUntil(() => KBattleScript.getObjectById(monster.Id) is ZUnitObject { isRealized: true }, "monster");
        KBattleScript.s_instance.OnClickUnit2(OnClient(monster));
        Play(0.3);
        return monster;
    }

    protected void Tap(Key key) => Hold(key, 0.05);
}
