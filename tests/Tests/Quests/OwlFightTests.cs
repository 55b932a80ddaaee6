using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;
using vq;

namespace Larkfield.Tests.Quests;

/// <summary>Tests the last fight of the prologue, on the server.</summary>
public sealed class OwlFightTests
{
    const int Terrace = 1009, Owl = 21009;

    [Fact]
    public void Who_stays_on_red_ground_is_thrown_out_and_told_so_but_never_dies()
    {
        var arena = new Arena(Terrace);
        var seat = arena.Join(level: 1);
        arena.Play(1);
        var owl = arena.Field.Spawns.Place(Arena.Built.Monsters[Owl], new(seat.Hero.Position, 0), camp: 2);
        var (pushed, told) = (0, Arena.Built.Look("StepOut").ASSET.No);
        for (var i = 0; i < 120; i++)
        {
            var before = seat.Hero.Position;
            arena.Play(0.5);
            pushed += Flat.Distance(before, seat.Hero.Position) > 1 ? 1 : 0;
            if (Flat.Distance(owl.Position, seat.Hero.Position) > 3)
                seat.TravelTo(owl.Position, stopShort: 1000);
        }
        Assert.True(seat.Hero.IsAlive);
        Assert.True(pushed > 3);
        Assert.True(seat.Got<VMsgNoDamaged>().Count(text => text.Prefab == told) > 3);
    }
}
