using Larkfield.LocalWorld.Battle;

namespace Larkfield.Benchmarks;

public static class HudBenchmarks
{
    const int Frames = 300, Capling = 2001;

    /// <summary>Measures the memory that the HUD allocates per frame when nothing changes, with a target, a buff and
    /// name plates visible. Measures the whole frame except for drawing, which gives an upper limit for the
    /// HUD.</summary>
    [Measure("hud unchanged")]
    public static void Unchanged()
    {
        using var field = new PlayedField("meadow");
        Play(field);
        var hero = field.Hero;
        var monster = hero.Field.Units.OfType<MonsterUnit>().Where(unit => unit.Kind.Row.MOB_IDX == Capling).MinBy(hero.GapTo)!;
        hero.AddBuff(hero.Field.Content.Buffs[1], hero, 1, 3_600_000);
        PlayedField.Scene.OnClickUnit2((ZUnitObject)KBattleScript.getObjectById(monster.Id)!);
        Play(field);
        if (World.Find("Field/TopCenter/Target") == null || World.Find("Status/Buffs/BuffIcon") == null)
            throw new InvalidOperationException("The HUD shows no target or no buff");

        Step(Frames);
        var before = GC.GetAllocatedBytesForCurrentThread();
        Step(Frames);
        Bench.Within("unchanged HUD, bytes a frame",
            (GC.GetAllocatedBytesForCurrentThread() - before) / (double)Frames, 0.5, "B");
    }

    // Runs the server and the client for one second of game time.
    static void Play(PlayedField field)
    {
        for (var step = 0; step < 20; step++)
        {
            field.StepWorld();
            Step(3);
            Thread.Sleep(5);   // gives the threads that load models some real time
        }
    }

    static void Step(int frames)
    {
        for (var i = 0; i < frames; i++)
            Frame.Step();
    }
}
