namespace Larkfield;

/// <summary>Marks the interface's camera, which outlives everything, also the way back to the title.</summary>
public class UICameraDisabler : Component
{
    [State] public static UICameraDisabler? instance;

    protected override void OnCreated()
    {
        if (instance.Alive())
            return;
        instance = this;
        World.Keep(Object);
    }
}
