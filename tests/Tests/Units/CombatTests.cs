/*
 * Checks what damage, kill, casting and debug messages do on the client. The tests pass messages
 * to Apply, which handles them at once without a frame, and read the result from units, scene
 * objects, static fields or log files.
 */
using vq;

namespace Larkfield.Tests.Units;

public class CombatTests : FieldObjectTest
{
    [Fact]
    public void A_hit_without_a_template_does_not_count_for_revenge()
    {
        ZUnitObject hero = AddHero(), monster = Add();
        Apply(new VMsgDamaged { ObjId = hero.getId, CasterId = monster.getId });
        Assert.False(KBattleScript.hitByVQ);
    }

    [Fact]
    public void A_job_can_ask_that_the_ring_goes_with_its_first_hit()
    {
        ZUnitObject hero = AddHero(), monster = Add();
        Aim(hero, monster);
        hero.jobConfigSet.CLEAR_TARGETING_EFFECT_ON_ATTACK = true;
        // Caster 7 is not the hero, so the ring stays. The hero's own hit then removes it,
        // although the monster remains the main target.
        foreach (var (caster, rings) in ((uint, int)[])[(7, 1), (HeroId, 0)])
        {
            Apply(new VMsgDamaged { ObjId = monster.getId, CasterId = caster, Prefab = Asset("DamageText") });
            Assert.Equal(rings, Copies("TargetRingLook").Count);
        }
        Assert.True(monster.IsMainTargetted());
    }

    [Fact]
    public void A_kill_is_a_point_for_the_boss_of_the_killer_s_camp()
    {
        var boss = Add(change: info => info.HERO_IDX = info.MOB_IDX = Barkbeast);
        // The boss belongs to MonsterCamp by default, so the first message counts for it and the
        // second does not.
        Apply(new VMsgKillingSpree { KillerCamp = (int)MonsterCamp }, new VMsgKillingSpree { KillerCamp = (int)MyCamp });
        Assert.Equal(1, boss.POINT.value);
    }

    [Fact]
    public void The_casting_bars_show_a_cast_s_text_and_how_it_ended()
    {
        var look = new SceneObject();
        look.AddComponent<Label>();
        var label = look.AddComponent<XUICastingText>();
        var bar = new SceneObject().AddComponent<XUICasting>();
        // Messages refer to a template by the number of its name, so templateName must equal the
        // text that is looked up for them below.
        bar.templates = [new() { templateName = "CastingBar", template = look }];
        Scene.uiCache.castings = [bar];
        MainDataProvider.getNpcProvider()!.getInfo(3001)!.CASTING_MSG = "묻는 중";
        var template = Text("CastingBar");

        (IServerMessage Message, string Text)[] steps =
        [
            (new VMsgCastingStart { EffId = 1, CastingTemplate = template, Text = "별비" }, "별비"),
            (new VMsgCastingStart { EffId = 2, Text = "틀 없음" }, "별비"),
            (new VMsgCastingDone { EffId = 1, Text = "끝" }, "끝"),
            (new VMsgCastingCanceled { EffId = 1, Text = "끊김" }, "끊김"),
            (new VMsgNpcCastingStart { EffId = 3, CastingTemplate = template, NpcIdx = 3001 }, "묻는 중"),
            (new VMsgNpcCastingStart { EffId = 4, CastingTemplate = template, NpcIdx = 7 }, "묻는 중"),
            (new VMsgNpcCastingDone { EffId = 3 }, "완료 중..."),
            (new VMsgNpcCastingCanceled { EffId = 3 }, "취소 중..."),
        ];
        // The steps share one label, so their order matters: the start without a template and the
        // one with NpcIdx 7 leave the previous text in place.
        foreach (var (message, text) in steps)
        {
            Apply(message);
            Assert.Equal(text, label.text);
        }
    }

    [Fact]
    public void The_server_sets_the_longest_delay()
    {
        // The value 50 becomes 50,000. The empty message and the other code must leave that result
        // alone.
        Apply(new VMsgDebugMsg { Code = "DELAY", Msg = [50] }, new VMsgDebugMsg { Code = "DELAY", Msg = [] },
            new VMsgDebugMsg { Code = "OTHER", Msg = [1] }, new VMsgDebugArea());
        Assert.Equal(50_000, KBattleNetConnect.MAX_DELAY);
        // The field is static, so later tests would otherwise see the changed value.
        KBattleNetConnect.MAX_DELAY = KBattleNetConnect.DefaultMaxDelay;
    }

    [Fact]
    public void The_damage_log_goes_into_the_player_s_folder_with_healing_apart()
    {
        var folder = Directory.CreateTempSubdirectory();
        KeyValueStore.Open(folder.FullName);
        Apply(new VMsgDebugDPS
        {
            DPS =
            [
                new() { Tick = 500, SkillGUID = 10102, Dmg = 70, Aggro = 9 },
                new() { Tick = 530, SkillGUID = 7, Dmg = 20, Aggro = -1 },
            ],
        });
        KeyValueStore.Open(null);

        string[] Lines(string pattern) => File.ReadAllLines(Assert.Single(folder.GetFiles(pattern)).FullName);
        // Times count from the first entry, so 530 - 500 gives 30 even in the other file. Skill 7
        // is written with its GUID in place of a name.
        Assert.Equal([$"0,{MainDataProvider.getHeroSkillProvider()!.getInfo(10102)!.SKILL_NAME},70, 9"], Lines("dps-*.csv"));
        Assert.Equal(["30,??GUID=7,20, -1"], Lines("hps-*.csv"));
        folder.Delete(recursive: true);
    }
}
