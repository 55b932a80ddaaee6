namespace Larkfield.Engine;

/// <summary>Runs the interface's work in each frame: touches after the input, layout and draw calls before the
/// drawing.</summary>
static class UILoop
{
    static readonly List<ILaidOut> waiting = [];
    static int seenTree, pass;

    static UILoop()
    {
        Input.Start();   // its step comes first
        Frame.Every(FramePhase.Input, Pointers.Step);
        Frame.Every(FramePhase.Layout, Refresh);
        Renderer.Add(new PanelDrawing());
    }

    /// <summary>Makes sure that a container is laid out before the next drawing, even if it was shown after the
    /// updates.</summary>
    public static void Await(ILaidOut container) => waiting.Add(container);

    static void Refresh()
    {
        var pixelSize = UIRoot.PixelSize;
        UIRoot.FitAll();
        if (pixelSize != UIRoot.PixelSize)
            Panel.RebuildAll();   // letters are rasterised for their size on the screen
        LayOutWaiting();
        OverWorld.UpdateAll();
        Anchor.UpdateFollowing();
        FollowTree();
        var panels = Panel.All;
        var from = pass;
        do
        {
            pass++;
            Label.FontsMoved = false;
            for (var i = 0; i < panels.Count; i++)
                panels[i].Prepare(pass);
        } while (Label.FontsMoved && pass - from < 4);
        for (var i = 0; i < panels.Count; i++)
            panels[i].Finish();
    }

    static void LayOutWaiting()
    {
        for (var i = 0; i < waiting.Count; i++)
            if (waiting[i].Alive())
                Guard.Run(waiting[i].LayOutNow);
        waiting.Clear();
    }

    static void FollowTree()
    {
        if (seenTree == SceneObject.TreeVersion)
            return;
        seenTree = SceneObject.TreeVersion;
        Panel.ForgetOrder();
    }

    /// <summary>Refreshes only the order of the widgets, to find what a touch hits on something that was just
    /// shown.</summary>
    public static void RefreshOrder()
    {
        FollowTree();
        var panels = Panel.All;
        for (var i = 0; i < panels.Count; i++)   // `foreach` would allocate, and names of units ask often
            panels[i].PrepareOrder();
    }

    internal static void Reset()
    {
        waiting.Clear();
        Panel.ForgetAll();
        UIRoot.Reset();
        Pointers.Reset();
    }
}

/// <summary>Places its children once after it was shown or asked to.</summary>
interface ILaidOut
{
    void LayOutNow();
}
