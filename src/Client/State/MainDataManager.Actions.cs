namespace Larkfield;

/// The hub runs on the main thread before everything else of a frame: replies are applied before screens look at the data.
[UpdatesFirst]
public partial class MainDataManager : Component
{
    static readonly MainThreadQueue onMainThread = new();
    static bool clear_mem, clear_mem_check;

    public static MainDataManager? instance;

    /// The main screens are up: errors no longer lead back to the title.
    public bool IsLoadedUIDefault;

    /// Any thread may post; the actions run in their order, at the beginning of a later frame.
    public static void AddMainAction(Action a) => onMainThread.Post(a);

    protected override void OnCreated()
    {
        if (!instance.Alive())
            instance = this;
    }

    protected override void OnUpdate() => RunMainActions();

    internal static void RunMainActions() => onMainThread.Drain();

    /// Frees assets that nothing uses, on devices that are short of memory.
    public static void ClearMemory()
    {
        if (!clear_mem_check)
            clear_mem = GC.GetGCMemoryInfo().TotalAvailableMemoryBytes < 1500L << 20;
        clear_mem_check = true;
        if (clear_mem)
            Bundles.ReleaseUnused();
    }
}
