using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Places;

/// <summary>Tests the client's automatic navigation against the real server, in every open stage. Stages with an end
/// are covered by the tests that play them.</summary>
public sealed class ReachTests : PlayTest
{
    // The factor by which the hero runs faster than usual in these tests.
    const int Haste = 5;

    // The distance in metres within which a goal counts as reached.
    const float Near = 6;

    [Fact]
    public void The_hero_gets_from_the_entry_of_every_open_stage_to_each_of_its_NPCs_and_spawns()
    {
        Enter("town");
        FramesPerStep = 1;
        var goals = 0;
        foreach (var stage in Arena.Built.Stages.Values.Where(stage => stage.Own.RULES == "Open"))
        {
            foreach (var stand in stage.Npcs.Where(IsThereNow(stage)))
            {
                StandAtEntry(stage);
                bool? isReached = null;
                NPCFactory.MoveToNpc(stand.Npc.NPC_IDX, reached => isReached = reached);
                // A walk to a portal also ends when the hero has entered the next stage.
                PlayUntil(() => isReached != null || MainDataManager.areaNpcMgr!.CURRENT_STAGE!.STAGE_IDX != stage.Idx,
                    $"end of the walk to {stand.Npc.NPC_NAME} in {stage.Idx}");
                if (stand.Npc.NPC_TYPE == "PORTAL")
                    PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == stand.Npc.STAGE_IDX, $"way out of {stage.Idx}");
                else
                    Assert.True(isReached == true && IsAt(stand.Spot), $"{stand.Npc.NPC_NAME} in {stage.Idx} wasn't reached");
                goals++;
            }
            foreach (var spawn in stage.Spawns.DistinctBy(row => row.SPOT_NAME))
            {
                StandAtEntry(stage);
                var spot = stage.SpotOf(spawn.SPOT_NAME);
                PlaceHarmless(spawn.MOB_IDX, spot);
                KBattleScript.MoveToMobInStage(stage.Idx, false, false, [spawn.MOB_IDX], spot.Position);
                PlayUntil(() => IsAt(spot), $"arrival at {spawn.SPOT_NAME} in {stage.Idx}");
                goals++;
            }
        }
        Assert.True(goals > 40, $"Only {goals} goals were tried");
    }

    static Func<NpcStand, bool> IsThereNow(StagePlan stage) => stand
        => MainDataProvider.getNpcConditionProvider()!.getNowNpcCondition(stage.Idx, stand.Npc.NPC_IDX, true) is { DP_YN: "Y" };

    bool IsAt(Spot spot) => Flat.Distance(ServerHero.Position, spot.Position) < Near;

    // Places a monster at a spawn point, because the hero would stop too far away from an empty one. The monster can't
    // move.
    void PlaceHarmless(int mobIdx, Spot spot)
    {
        var content = ServerHero.Field.Content;
        var stats = content.Monsters[mobIdx].Stats.ToArray();
        stats[content.Stat.Speed] = 0;
        ServerHero.Field.Spawns.Place(content.Monsters[mobIdx] with { Stats = stats }, spot, camp: 2).Slots.Clear();
    }

    // Puts the hero at the stage's entry and empties the field, because a fight on the way would disturb the test.
    void StandAtEntry(StagePlan stage)
    {
        TraceUtil.StopTrace(true, true);
        if (ServerHero.Field.Stage.Idx != stage.Idx)
        {
            Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(stage.Idx)));
            PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == stage.Idx, $"stage {stage.Idx}");
        }
        var field = ServerHero.Field;
        foreach (var monster in field.Units.OfType<MonsterUnit>().ToList())
            field.Remove(monster);
        NPCFactory.SetRebirthNpc(true);
        ServerHero.Warp(stage.StartOf(camp: 1));
        ServerHero.Stats[field.Content.Stat.Speed] = Haste * ServerHero.Sheet.Stats[field.Content.Stat.Speed];
        Play(0.5);
    }
}
