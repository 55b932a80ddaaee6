using System.Diagnostics;
using System.Numerics;

namespace Larkfield.Benchmarks;

public static class PlaceBenchmarks
{
    [Measure("place")]
    public static void DrawSquare()
    {
        World.Reset();
        if (Environment.GetEnvironmentVariable("LP") is { } lp) SDL.SDL3.SDL_setenv_unsafe("LP_NUM_THREADS", lp, 1);
        using var window = new GameWindow("Bench", 1280, 720, "offscreen");
        Screen.SetSize(1280, 720);
        ProgramContent.OpenAll("build/content");
        var gl = Renderer.Current!.GL;
        var camera = new SceneObject("Camera").AddComponent<Camera>();
        (camera.ClearFlags, camera.FieldOfView, camera.FarPlane, camera.Transform.Position) = (ClearFlags.Sky, 48, 300, new(7.5f, 3.2f, -13.5f));
        camera.Transform.LookAt(new(-1.5f, 2.1f, 3));
        SceneObject Add(string layout, Vector3 at = default, float turn = 0)
        {
            var made = Bundles.Find("models")!.Load<SceneObject>(layout)!.Instantiate();
            (made.Transform.LocalPosition, made.Transform.LocalEuler) = (at, new(0, turn, 0));
            return made;
        }
        var place = Add("TownSquare");
        Add("HeroTraveller", new(2.5f, 0, -7.5f), 150);
        Add("Baker", new(-7.4f, 0, -2.6f), 95);
        void Say(string what) { var t = Times(() => { Frame.Step(); gl.Finish(); }); Console.WriteLine($"{what}: best {t.Best:0.0} ms, middle {t.Middle:0.0} ms, cpu {t.Cpu:0.0} ms"); }
        foreach (var g in place.GetComponentsBelow<MeshRenderer>().Where(r => r.Mesh.Alive()).GroupBy(r => r.Mesh!.Name).OrderByDescending(g => g.Sum(r => r.Mesh!.IndexCount / 3)).Take(40))
            Console.WriteLine($"{g.Key} x{g.Count()}: {g.First().Mesh!.IndexCount / 3} triangles {g.First().Mesh!.VertexCount} corners, parts {g.First().Mesh!.Parts.Count} faceted {g.First().Mesh!.Parts[0].IsFaceted} {g.First().WorldBounds.Size}");
        Frame.Step(); Screenshot.Save(Environment.GetEnvironmentVariable("PIC") ?? "/tmp/pic.png");
        Say("all");
        var sun = place.GetComponentBelow<DirectionalLight>()!;
        sun.shadowStrength = 0;
        Say("no shadows");
        sun.shadowStrength = 1;
        foreach (var l in place.GetComponentsBelow<PointLight>()) l.Enabled = false;
        Say("no lamps");
        foreach (var l in place.GetComponentsBelow<PointLight>()) l.Enabled = true;
        camera.Transform.LookAt(new(7.5f, 30f, -13.5f));
        Say("sky only");
        camera.Transform.LookAt(new(-1.5f, 2.1f, 3));
        Screen.SetSize(640, 360);
        Say("quarter size");
        Screen.SetSize(1280, 720);
        place.Destroy();
        Say("nothing");
        World.Reset();
    }

    static (double Best, double Middle, double Cpu) Times(Action act, int runs = 60)
    {
        for (var i = 0; i < 10; i++) act();
        var times = new double[runs];
        var cpu = Process.GetCurrentProcess().TotalProcessorTime;
        for (var i = 0; i < runs; i++)
        {
            var since = Stopwatch.GetTimestamp();
            act();
            times[i] = Stopwatch.GetElapsedTime(since).TotalMilliseconds;
        }
        cpu = Process.GetCurrentProcess().TotalProcessorTime - cpu;
        Array.Sort(times);
        return (times[0], times[runs / 2], cpu.TotalMilliseconds / runs);
    }
}
