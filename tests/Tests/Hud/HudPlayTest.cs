using System.Numerics;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Hud;

/// <summary>The field's HUD in a real fight against the local world, drawn into build/pictures.</summary>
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

    /// <summary>Puts the hero in front of a monster of this kind and lets him aim at it.</summary>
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
