using Larkfield.LocalWorld.Battle;

namespace Larkfield.Benchmarks;

public static class HudBenchmarks
{
    const int Frames = 300, Capling = 2001;

    /// <summary>The real HUD in the meadow, with a target, a buff and name plates, while the world sends nothing.
    /// The whole frame is measured but for its drawing, so the HUD's share can't be larger.</summary>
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

    // A second of the world.
    static void Play(PlayedField field)
    {
        for (var step = 0; step < 20; step++)
        {
            field.StepWorld();
            Step(3);
            Thread.Sleep(5);   // models load on other threads
        }
    }

    static void Step(int frames)
    {
        for (var i = 0; i < frames; i++)
            Frame.Step();
    }
}
