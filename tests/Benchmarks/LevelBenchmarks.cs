using System.Numerics;

namespace Larkfield.Benchmarks;

/// <summary>Measures drawing the scenery of each level, without characters or HUD. Uses the default graphics level for
/// software rendering.</summary>
public static class LevelBenchmarks
{
    // The maximum time for drawing a frame, in milliseconds, on one core of a machine of normal speed.
    const double Budget = 26;

    [Measure("scenery")]
    public static void DrawLevels()
    {
        // draw on only one core, so that other processes disturb the measurement less
        SDL.SDL3.SDL_setenv_unsafe("LP_NUM_THREADS", "0", 1);
        using var window = new GameWindow("Bench", 1280, 720, "offscreen");
        Screen.SetSize(1280, 720);
        World.Reset();
        ProgramContent.OpenAll("build/content");
        var piece = Yardstick.DrawingWith(Renderer.Current!.GL);
        Draw(piece, "Meadow", new(0, 0, -40), new(14, 0, -18));
        Draw(piece, "TownSquare", new(0, 0, -12), new(20, 0, 1));
        Draw(piece, "OldWood", new(0, 0, -50), new(22, 0, -8));
        Draw(piece, "Ferry", new(0, 0.6f, -42), new(0, 0.6f, 24));
        Draw(piece, "Ring", new Vector3(0, 0, -10));
        Draw(piece, "Castle", new(0, 0, -44), new(0, 0, -4), new(0, 0, 44));
        Draw(piece, "Cellar", new(0, 0, -38), new(0, 0, 0), new(0, 0, 26));
        World.Reset();
    }

    // Draws the view in four directions from each place, and reports the slowest one.
    static void Draw(Yardstick piece, string level, params Vector3[] places)
    {
        Scenes.Load(level);
        for (var i = 0; i < 10; i++)
            Frame.Step();
        if (Scenes.Find(level) == null)
            throw new InvalidOperationException($"The level {level} was not loaded");
        GraphicOptionSetter.SetLevel(GraphicOptionSetter.DEFINED_FAST);
        var camera = World.FindWithTag("MainCamera")!.GetComponent<Camera>()!;
        camera.HorizontalFieldOfView = 72;
        var gl = Renderer.Current!.GL;
        var views = new List<(double Ours, double Piece)>();
        foreach (var place in places)
            foreach (var way in (Vector3[])[Vector3.UnitZ, Vector3.UnitX, -Vector3.UnitZ, -Vector3.UnitX])
            {
                camera.Transform.Position = place - way * 7.6f + new Vector3(0, 4.05f, 0);
                camera.Transform.LookAt(place + new Vector3(0, 1.45f, 0));
                var times = Bench.InTurns(25, () => Bench.Work(() => { Frame.Step(); gl.Finish(); }), piece.Run);
                views.Add((times[0], times[1]));
            }
        var dearest = views.MaxBy(view => view.Ours / view.Piece);
        Bench.Beside($"scenery: the dearest view of {level} (mean {views.Average(view => view.Ours):0.0} ms), on one core",
            dearest.Ours, Budget, piece, dearest.Piece);
    }
}
