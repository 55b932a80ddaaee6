namespace Larkfield;

/// <summary>Stepped at the start of each frame for as long as it answers true.</summary>
public interface IUpdateAtFrame
{
    bool UpdateFrame();
}

/// <summary>Stepped after the camera has moved, for as long as it answers true.</summary>
public interface ILateUpdateModule
{
    bool LateUpdate();
}

/// <summary>Steps the field's objects. Registering twice keeps one entry; modules may come and go while they are
/// stepped.</summary>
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

/// <summary>The object manager of figures outside a battle. Its modules are stepped only by whoever calls
/// `ProcessUpdateFrames`.</summary>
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
