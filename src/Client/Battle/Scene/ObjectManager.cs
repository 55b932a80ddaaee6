namespace Larkfield;

/// <summary>A module that runs at the start of each frame until it returns false.</summary>
public interface IUpdateAtFrame
{
    bool UpdateFrame();
}

/// <summary>A module that runs in each frame after the camera has moved, until it returns false.</summary>
public interface ILateUpdateModule
{
    bool LateUpdate();
}

/// <summary>Calls the registered modules in each frame, for example to move units. Registering a module twice has no
/// effect. Modules may be added and removed during an update.</summary>
public interface IVLObjectMaanger
{
    void RegisterLateUpdateModule(ILateUpdateModule o);
    void UnregisterLateUpdateModule(ILateUpdateModule o);
    void RegisterUpdateFrame(IUpdateAtFrame f);
    void UnregisterUpdateFrame(IUpdateAtFrame f);

    /// <summary>The animation set of units: "town", "battle" or "cutscene".</summary>
    string getUnitAnimType { get; }

    void ProcessUpdateFrames();
}

/// <summary>The object manager for characters outside a battle. Its modules only run when `ProcessUpdateFrames` is
/// called.</summary>
public class VLObjectManagerDummy(string unitAnimType) : IVLObjectMaanger
{
    public static readonly VLObjectManagerDummy instance = new("town");
    public static readonly VLObjectManagerDummy instance_cutscene = new("cutscene");
    public static readonly VLObjectManagerDummy instance_battle = new("battle");

    readonly ModuleList<IUpdateAtFrame> updates = new(module => module.UpdateFrame());

    public string getUnitAnimType { get; set; } = unitAnimType;

    public void RegisterUpdateFrame(IUpdateAtFrame f) => updates.Add(f);
    public void UnregisterUpdateFrame(IUpdateAtFrame f) => updates.Remove(f);
    public void ProcessUpdateFrames() => updates.Step();

    public void RegisterLateUpdateModule(ILateUpdateModule o) { }
    public void UnregisterLateUpdateModule(ILateUpdateModule o) { }
}
