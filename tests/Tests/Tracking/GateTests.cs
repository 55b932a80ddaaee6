using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Tracking;

/// <summary>Tests automatic travel to another field against the real server.</summary>
public sealed class GateTests : PlayTest
{
    const int Meadow = 1002, OldWood = 1003;

    [Fact]
    public void A_long_frame_just_before_a_gate_doesn_t_leave_the_hero_outside()
    {
        Enter($"meadow:103:12:{OldWood}");
        var (hero, shown) = (ServerHero, KBattleScript.s_instance!.getCurrentUnitObject()!);
        var gate = hero.Field.Stage.Npcs.First(stand => stand.Npc is { NPC_TYPE: "PORTAL", STAGE_IDX: Meadow }).Spot.Position;
        KBattleScript.MoveToNPCInStage(Meadow, 0, explicitCancel: true, isWithFighting: false, null);
        PlayUntil(() => Flat.Distance(shown.displayPosition, gate) < 3, "hero before the gate", 10);
        while (hero.IsMoving)
            // Simulate a long frame of the client, in which only the server goes on until the hero stops.
            Server.Battles.Step();
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Meadow, "meadow", 10);
    }
}
