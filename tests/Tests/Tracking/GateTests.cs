using System.Numerics;
using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Tracking;

/// <summary>Tests portals and automatic travel through them against the real server.</summary>
public sealed class GateTests : PlayTest
{
    const int Town = 1001, Meadow = 1002, OldWood = 1003;

    static KBattleScript Scene => KBattleScript.s_instance!;

    bool IsIn(int stage) => IsInField && ServerHero.Field.Stage.Idx == stage;
    Vector3 GateTo(int stage)
        => ServerHero.Field.Stage.Npcs.First(stand => stand.Npc is { NPC_TYPE: "PORTAL" } gate && gate.STAGE_IDX == stage).Spot.Position;

    [Fact]
    public void A_long_frame_just_before_a_gate_doesn_t_leave_the_hero_outside()
    {
        Enter($"meadow:103:12:{OldWood}");
        var (hero, shown, gate) = (ServerHero, Scene.getCurrentUnitObject()!, GateTo(Meadow));
        KBattleScript.MoveToNPCInStage(Meadow, 0, explicitCancel: true, isWithFighting: false, null);
        PlayUntil(() => Flat.Distance(shown.displayPosition, gate) < 3, "hero before the gate", 10);
        while (hero.IsMoving)
            // Simulate a long frame of the client, in which only the server goes on until the hero stops.
            Server.Battles.Step();
        PlayUntil(() => IsIn(Meadow), "meadow", 10);
    }

    [Fact]
    public void Who_walks_backwards_through_a_gate_doesn_t_return_until_he_presses_the_key_again()
    {
        Enter("town");
        var arrival = ServerHero.Field.Stage.SpotOf("FromField");   // with his back to the gate
        ServerHero.Place(arrival.Position, arrival.Heading);
        Play(0.2);
        Scene.ChangeCameraLockState2();
        Input.Post(new(InputKind.KeyDown, Key: Key.S));
        PlayUntil(() => IsIn(Meadow), "meadow", 10);
        var arrived = ServerHero;
        Play(2);
        Assert.Same(arrived, ServerHero);
        Input.Post(new(InputKind.KeyUp, Key: Key.S));
        Play(0.1);
        Input.Post(new(InputKind.KeyDown, Key: Key.S));
        PlayUntil(() => IsIn(Town), "town", 10);
        Input.Post(new(InputKind.KeyUp, Key: Key.S));
    }

    [Fact]
    public void A_gate_that_the_story_has_not_opened_says_so()
    {
        Enter("quest:1002");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(Meadow)));
        PlayUntil(() => IsIn(Meadow), "meadow");
        Play(1);
        ServerHero.Place(GateTo(OldWood), 0);
        PlayUntil(() => World.FindComponents<Label>().Exists(label => label.text.EndsWith("퀘스트를 마치면 옛숲으로 갈 수 있습니다.")),
            "message", 5);
    }

    [Fact]
    public void A_click_on_the_map_leads_past_a_gate_but_one_on_the_gate_leads_through_it()
    {
        Enter("town");
        var gate = GateTo(Meadow);
        ServerHero.Place(gate + new Vector3(5, 0, -1), 0);
        Play(0.5);
        Assert.True(TraceUtil.BeginTraceSpot(gate.X - 5, gate.Z - 1));
        PlayUntil(() => !Scene.IsAutoTracking(), "arrival", 10);
        Play(1);
        Assert.True(IsIn(Town) && ServerHero.Position.X < gate.X - 4);
        Assert.True(TraceUtil.BeginTraceSpot(gate.X, gate.Z));
        PlayUntil(() => IsIn(Meadow), "meadow", 10);
    }

    [Fact]
    public void A_walk_past_a_gate_that_ends_in_it_leads_through_it()
    {
        Enter("town");
        var gate = GateTo(Meadow);
        ServerHero.Place(gate + new Vector3(5, 0, -1), 0);
        Play(0.5);
        Assert.True(TraceUtil.BeginTraceSpot(gate.X - 5, gate.Z - 1));
        PlayUntil(() => Flat.Distance(Scene.getCurrentUnitObject()!.displayPosition, gate) < 2.2f, "hero in the gate", 10);
        KBattleScript.CancelTrack(ignoreOnCancel: true);
        PlayUntil(() => IsIn(Meadow), "meadow", 10);
    }
}
