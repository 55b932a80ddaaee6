using System.Numerics;
using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Models;

public sealed class FlareTests : EngineTest
{
    // Effects are reused from a pool, so a second run must start from the beginning.
    [Fact]
    public void A_flare_waits_lives_and_starts_over_from_its_first_place()
    {
        var o = new SceneObject("Wave");
        (o.Transform.LocalPosition, o.Transform.LocalScale) = (Vector3.UnitY, new(2));
        var flare = o.AddComponent<Flare>();
        flare.shape = Shapes.Cube;
        (flare.after, flare.life, flare.moves, flare.size) = (0.25f, 1, new(0, 0, 4), Curve.Parse("linear 0:0 1:1"));
        for (var showing = 0; showing < 2; showing++)
        {
            o.SetActive(false);
            o.SetActive(true);
            Step(2, 0.125);
            Assert.Null(flare.Mesh);
            Step(5, 0.125);
            Assert.Same(Shapes.Cube, flare.Mesh);
            Assert.Equal((new Vector3(0, 1, 2), Vector3.One), (o.Transform.LocalPosition, o.Transform.LocalScale));
            Step(4, 0.125);
            Assert.Null(flare.Mesh);
        }
    }
}
