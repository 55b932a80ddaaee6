namespace Larkfield;

/// <summary>Keeps the UI camera when scenes change and when the player returns to the title. Despite its name, this
/// component disables nothing.</summary>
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
