namespace Larkfield.Benchmarks;

public static class MiniMapBenchmarks
{
    const int Pairs = 60;

    /// <summary>Measures how much the minimap adds to the time of a frame. Frames with and without it alternate, so
    /// that load from other processes affects both.</summary>
    [Measure("minimap")]
    public static void ShareOfAFrame()
    {
        using var field = new PlayedField("meadow");
        for (var step = 0; step < 60; step++)
        {
            field.StepWorld();
            PlayedField.StepClient();
            Thread.Sleep(5);   // gives other threads time to load models
        }
        var minimap = World.Find("TopRight/MiniMap").OrNull() ?? throw new InvalidOperationException("The HUD shows no minimap");
        Renderer.Current!.IsPaused = false;
        var shares = new List<double>();
        for (var i = 0; i < Pairs; i++)
            shares.Add(TimeFrame(minimap, isShown: true) / TimeFrame(minimap, isShown: false) - 1);
        Bench.Within("minimap, added to a frame", shares.Order().ElementAt(Pairs / 2) * 100, 10, "%");
    }

    static double TimeFrame(SceneObject minimap, bool isShown)
    {
        minimap.SetActive(isShown);
        DrawFrame();   // not measured, because this frame also updates the HUD's layout
        return Bench.Work(DrawFrame);
    }

    static void DrawFrame()
    {
        Frame.Step();
        Renderer.Current!.GL.Finish();
    }
}
