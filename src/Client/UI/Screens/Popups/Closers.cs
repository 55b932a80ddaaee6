namespace Larkfield;

/// <summary>A button that closes its popup.</summary>
public class PopupCloser : Component
{
    // The name of the button in a window's upper right corner.
    const string Cross = "Close";

    public SceneObject? PopupLayer;

    protected override void OnStarted()
    {
        Object.GetOrAddComponent<UIButtonHandler>().handler = closePopup;
        if (Name == Cross && !Object.GetComponentBelow<WayBackHand>(includeInactive: true).Alive())
            Object.AddComponent<CloseWindowHand>();
    }

    public void closePopup()
    {
        if (PopupLayer.Alive())
        {
            PopupManager.close(PopupLayer);
            return;
        }
        Log.Error("Check PopupLayer : " + Object.Name);
        PopupManager.close(isAll: false);
    }
}

/// <summary>Closes a popup automatically, `DelayTime` seconds after it was shown.</summary>
[UnusedHere]
public class PopupDelayCloser : Component
{
    public float DelayTime = 1;
    public SceneObject? self;

    protected override void OnEnabled()
    {
        CancelCalls(nameof(Close));
        CallLater(nameof(Close), DelayTime);
    }

    void Close()
    {
        if (self.Alive())
        {
            PopupManager.close(self);
            return;
        }
        Log.Error("Check Self : " + Object.Name);
        PopupManager.close(isAll: false);
    }
}

/// <summary>Calls `closeAction` when the close button is tapped. The screen that uses this template sets the
/// action.</summary>
[UnusedHere]
public class PopupCloseLinker : Component, IPopupCloseLinker
{
    public SceneObject? CloseObject;
    public Action? closeAction { get; set; }

    protected override void OnStarted()
    {
        if (CloseObject.Alive())
            CloseObject.GetOrAddComponent<UIButtonHandler>().handler = () => closeAction?.Invoke();
    }
}

/// <summary>Refers to the list in this popup or toast, so that the code that opens it can fill the list.</summary>
public class PopupGridMapperDelegate : Component
{
    public GridMapper? gridMapper;
}

public class PopupDataMapperDelegate : Component
{
    public DataMapper? dataMapper;
}
