using System.Numerics;
using Larkfield.Tests.Engine;
using static Larkfield.KBattleScript;

namespace Larkfield.Tests.Units;

public class GroundTests : EngineTest
{
    [Theory]
    [InlineData(2, 3, 2, 0)]   // The point is above flat ground.
    [InlineData(39, 4.5f, 21.5f, 2)]   // The point is above a ramp. The nearest point of the mesh is further uphill.
    [InlineData(39, 1.4f, 21.5f, 2)]   // The point is inside the ramp, whose surface is 2 m high here.
    [InlineData(46, 3.5f, 21.5f, 4)]   // A point on the bridge, which is 4 m high.
    [InlineData(46, 0.8f, 21.5f, 0)]   // A point under the bridge. It belongs to the ground there, not to the bridge.
    public void A_point_goes_straight_down_or_up_to_its_floor(float x, float y, float z, float floor)
    {
        LevelSketch.Load(LevelSketch.Village);
        var ground = StickToGroundReturnTooFar(new(x, y, z), out var far);
        Assert.False(far);
        Assert.True(Vector3.Distance(new(x, floor, z), ground) < 0.15f, $"{ground}");
    }

    [Fact]
    public void Out_of_the_mesh_s_reach_every_question_gives_its_fallback()
    {
        LevelSketch.Load(LevelSketch.Village);
        Vector3 high = new(2, 10.5f, 2), ground = new(2, 0, 2);
        Assert.Equal(high, StickToGroundReturnTooFar(high, out var far));
        Assert.True(far);
        Assert.Equal(0, GetHitDistance(high));
        Assert.Equal(high, AwayFromEdge(high, default, 9));
        Assert.False(IsValidVector(high) || IsStraight(ground, high) || MakePath(ground, high, 0));
        Assert.True(IsValidVector(high with { Y = 9 }));
    }

    [Fact]
    public void A_path_round_a_wall_has_bends_and_its_corners_can_keep_clear_of_it()
    {
        LevelSketch.Load(LevelSketch.Village);
        Vector3 from = new(26, 0, 20), to = new(33, 0, 26);
        Assert.True(IsStraight(from, new(20, 0, 30)));
        Assert.False(IsStraight(from, to));

        Assert.True(MakePath(from, to, 0));
        Assert.InRange(GetHitDistance(s_madePath[1]), 0, 0.01f);
        Assert.True(MakePath(from, to, 1));
        Assert.InRange(GetHitDistance(s_madePath[1]), 0.6f, 1.1f);
    }

    [Fact]
    public void In_the_open_a_point_gets_the_whole_clearance()
    {
        new LevelSketch().Floor(0, 0, 60, 60).Load();
        Vector3 nearEdge = new(30, 0, 2), middle = new(30, 0, 30);
        Assert.Equal(9, GetHitDistance(AwayAndStick(nearEdge, 9)), 0.05f);
        Assert.Equal(middle, AwayFromEdge(middle, default, 9));
        Assert.Equal(nearEdge, AwayFromEdge(nearEdge, default, 0));
        Assert.Equal(9, s_avoid);
    }

    [Theory]
    [InlineData(8, true)]
    // This corridor is too narrow to move the point away from the wall.
    [InlineData(1.5f, false)]
    public void In_a_corridor_the_clearance_shrinks_until_it_fits(float width, bool isPushed)
    {
        new LevelSketch().Floor(0, 0, 60, width).Load();
        var halfWidth = GetHitDistance(new(30, 0, width / 2));
        var start = new Vector3(30, 0, width / 2 - halfWidth + 0.1f);

        var moved = AwayFromEdge(start, default, 9);

        Assert.Equal(isPushed, moved != start);
        if (isPushed)
            Assert.InRange(GetHitDistance(moved), halfWidth * 0.9f, halfWidth + 0.1f);
        Assert.InRange(s_avoid, 0.45f, Math.Max(0.5f, halfWidth + 0.1f));
    }

    [Fact]
    public void A_leg_without_length_makes_a_right_angle()
    {
        Assert.Equal(90, GetAngleBetweenThreeVector(Vector3.One, Vector3.One, Vector3.UnitX), 0.01f);
        Assert.Equal(180, GetAngleBetweenThreeVector(-Vector3.UnitX, Vector3.Zero, Vector3.UnitX * 7), 0.01f);
    }
}
