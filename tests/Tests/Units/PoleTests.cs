using System.Numerics;
using vq;
using static Larkfield.PoleStatus;

namespace Larkfield.Tests.Units;

public class PoleTests : FieldObjectTest
{
    static readonly Vector4 Blue = Look.Color("blue"), Red = Look.Color("red");

    readonly PoleControllerTest pole;

    /// <summary>Creates a capture pole that belongs to camp 2.</summary>
    public PoleTests()
    {
        Apply(new VMsgPoleCreated
        {
            ObjId = 5000, Prefab = Asset("CapturePole"), Pos = At(8, 2), Texts = [],
            Numbers = new() { [(byte)POLE_STATE] = 0, [(byte)POLE_CONQUERED] = 2 },
        });
        pole = Assert.Single(World.FindComponents<PoleControllerTest>(false));
    }

    Vector4 Beacon => pole.o!.GetComponent<ModelRenderer>()!.Material!.GetColor(MotiveConst._Color);

    void Report(PoleStatus status, int camp, int steps = 0)
    {
        Apply(new VMsgPoleNumber { ObjId = 5000, Key = (byte)status, Value = camp });
        Step(steps, 0.101);
    }

    [Fact]
    public void A_conquest_starts_at_one_pauses_in_a_conflict_and_is_full_after_ninety_steps()
    {
        Assert.Equal(Blue, Beacon);
        Report(POLE_CONQUERYING, 1, steps: 39);
        Assert.Equal(4.9f, pole.point, 0.01f);
        Report(POLE_CONFLICT, 0, steps: 20);
        Assert.Equal(4.9f, pole.point, 0.01f);
        Report(POLE_CONQUERYING, 1, steps: 70);
        Assert.Equal(10, pole.point, 0.01f);
        Assert.True(Vector4.Distance(Red, Beacon) < 0.01f);
    }

    [Theory]
    [InlineData(POLE_CONQUERYING, 2)]
    [InlineData(POLE_INPEACE, 0)]
    public void The_gauge_drains_back_to_the_holder_s_colour(PoleStatus status, int camp)
    {
        Report(POLE_CONQUERYING, 1, steps: 10);
        Report(status, camp, steps: 25);
        Assert.Equal((0, Blue), (pole.conquerCamp, Beacon));
    }

    [Fact]
    public void A_third_camp_empties_the_gauge_before_it_fills_it_for_itself()
    {
        Report(POLE_CONQUERYING, 1, steps: 13);
        Report(POLE_CONQUERYING, 3, steps: 30);
        Assert.Equal(3, pole.conquerCamp);
        Assert.InRange(pole.point, 1, 2);
    }
}
