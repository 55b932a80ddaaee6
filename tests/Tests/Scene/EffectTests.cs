using System.Numerics;
using Larkfield.ContentBuilder;
using Larkfield.Tests.Screens;
using vq;

namespace Larkfield.Tests.Scene;

/// <summary>An effect preset that only records the contexts with which it was invoked.</summary>
public sealed class NotedPreset : CSkillPreset
{
    public static readonly List<IXContext> Runs = [];

    public EffectShowOption shows = EffectShowOption.ALWAYS;
    public bool linked;

    public override EffectShowOption showOption => shows;
    public override bool IsLinkDuration => linked;
    public override void OnInvoke(IXShortcutProvider pri, IDisplayObject go, IXContext context) => Runs.Add(context);
}

public sealed class EffectTests : SceneTest
{
    const uint First = 5000;

    protected override string[] FieldAssets =>
    [
        """<Layout name="Spark"><ParticleSystem /></Layout>""",
        """<Layout name="Beam"><ParticleSystem /></Layout>""",
        """<Layout name="Brief"><NotedPreset /></Layout>""",
        """<Layout name="Lasting"><NotedPreset linked="true" /></Layout>""",
        """<Layout name="Private"><NotedPreset linked="true" shows="SELECTED" /></Layout>""",
        """<Layout name="Close"><CameraKeyExPreset><cameraOption distance="2" rotation="-10 180 0" /></CameraKeyExPreset></Layout>""",
    ];

    public EffectTests()
    {
        NotedPreset.Runs.Clear();
        Enter();
    }

    VMsgOpenEffect Spark(uint id, ZUnitObject? by = null) => new()
    {
        EffectId = id, CasterId = (by ?? Hero).getId, ObjId = (by ?? Hero).getId, Prefab = Asset("Spark"),
    };

    static VMsgCloseEffect Close(uint id) => new() { EffectId = id };

    [Fact]
    public void An_effect_follows_its_unit_or_stays_behind_turned_as_the_server_says()
    {
        var standing = Spark(First + 1);
        (standing.Prefab, standing.Independent, standing.DAngle) = (Asset("Beam"), true, 0);
        Receive(Spark(First), standing,
            new VMsgOpenStaticEffect { EffectId = First + 2, Prefab = Asset("Beam"), Point = At(25, 35).Point });
        Hold(Key.W, 0.5);

        Near(Hero.FindPivot2("").position, Copies("Spark").Single().Transform.Position);
        var beams = Copies("Beam").ConvertAll(beam => beam.Transform);
        Near(new(20, 0, 30), beams[0].Position with { Y = 0 });
        Near(Vector3.UnitX, beams[0].Forward);
        Near(new(25, 0, 35), beams[1].Position);

        Receive(Close(First), Close(First + 1), Close(First + 2), Close(First + 3));
        Assert.Empty(Copies("Spark").Concat(Copies("Beam")));
    }

    [Fact]
    public void A_template_says_which_effect_is_shown_where()
    {
        var template = Tables.GetEffectTempalte(1)!;
        (template.PREFAB, template.EFFECT_AT, template.AS_TARGET_CHILD) = (Asset("Spark"), Pivot("Pivot_Top"), true);
        Receive(new VMsgOpenEffectTemplate { EffectId = First, CasterId = HeroId, ObjId = HeroId, TemplateId = 1 },
            new VMsgOpenEffectTemplate { EffectId = First + 1, CasterId = HeroId, ObjId = HeroId, TemplateId = 9999 });
        Hold(Key.W, 0.3);

        Near(Hero.FindPivot2("Pivot_Top").position, Copies("Spark").Single().Transform.Position);
    }

    [Fact]
    public void A_marker_replaces_the_one_of_its_id()
    {
        var warning = (ushort)Enumerable.Range(1, Tables.MapPrefab2.Length)
            .First(id => KBattleScript.GetTemplate((ushort)id).OrNull()?.Name == "WarnCircle");
        VMsgOpenAreaClientEffect Marker(float x) => new()
        {
            EffectId = First, CasterId = HeroId, Prefab = warning, Point = At(x, 33).Point, Radius = 2000, Duration = new(9000),
        };
        Receive(Marker(18), Marker(24));
        Play(1);
        Assert.Equal(24, World.FindComponents<GroundProjector>().Single().Transform.Position.X, 0.01f);

        Receive(Close(First));
        Play(1);
        Assert.Empty(World.FindComponents<GroundProjector>());
    }

    [Fact]
    public void A_second_effect_under_one_id_is_refused_and_leaves_nothing_behind()
    {
        Receive(Spark(First), Spark(First));
        Assert.Single(Copies("Spark"));
        Assert.Contains($"InvalidOperationException: Effect {First} is open already", Errors);

        Receive(Close(First));
        Assert.Empty(Copies("Spark"));
    }

    [Fact]
    public void Effects_of_others_wait_for_their_asset_and_obey_the_option()
    {
        ZUnitObject monster = AddMonster(22, 33), boss = AddMonster(18, 35, Barkbeast);
        Receive(Spark(First, monster), Spark(First + 1, monster));
        Assert.Empty(Copies("Spark"));   // The effect doesn't appear yet, because its asset is still loading.
        Step();
        Receive(Spark(First + 2, monster));
        Assert.Single(Copies("Spark"));

        GraphicOptionSetter.GetOption(GameOptionController.SHOW_OTHER_EFFECT).setVal(0);
        var forAll = Spark(First + 4, monster);
        forAll.ShowOption = (byte)EffectShowOption.ALWAYS;
        Receive(Spark(First + 3, monster), forAll, Spark(First + 5, boss), Spark(First + 6));
        Assert.Equal([First + 2, First + 4, First + 5, First + 6], Field.data.effects2.Keys.Order());
    }

    [Fact]
    public void Effects_of_companions_and_flashes_of_blows_that_are_not_the_hero_s_are_faint_while_he_fights()
    {
        KBattleScript.worldParam.GetPrefabCached(Asset("Spark"), true);
        var monster = AddMonster(22, 33);
        ZUnitObject friend = Add(21, 33, info => info.SHOW_ALWAYS = true),
            rival = Add(21, 34, info => (info.SHOW_ALWAYS, info.CampIndex) = (true, MonsterCamp));
        StepUntil(() => friend.isRealized && rival.isRealized);
        Assert.Equal(1, StrengthOf(friend, monster));

        Hero.SetBattleMode(true);
        Assert.Equal([0.4f, 0.4f, 0.4f], [StrengthOf(friend, monster), StrengthOf(friend, friend), StrengthOf(friend, null)]);
        Assert.Equal([1, 1, 1, 1],
            [StrengthOf(friend, Hero), StrengthOf(Hero, monster), StrengthOf(rival, friend), StrengthOf(monster, friend)]);
        Assert.Equal([0.4f, 0.4f, 1, 1], [StrengthOf(monster, Hero, isHit: true), StrengthOf(rival, friend, isHit: true),
            StrengthOf(Hero, monster, isHit: true), StrengthOf(monster, monster, isHit: true)]);

        float StrengthOf(ZUnitObject caster, ZUnitObject? receiver, bool isHit = false)
        {
            Receive(receiver == null
                ? new VMsgOpenStaticEffect { EffectId = First, ObjId = caster.getId, Prefab = Asset("Spark"), Point = At(22, 33).Point }
                : new VMsgOpenEffect
                {
                    EffectId = First, CasterId = caster.getId, ObjId = receiver.getId, Prefab = Asset("Spark"), Independent = isHit
                });
            var strength = Copies("Spark").Single().GetComponent<ParticleSystem>()!.strength;
            Receive(Close(First));
            return strength;
        }
    }

    [Fact]
    public void The_linked_presets_of_one_message_end_together()
    {
        var boss = AddMonster(18, 35, Barkbeast);
        ushort brief = Asset("Brief"), lasting = Asset("Lasting"), own = Asset("Private");
        Receive(
            new VMsgOpenClientEffect { EffectId = First, CasterId = boss.getId, ObjId = HeroId, Prefab = own },
            new VMsgOpenClientEffect2 { EffectId = First + 1, CasterId = HeroId, ObjId = HeroId, Prefab1 = brief },
            new VMsgOpenClientEffect3
            {
                EffectId = First + 2, CasterId = HeroId, ObjId = boss.getId, Prefab1 = brief, Prefab2 = lasting, Prefab3 = own,
            },
            new VMsgOpenClientEffect4 { EffectId = First + 3, CasterId = boss.getId, ObjId = HeroId, Prefab4 = lasting });
        Assert.Equal([First + 2, First + 3], Field.data.effects2.Keys.Order());

        Receive(Close(First + 2));
        Assert.Equal([false, false, true, true, false], NotedPreset.Runs.Select(run => run.isEnd));
    }

    [Fact]
    public void A_tether_reaches_as_far_as_the_server_says()
    {
        var monster = AddMonster(20, 34);
        KBattleScript.worldParam.GetPrefabCached(Asset("Beam"), true);
        Receive(new VMsgThreadEffect
        {
            ObjId = 2000, Prefab = Asset("Beam"), Source = HeroId, Target = monster.getId, HeadRatio = 255
        });
        Step();
        var beam = Copies("Beam").Single();
        var whole = beam.GetComponent<ParticleSystem>()!.lengthScale;
        Assert.True(whole > 0);

        Receive(new VMsgThreadEffectUpdate { ObjId = 2000, HeadRatio = 255, TailRatio = 204 });
        Step();
        Assert.Equal(whole / 5, beam.GetComponent<ParticleSystem>()!.lengthScale, 0.01f);
        Receive(new VMsgObjectDestroyed { ObjectId = 2000 });
        Assert.False(beam.Alive());
    }

    [Fact]
    public void The_server_leads_the_camera_for_the_own_heros_skill_only()
    {
        var other = Add(22, 33);
        VMsgSetCameraOption CloseUp(uint id, uint unit)
            => new()
            {
                EffId = id, ObjId = unit, Items =
                [
                    new() { CAMERA = Asset("Close"), DURATION = 0.2f }, new() { CAMERA = Asset("Close"), DURATION = 9 }
                ]
            };
        Receive(CloseUp(First, other.getId));
        Assert.Null(Field.camCon!.itCameraWalk);

        Receive(CloseUp(First + 1, HeroId));
        Play(0.5);
        Assert.Equal(2, Field.camCon.currentCIR.distance, 0.01f);

        Receive(Close(First + 1), new VMsgCameraFix(), new VMsgCameraRotFix { DAnglePerSec = 900, ToDAngle = -450 });
        Assert.Equal(Hero.currentCameraParam!.distance, Field.camCon.currentCIR.distance, 0.01f);
        Assert.Equal((90, -45), (Field.camCon.changeRotYSpeed, Field.camCon.changeRotToY));
    }

    [Theory, InlineData("1001", 1), InlineData("", 0), InlineData("-1", 0), InlineData("4242", 0)]
    public void A_reward_pops_up_over_its_source_only(string source, int expected)
    {
        AddMonster(22, 33);
        KBattleScript.StartUnitEff("DropGold", 12, source);
        Assert.Equal(expected, World.FindComponents<RewardPopParam>().Count(pop => pop.value == 12 && pop.unit == Hero));

        Play(5);
        Assert.Empty(World.FindComponents<RewardPopParam>(includeInactive: true));
    }

    [Fact]
    public void Every_asset_that_the_tables_name_is_in_the_bundle()
    {
        var missing = Tables.MapPrefab2.Where((_, index) => !KBattleScript.GetTemplate((ushort)(index + 1)).Alive())
            .Select(key => key.GetHexCode()).ToHashSet();
        var words = Directory.GetFiles(Path.Combine(BuiltContent.Root, "content", "tables"), "*.csv", SearchOption.AllDirectories)
            .SelectMany(file => File.ReadAllText(file).Split([',', ' ', ':', '\n'])).Distinct();
        Assert.True(missing.Count == 0,
            "content/res lacks " + string.Join(", ", words.Where(word => missing.Contains(BattleTables.KeyOf(word)))));
    }

    [Fact]
    public void The_cache_drops_the_effects_that_a_new_level_has_not_used()
    {
        var assets = KBattleScript.worldParam;
        assets.GetPrefabCached(Asset("Spark"), true);
        assets.GetPrefabCached(Asset("Beam"), true);
        WorldParams.s_fieldLoadNo++;
        assets.LockPrefab(Asset("Beam"));
        assets.FreePrefabs();

        Assert.Null(assets.GetPrefab<SceneObject>(Asset("Spark"), true, false));
        Assert.NotNull(assets.GetPrefab<SceneObject>(Asset("Beam"), true, false));
        Assert.Null(assets.GetPrefab<SceneObject>(ushort.MaxValue, true, true));
        Assert.Null(assets.GetCameraOption(Asset("Beam")));
    }
}
