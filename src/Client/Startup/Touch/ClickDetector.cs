namespace Larkfield;

/// <summary>Reacts to a touch anywhere.</summary>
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

/// <summary>Does nothing: a part of the publisher's kit on other systems.</summary>
public class VLiOSDebugLogger : SDKComponent;
