namespace Larkfield.Engine;

/// <summary>Updates the user interface in each frame: handles touches after reading the input, and prepares layouts and
/// draw calls before drawing.</summary>
static class UILoop
{
    static readonly List<ILaidOut> waiting = [];
    static int seenTree, pass;

    static UILoop()
    {
        Input.Start();   // Register the input's step first, because the steps below need the input of the same frame.
        Frame.Every(FramePhase.Input, Pointers.Step);
        Frame.Every(FramePhase.Layout, Refresh);
        Renderer.Add(new PanelDrawing());
    }

    /// <summary>Makes sure that the container's layout is updated before the next drawing, even if it was shown after
    /// this frame's updates.</summary>
    public static void Await(ILaidOut container) => waiting.Add(container);

    static void Refresh()
    {
        var pixelSize = UIRoot.PixelSize;
        UIRoot.FitAll();
        if (pixelSize != UIRoot.PixelSize)
            Panel.RebuildAll();   // The letters were drawn for the old pixel size, so they must be drawn again.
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

    /// <summary>Updates only the drawing order of the widgets. Needed to find the widget under a touch if something has
    /// just been shown.</summary>
    public static void RefreshOrder()
    {
        FollowTree();
        var panels = Panel.All;
        for (var i = 0; i < panels.Count; i++)   // `foreach` would allocate each time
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

/// <summary>A container whose layout runs once after it was shown, or on request.</summary>
interface ILaidOut
{
    void LayOutNow();
}
