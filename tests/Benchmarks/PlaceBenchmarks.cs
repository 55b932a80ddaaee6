namespace Larkfield.Benchmarks;

/// The town square with its hero, villagers, lights and the screen over it, as ./play --walk shows it.
public static class PlaceBenchmarks
{
    [Measure("place")]
    public static void DrawSquare()
    {
        World.Reset();
        SDL.SDL3.SDL_setenv_unsafe("LP_NUM_THREADS", "0", 1);   // software drawing on one core: others on the machine disturb it least
        using var window = new GameWindow("Bench", 1280, 720, "offscreen");
        Screen.SetSize(1280, 720);
        ProgramContent.OpenAll("build/content");
        WalkScreen.Open("TownSquare");
        Step(60);
        var gl = Renderer.Current!.GL;
        var standing = Bench.Best(() => { Frame.Step(); gl.Finish(); }, runs: 60);
        var allocated = Bench.Allocated(() => Frame.Step());
        Input.Post(new(InputKind.KeyDown, Key: Key.A));
        Step(30);
        var walking = Bench.Best(() => { Frame.Step(); gl.Finish(); }, runs: 60);
        var allocatedWalking = Enumerable.Range(0, 100).Select(_ => AllocatedByFrame()).Order().ElementAt(70);   // the others start a sound, or see a thing for the first time
        World.Reset();
        Bench.Within("place: the town square at 1280x720, drawn by one core", standing, 50);
        Bench.Within("place: the same while the hero runs", walking, 60);
        Bench.Within("place: allocated by a steady frame", allocated, 1, "bytes");
        Bench.Within("place: allocated by most frames in which he runs", allocatedWalking, 1, "bytes");
    }

    static long AllocatedByFrame()
    {
        var before = GC.GetAllocatedBytesForCurrentThread();
        Frame.Step();
        return GC.GetAllocatedBytesForCurrentThread() - before;
    }

    static void Step(int frames)
    {
        for (var i = 0; i < frames; i++)
            Frame.Step();
    }
}
