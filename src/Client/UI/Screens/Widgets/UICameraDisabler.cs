namespace Larkfield;

/// <summary>Marks the UI camera, which is kept when scenes change and on return to the title.</summary>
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
