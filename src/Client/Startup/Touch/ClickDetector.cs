namespace Larkfield;

/// Reacts to a touch anywhere.
public class ClickDetector : Component
{
    public enum doSomething { Disable, CallBack }

    public doSomething afterClickDo;

    public event EventManager.VoidDelegate? onDetectClick;

    protected override void OnUpdate()
    {
        if (Input.Touches.Count == 0)
            return;
        if (afterClickDo == doSomething.CallBack)
        {
            if (onDetectClick == null)
                Log.Error("No CallBack. Please disable me.");
            onDetectClick.Raise();
            return;
        }
        if (afterClickDo != doSomething.Disable)
            Log.Error("No DoSomething. Disable.");
        Object.SetActive(false);
    }
}

/// Part of the publisher's kit on other systems.
public class VLiOSDebugLogger : SDKComponent;
