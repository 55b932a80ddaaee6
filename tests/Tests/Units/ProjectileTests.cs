using System.Numerics;
using vq;

namespace Larkfield.Tests.Units;

public class ProjectileTests : FieldObjectTest
{
    const uint ShotId = 5000;

    readonly ZUnitObject source, target;
    readonly ushort center;

    public ProjectileTests()
    {
        center = Text("Pivot_Center");
        source = AddHero(2, 2);
        target = Add(12, 2);
    }

    IDisplayObject Shot => Scene.data.vobjects[ShotId];

    static Vector3 CenterOf(ZUnitObject unit) => unit.FindPivot2("Pivot_Center").position;
    Vector3 Heading => Vector3.Transform(Vector3.UnitZ, Shot.displayRotation);

    VMsgBullet Bullet => new()
    {
        ObjId = ShotId, Prefab = Asset("StarBolt"), SourceObjId = HeroId, TargetObjId = target.getId,
        SourceAt = center, TargetAt = center,
    };

    VMsgMortar Mortar => new()
    {
        ObjId = ShotId, Prefab = Asset("SporeBall"), DestroyPrefab = Asset("SporeBurst"), SourceObjId = HeroId,
        Dest = Point(12, 2), ElapsedTime = Ms(1000), Angle = 8,
    };

    // Moves the projectile to this position, as the server would.
    void Fly(float x, float z, short dAngle = 0)
    {
        Apply(new VMsgUnitMove { ObjId = ShotId, Pos = At(x, z, dAngle), Duration = 50 });
        Step(4);
    }

    void Remove(uint id = ShotId) => Apply(new VMsgObjectDestroyed { ObjectId = id });

    [Fact]
    public void A_bullet_leaves_its_source_and_reaches_a_target_that_has_moved()
    {
        Apply(Bullet);
        var start = CenterOf(source);
        Near(start, Shot.displayPosition);
        Fly(7, 2);
        Near((start + CenterOf(target)) / 2, Shot.displayPosition);

        Apply(new VMsgSetUnitPos { ObjId = target.getId, Point = Point(12, 7) });
        Fly(11.9f, 6.9f);
        Near(Vector3.Normalize(CenterOf(target) - start), Heading);
        Fly(12, 7);
        Near(CenterOf(target), Shot.displayPosition);

        Assert.Single(Copies("StarBolt"));
        Remove();
        Assert.Single(Copies("StarBolt"));
        Step(20);   // Wait until the projectile's trail has faded.
        Assert.Empty(Copies("StarBolt"));
    }

    [Fact]
    public void A_bullet_flies_on_when_its_target_is_gone()
    {
        Apply(Bullet);
        Fly(7, 2);
        var goal = CenterOf(target);
        Remove(target.getId);
        Fly(12, 2);
        Near(goal, Shot.displayPosition);
    }

    [Fact]
    public void A_bullet_without_its_source_target_pivot_or_template_is_dropped()
    {
        Action<VMsgBullet>[] faults =
        [
            m => m.SourceObjId = 7, m => m.TargetObjId = 7, m => m.SourceAt = 9999, m => m.TargetAt = 9999,
            m => m.Prefab = 0,
        ];
        foreach (var fault in faults)
        {
            var message = Bullet;
            fault(message);
            Apply(message);
            Assert.False(Scene.data.vobjects.ContainsKey(ShotId));
        }
    }

    [Theory]
    [InlineData(99, "preview")]
    [InlineData(100, "broot")]
    public void Ids_below_100_belong_to_the_preview(uint id, string root)
    {
        var message = Bullet;
        message.ObjId = id;
        Apply(message);
        Assert.Equal(root, Assert.Single(Copies("StarBolt")).Root.Name);
    }

    [Fact]
    public void A_homing_bullet_flies_freely_then_waits_then_homes_from_where_it_is()
    {
        Apply(new VMsgHomingBullet
        {
            ObjId = ShotId, Prefab = Asset("WispBolt"), SourceObjId = HeroId, TargetObjId = target.getId,
            Angle1 = 900, StartSpeed = 4000, Duration = Ms(550), PinPoint = Point(2, 2),
        });
        var start = Shot.displayPosition;
        Step(10, 0.1);
        var top = Shot.displayPosition;
        Near(start + new Vector3(0, 2, 0), top, 0.2f);

        Apply(new VMsgSetUnitPos { ObjId = target.getId, Point = Point(2, 8) });
        var goal = target.FindPivot2("").position;
        Fly(2, 5);
        Near((top + goal) / 2, Shot.displayPosition);
        Fly(2, 8);
        Near(goal, Shot.displayPosition);
    }

    [Fact]
    public void A_boomerang_is_where_the_server_says_at_the_height_of_the_throw()
    {
        Apply(new VMsgBoomerang { ObjId = ShotId, Prefab = Asset("OarSpin"), SourceObjId = HeroId, SourceAt = center });
        var offset = CenterOf(source) - source.displayPosition;
        Fly(9, 3, 1800);
        Near(new Vector3(9, 0, 3) + offset, Shot.displayPosition);
        Near(-Vector3.UnitX, Heading);
    }

    [Fact]
    public void A_mortar_shell_flies_an_arc_and_bursts_for_three_seconds_when_it_is_removed()
    {
        Apply(Mortar);
        Step(5, 0.1);
        Near(new(7, MathF.Tan(0.8f) * 10 / 4, 2), Shot.displayPosition);
        Step(6, 0.1);
        Near(new(12, 0, 2), Shot.displayPosition);
        Assert.Empty(Copies("SporeBurst"));

        Remove();
        Step(29, 0.1);
        Near(new(12, 0, 2), Assert.Single(Copies("SporeBurst")).Transform.Position);
        Step(2, 0.1);
        Assert.Empty(Copies("SporeBurst"));
    }

    [Fact]
    public void A_mortar_shell_comes_down_on_a_hill()
    {
        var message = Mortar;
        message.Dest = Point(12, 2, 3);
        Apply(message);
        Step(99, 0.01);
        Near(new(12, 3, 2), Shot.displayPosition, 0.4f);
    }

    [Fact]
    public void A_mortar_needs_no_time_no_way_and_no_shell()
    {
        var message = Mortar;
        (message.ElapsedTime, message.Dest, message.Prefab) = (Ms(0), new(source.displayPosition), 0);
        Apply(message);
        Step();
        Near(source.displayPosition, Shot.displayPosition);
        Assert.True(float.IsFinite(Heading.X));
        Remove();
        Assert.Single(Copies("SporeBurst"));
    }

    [Theory]
    [InlineData(false, false)]
    [InlineData(false, true)]
    [InlineData(true, false)]
    [InlineData(true, true)]
    public void A_piercing_shot_flies_to_a_fixed_point_and_leaves_its_impact(bool isTimed, bool hasTarget)
    {
        var (lance, targetId, point) = (Asset("MistLance"), hasTarget ? target.getId : 0, Point(12, 2));
        var start = CenterOf(source);
        var end = hasTarget ? CenterOf(target) : new(12, start.Y, 2);
        Step(1, 0);
        Apply(isTimed
            ? new VMsgPierceBullet2
            {
                ObjId = ShotId, Prefab = lance, SourceObjId = HeroId, SourceAt = center, TargetPos = point,
                TargetId = targetId, TargetAt = center, Duration = 400,
            }
            : new VMsgPierceBullet
            {
                ObjId = ShotId, Prefab = lance, SourceObjId = HeroId, SourceAt = center, TargetPos = point,
                TargetId = targetId, TargetAt = center,
            });
        Near(start, Shot.displayPosition);

        Apply(new VMsgSetUnitPos { ObjId = target.getId, Point = Point(12, 7) });
        Fly(7, 2);
        Step(8);
        Near((start + end) / 2, Shot.displayPosition);

        Apply(new VMsgPierceBulletDestroy { ObjId = ShotId, Prefab = Asset("LanceBurst"), Duration = Ms(500) });
        Near((start + end) / 2, Assert.Single(Copies("LanceBurst")).Transform.Position);
        Step(35);
        Assert.Empty(Copies("LanceBurst"));
        Assert.Single(Copies("MistLance"));
    }

    [Fact]
    public void Only_a_piercing_shot_takes_an_impact()
    {
        Apply(Bullet, new VMsgPierceBulletDestroy { ObjId = ShotId, Prefab = Asset("LanceBurst"), Duration = Ms(500) });
        Assert.Contains("Pierce Destroy Error", Errors);
        Assert.Empty(Copies("LanceBurst"));
    }

    [Fact]
    public void A_tether_shows_the_stretch_between_its_tail_and_its_head()
    {
        KBattleScript.worldParam.GetPrefab<SceneObject>(Asset("StarThread"), isEffect: true, mustLoad: true);
        Apply(new VMsgThreadEffect
        {
            ObjId = ShotId, Prefab = Asset("StarThread"), Source = HeroId, Target = target.getId,
            SourceAt = center, TargetAt = center,
        });
        var streaks = Assert.Single(Copies("StarThread")).GetComponentBelow<ParticleSystem>()!;
        Assert.Equal(0, streaks.lengthScale);

        Apply(new VMsgThreadEffectUpdate { ObjId = ShotId, HeadRatio = 255, TailRatio = 51 });
        Step();
        Near(Vector3.Lerp(CenterOf(source), CenterOf(target), 0.2f), Shot.displayPosition);
        Near(CenterOf(target), Shot.displayPosition + Heading * streaks.lengthScale);
    }
}
