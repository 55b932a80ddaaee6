namespace Larkfield;

/// <summary>Waits until the player touches the screen anywhere. Then hides its object or raises `onDetectClick`,
/// depending on `afterClickDo`.</summary>
[UnusedHere]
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

/// <summary>Does nothing. Belongs to the publisher's SDK for other platforms; kept for layouts.</summary>
[UnusedHere]
public class VLiOSDebugLogger : SDKComponent;
