using Larkfield.LocalWorld;
using vq;

namespace Larkfield.Tests.Scene;

public sealed class PreviewTests : SceneTest
{
    protected override string[] FieldAssets => ["""<Layout name="Spark"><ParticleSystem /></Layout>"""];

    Transform stage = null!;
    ZManagedUnitGameObject figure = null!;

    // Shows a hero in the same way as a hero screen.
    void ShowFigure(int hero = Haram)
    {
        stage = new SceneObject("Stage").Transform;
        figure = ZManagedUnitGameObject.CreateUnitDisplay("Hero", hero, [], stage, VLObjectManagerDummy.instance_battle);
        StepUntil(() => figure.IsRealized);
    }

    static byte[] Bytes(params IServerMessage[] messages)
        => [.. messages.SelectMany(message => new ServerMessages().Rare(message).ToArray())];

    VMsgOpenEffect Spark(uint id, uint unit = 1)
        => new() { EffectId = id, CasterId = unit, ObjId = unit, Prefab = Asset("Spark") };

    [Fact]
    public void Every_recorded_skill_plays_around_the_figure_without_a_battle_and_gives_it_back()
    {
        foreach (var hero in (int[])[101, 102, 103])
        {
            ShowFigure(hero);
            (stage.Position, stage.LocalEuler) = (new(160, -400, 0), new(0, 150, 0));
            foreach (var skill in (int[])[1, 2, 3, 5])
            {
                var states = new HashSet<int>();
                KBattleScript.SetSimulObject2(stage, figure, hero, hero * 100 + skill);
                for (var frame = 0; !KBattleScript.IsSimulateEnd(); frame++)
                {
                    Assert.True(frame < 300);
                    Step(1, 0.03);
                    states.Add(figure.lastAnimState);
                    Assert.All(stage.Object.Children, part => Assert.InRange(part.Transform.LocalPosition.Length(), 0, 20));
                }
                Assert.Contains(Animator.StringToHash($"Skill_{skill}"), states);
                Assert.Empty(Field.data.vobjects);
                Assert.Empty(Field.data.effects2);
                Assert.True(figure.IsRealized);
            }
        }
    }

    [Fact]
    public void A_preview_is_paced_skips_blocks_and_leaves_a_live_field_alone()
    {
        Enter();
        Add(22, 33, info => info.ObjId = 100);
        Receive(Spark(100, HeroId));
        ShowFigure();
        byte[] block = [0, 2, 0, 0, 0, 7, 7];
        Field.StartPreview(stage, figure, [.. Bytes(Spark(2), new VMsgSimulateUnit(), new VMsgSimulateEffect()), .. block,
            .. Bytes(new VMsgTimeElapsed2 { Elapsed = 500 }, Spark(99))]);
        int OnStage() => Copies("Spark").Count(spark => spark.Layer == MotiveConst.LAYER_UI_UNIT);

        Play(0.4);
        Assert.Equal(1, OnStage());
        Play(1);
        Assert.Equal((2, false), (OnStage(), KBattleScript.IsSimulateEnd()));
        Play(0.2);
        Assert.Equal((0, true), (OnStage(), KBattleScript.IsSimulateEnd()));
        Assert.Equal([100u], Field.data.effects2.Keys);
        Assert.Equal([100u, HeroId], Field.data.vobjects.Keys.Order());
    }

    [Theory]
    [InlineData("no recording"), InlineData("cut off"), InlineData("throwing handler"), InlineData("closed screen")]
    [InlineData("another field"), InlineData("another preview")]
    public void A_preview_ends_whatever_happens(string what)
    {
        KBattleScript.BeginBattleSimul();
        ShowFigure();
        var lasting = Bytes(Spark(2), new VMsgTimeElapsed2 { Elapsed = 60_000 });
        Field.StartPreview(stage, figure, what switch
        {
            "no recording" => null,
            "cut off" => lasting[..^1],
            "throwing handler" => Bytes(Spark(2), Spark(2)),
            _ => lasting,
        });
        if (what == "closed screen")
            stage.Object.SetActive(false);
        else if (what == "another field")
            Connect();
        else if (what == "another preview")
            Field.StartPreview(stage, figure, Bytes(Spark(2)));
        Play(1.1);

        Assert.True(KBattleScript.IsSimulateEnd());
        Assert.Empty(Field.data.effects2);
        Assert.Equal(what == "throwing handler", Errors.Any(error => error.Contains("is open already")));
    }
}
