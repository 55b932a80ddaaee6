using System.Numerics;
using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Tracking;

/// <summary>Tests automatic walking in the whole game, with a client and a local server.</summary>
public sealed class TrackingTests : PlayTest
{
    const int Town = 1001, Meadow = 1002, Baker = 3002, Miller = 3004, Capling = 2001, LanternFlower = 2020, LampOil = 10102;

    readonly List<bool> told = [];

    static KBattleScript Scene => KBattleScript.s_instance!;
    static ZUnitObject Hero => Scene.getCurrentUnitObject()!;

    static float DistanceTo(int npc) => Vector3.Distance(Hero.displayPosition, NPCFactory.getNpcUnitObject(npc)!.displayPosition);
    bool GoTo(int stage, int npc) => TraceUtil.BeginTraceNpc(stage, npc, true, false, true, told.Add);

    sealed class Listener : List<bool>, IOnTrackingChanged
    {
        public void OnTrackingChanged(bool tracking) => Add(tracking);
    }

    [Fact]
    public void The_hero_walks_to_an_npc_of_another_stage_and_the_caller_hears_once()
    {
        Enter();
        Assert.True(GoTo(Town, Baker));
        TraceUtil.GetTargetName();
        Assert.Equal("보리", TraceUtil.s_targetName);
        Assert.InRange(Scene.GetTrackingDistance(), 10, 200);

        PlayUntil(() => told.Count > 0, "arrival");
        Play(1);
        Assert.Equal([true], told);
        Assert.Equal((Town, false), (KBattleScript.CurrentStageIdx, Scene.IsAutoTracking()));
        Assert.InRange(DistanceTo(Baker), 0, 2.6);
    }

    [Fact]
    public void Steering_takes_over_and_the_walk_goes_on_when_the_key_is_let_go()
    {
        Enter();
        GoTo(0, Miller);
        Play(2);
        var before = DistanceTo(Miller);
        Hold(Key.S, 1.5);
        Assert.True(DistanceTo(Miller) > before + 2, "The key didn't take over");
        Assert.Empty(told);

        PlayUntil(() => told.Count > 0, "arrival");
        Assert.Equal([true], told);
        Assert.InRange(DistanceTo(Miller), 0, 2.6);
    }

    [Fact]
    public void A_goal_without_a_way_ends_in_the_toast_and_one_callback()
    {
        Enter();
        Assert.False(GoTo(1, Baker));   // Stage 1 is the lobby, to which no portal leads.
        Assert.Equal("현재 지역에서는 이용할 수 없습니다.", PopupManager.listToast[^1].GetComponent<ToastAlertMsg>()!.MsgLabel!.text);
        Assert.True(GoTo(Meadow, Baker));   // The hero starts to walk to the stage, although the NPC isn't there.
        Play(1);
        Assert.Equal([false, false], told);
        Assert.False(Scene.IsAutoTracking());
    }

    [Fact]
    public void A_stop_ends_the_walk_on_the_server_and_listeners_hear_only_on_and_off()
    {
        Enter();
        var heard = new Listener();
        Scene.AddSetTrackingOnOffChanged(heard);
        GoTo(Meadow, Miller);
        Play(1);
        TraceUtil.StopTrace(true, false);
        Play(0.5);
        var stopped = Hero.displayPosition;
        Play(1);
        Assert.Equal(0, Vector3.Distance(stopped, Hero.displayPosition), 0.05);
        Assert.Equal([false], told);
        Assert.Equal([false, true, false], heard);
        Assert.False(TraceUtil.CheckTrace(Miller));
    }

    [Fact]
    public void A_hunt_that_replaces_a_walk_keeps_its_prey_and_goes_from_one_monster_to_the_next()
    {
        Enter();
        // The hunt below replaces this walk, whose end must not stop it.
        TraceUtil.BeginTraceNpc(Meadow, Miller, true, false, false, null);
        HashSet<int> prey = [Capling];
        Assert.True(TraceUtil.BeginTraceMob(Meadow, prey, true, true, false));
        Assert.True(TraceUtil.CheckTrace(Capling));

        HashSet<uint> fallen = [];
        PlayUntil(() =>
        {
            fallen.UnionWith(Scene.data!.vobjects.Values.OfType<ZUnitObject>()
                .Where(u => u is { isDead: true, mobIdx: Capling }).Select(u => u.getId));
            return fallen.Count >= 6;
        }, "six fallen monsters", 120);
        TraceUtil.StopTrace(true, false);
        Assert.Equal([Capling], prey);
    }

    void KeepWounded() => ServerHero.Lose(Math.Max(0, ServerHero.Hp - ServerHero.HpMax * 2 / 5), null);

    // On some servers, he would otherwise stand for minutes, or again before each monster.
    [Fact]
    public void A_wounded_hunter_who_does_not_recover_rests_only_once()
    {
        Enter("meadow:101:12");
        PlayUntil(() => !ServerHero.IsSafe, "end of the protection");
        KeepWounded();
        Play(0.5);
        Assert.True(TraceUtil.BeginTraceMob(Meadow, [Capling], true, isWithFighting: false, false));
        PlayUntil(() =>
        {
            KeepWounded();
            return ServerHero.Kills > 0;
        }, "kill", 60);
        PlayUntil(() =>
        {
            KeepWounded();
            Assert.DoesNotContain(World.FindComponents<Label>(), label => label.text == "숨을 고르고 이어 갑니다.");
            return ServerHero.Kills > 2;
        }, "two more kills", 60);
    }

    [Fact]
    public void A_rest_that_goes_on_in_the_next_hunt_is_announced_once()
    {
        Enter("meadow:101:12");
        PlayUntil(() => !ServerHero.IsSafe, "end of the protection");
        KeepWounded();
        Play(0.5);
        int Announcements() => World.FindComponents<Label>().Count(label => label.text == "숨을 고르고 이어 갑니다.");
        TraceUtil.BeginTraceMob(Meadow, [Capling], true, isWithFighting: false, false);
        PlayUntil(() => Announcements() > 0, "rest");
        TraceUtil.BeginTraceMob(Meadow, [LanternFlower], true, isWithFighting: false, false);
        Play(0.5);
        Assert.Equal(1, Announcements());
    }

    [Fact]
    public void A_wounded_hunter_does_not_leave_his_prey_to_a_friend()
    {
        Enter("meadow:101:12");
        PlayUntil(() => !ServerHero.IsSafe, "end of the protection");
        TraceUtil.BeginTraceMob(Meadow, [Capling], true, isWithFighting: false, false);
        PlayUntil(() => ServerHero.Target is MonsterUnit, "prey");   // which isn't always the nearest one
        var foe = ServerHero.Target!;
        var friend = ServerHero.Field.Enter(ServerHero.Sheet with { UserSeq = UserSeq + 1 }, new(new(foe.Position, 0)), null);
        PlayUntil(() =>
        {
            StrikeByFriend();
            return ServerHero.Target == foe && foe.Target == friend && ServerHero.GapTo(foe) < 3;
        }, "fight");
        for (var steps = 0; steps < 40; steps++)
        {
            KeepWounded();
            StrikeByFriend();
            Play(0.1);
        }
        Assert.Same(foe, ServerHero.Target);
        Assert.True(ServerHero.DamageDealt > 0 && KBattleScript.s_instance!.IsChasing(Hero.target));

        // Heals the monster first too, because the hero may have struck it.
        void StrikeByFriend()
        {
            foe.Heal(foe.HpMax);
            foe.Lose(foe.HpMax / 2, friend);
            foe.Heal(foe.HpMax);
        }
    }

    [Theory]
    [InlineData(Meadow, "Start")]
    [InlineData(1005, "Mill")]   // No flower is in sight there.
    public void Herbs_are_gathered_one_after_the_other(int stage, string from)
    {
        Enter($"meadow:101:30:{stage}");
        ServerHero.Warp(ServerHero.Field.Stage.SpotOf(from));
        Play(1);
        long Oil() => Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<Bag>().CountOf(LampOil));
        var before = Oil();
        // Not `isWithFighting`, because the hero would then hunt all monsters that he sees, which have oil, too.
        Assert.True(TraceUtil.BeginTraceMob(stage, [LanternFlower], true, isWithFighting: false, false));
        PlayUntil(() => Oil() >= before + 4, "oil of four flowers", 90);
    }

    [Fact]
    public void Another_player_is_followed_also_when_they_move_on()
    {
        Enter("town");
        var field = ServerHero.Field;
        var other = field.Enter(ServerHero.Sheet with { UserSeq = UserSeq + 1 }, new(field.Stage.SpotOf("Danjam")), null);
        Play(1);
        TraceUtil.BeginTracePlayer(Town, UserSeq + 1, 0, told.Add);
        Play(0.5);
        other.Warp(field.Stage.SpotOf("Bori"));
        PlayUntil(() => told.Count > 0, "arrival");
        Assert.Equal([true], told);
        Assert.InRange(Flat.Distance(ServerHero.Position, field.Stage.SpotOf("Bori").Position), 0, 3.5);

        field.Leave(other);
        Play(1);
        TraceUtil.BeginTracePlayer(Town, UserSeq + 1, 0, told.Add);
        PlayUntil(() => told.Count > 1, "answer", 2);
        Assert.Equal([true, false], told);
    }

    [Fact]
    public void An_instant_move_is_paid_once_and_the_walk_goes_on_from_there()
    {
        Enter();
        var gold = () => MainDataManager.getUserInfoDataManager()!.getUserResource("GLD").ALL_AMT;
        var before = gold();
        GoTo(Town, Baker);
        var button = new SceneObject("Button").AddComponent<TraceUtil>();
        button.Warp();
        Assert.True(KBattleScript.IsHoldLoading());
        Click("CostPopup/Body/Window/Cancel");
        Assert.False(KBattleScript.IsHoldLoading());

        button.Warp();
        Click("CostPopup/Body/Window/Ok");
        PlayUntil(() => told.Count > 0, "arrival", 10);
        Assert.Equal([true], told);
        Assert.Equal((Town, before - SettingProvider.GlobalSetting.COST_TELEPORT), (KBattleScript.CurrentStageIdx, gold()));
    }
}
