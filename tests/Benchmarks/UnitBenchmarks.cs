using System.Numerics;
using Larkfield.LocalWorld.Battle;

namespace Larkfield.Benchmarks;

public static class UnitBenchmarks
{
    const int Crowd = 100, FramesPerStep = 3;

    // A mix of monster types with different attacks.
    static readonly int[] kinds = [2001, 2001, 2003, 2004, 2005];

    /// <summary>Measures frames in which a hundred monsters, all with models and name plates, chase and attack a moving
    /// hero.</summary>
    [Measure("units")]
    public static void Fight()
    {
        using var game = new PlayedField("meadow");
        var (hero, field) = (game.Hero, game.Hero.Field);
        // Otherwise the hero could walk into the portal and leave the field.
        hero.Place(field.Ground.Nearest(hero.Position + new Vector3(0, 0, 10)), hero.Heading);
        PlayedField.Scene.MAX_SHOW = 2 * Crowd;
        var monsters = Enumerable.Range(0, Crowd).Select(i =>
        {
            var at = field.Ground.Nearest(hero.Position + new Vector3(i % 10 * 1.5f - 7, 0, i / 10 * 1.2f + 3));
            return field.Spawns.Place(field.Content.Monsters[kinds[i % kinds.Length]], new(at, 0), camp: 2);
        }).ToList();

        var (piece, pieces) = (Yardstick.Steps.WarmedUp(), new List<double>());
        // The hero runs to and fro. Returns the processor time of an average frame in milliseconds.
        double Play()
        {
            const int steps = 60;
            var sum = 0.0;
            for (var step = 0; step < steps; step++)
            {
                Input.Post(new(step < steps / 2 ? InputKind.KeyDown : InputKind.KeyUp, Key: Key.A));
                Input.Post(new(step < steps / 2 ? InputKind.KeyUp : InputKind.KeyDown, Key: Key.D));
                foreach (var unit in monsters.Append<Unit>(hero))
                    unit.Stats[field.Content.Stat.Hp] = unit.Stats[field.Content.Stat.HpMax] = 1_000_000;
                monsters.ForEach(monster => monster.Taunt(hero));
                game.StepWorld();
                for (var frame = 0; frame < FramesPerStep; frame++)
                    sum += PlayedField.StepClient().Milliseconds;
                pieces.Add(piece.Run());
            }
            return sum / (steps * FramesPerStep);
        }
        Play();   // warm-up: the hero's spawn protection ends, models load, and the code is optimised
        Play();
        var time = Bench.InTurns(4, Play)[0];

        var units = monsters.ConvertAll(monster => (ZUnitObject)PlayedField.Scene.data.vobjects[monster.Id]);
        Console.WriteLine($"({units.Count(unit => unit.isRealized)} shown, {units.Count(unit => unit.isBattleMode)} fighting)");
        Bench.Beside("units: a frame with 100 that walk and fight, without drawing", time, 3, piece, Bench.Low(pieces));
        Bench.Within("units: allocated by frames without messages in which they walk", AllocatedWhileWalking(units), 1, "bytes");
    }

    static double AllocatedWhileWalking(List<ZUnitObject> units)
    {
        Input.Post(new(InputKind.KeyUp, Key: Key.D));
        foreach (var unit in units)
            unit.SetLongWalkTo(unit.displayPosition + new Vector3(0, 0, 8), speed: 800, ticks: 200, dAngle: 900);
        for (var frame = 0; frame < 180; frame++)   // waits until the last damage numbers have faded
            PlayedField.StepClient();
        return Enumerable.Range(0, 120).Sum(_ => PlayedField.StepClient().Bytes) / 120.0;
    }
}
