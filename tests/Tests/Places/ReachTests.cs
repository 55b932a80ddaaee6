using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Places;

/// <summary>The client's own auto-navigation against the real server, in every open stage. Where a stage has an end,
/// the tests that play it to a win prove the ways.</summary>
public sealed class ReachTests : PlayTest
{
    // How many times as fast as usual the hero runs here.
    const int Haste = 5;

    // Metres from the goal that count as being there.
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
                // A portal takes the hero away as it arrives.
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

    // A hunt leads only to within sight of a spawn, and from there to a monster.
    void PlaceHarmless(int mobIdx, Spot spot)
    {
        var content = ServerHero.Field.Content;
        var stats = content.Monsters[mobIdx].Stats.ToArray();
        stats[content.Stat.Speed] = 0;
        ServerHero.Field.Spawns.Place(content.Monsters[mobIdx] with { Stats = stats }, spot, camp: 2).Slots.Clear();
    }

    // In an empty field, for a fight on the way is not what is tried here.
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
