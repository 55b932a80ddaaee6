namespace Larkfield;

/// <summary>Opens a tutorial `delay` seconds after its object is first shown.</summary>
[UnusedHere]
public class TutorialOpener : Component
{
    public string TutorialName = "";
    public float delay;

    protected override void OnStarted() => CallLater(nameof(showTutorial), delay);

    public void showTutorial() => PopupManager.showTutorial(TutorialName);
}

/// <summary>Opens a tutorial when its object is hidden or destroyed.</summary>
[UnusedHere]
public class TutorialOpenerOnDisable : Component
{
    public string TutorialName = "";

    protected override void OnDisabled() => PopupManager.showTutorial(TutorialName);
}

/// <summary>Scales the sprite on this object once, by the ratio between the size of `PARENT_OBJ` and the size for which
/// the layout was designed.</summary>
[UnusedHere]
public class TutorialSpriteReszier : Component
{
    public int BASE_WIDTH, BASE_HEIGHT;

    /// <summary>This object's sprite is scaled in proportion to the sprite on `PARENT_OBJ`.</summary>
    public SceneObject? PARENT_OBJ;

    [State] public bool isOperate;

    protected override void OnUpdate()
    {
        if (isOperate)
            return;
        isOperate = true;
        if (GetComponent<Sprite>() is not { } own || PARENT_OBJ.OrNull()?.GetComponent<Sprite>() is not { } parent
            || BASE_WIDTH == 0 || BASE_HEIGHT == 0)
            return;
        var (across, up) = ((float)parent.width / BASE_WIDTH, (float)parent.height / BASE_HEIGHT);
        if (Transform.LocalRotation.Z != 0)
            (across, up) = (up, across);
        own.SetSize(Round(across * own.width), Round(up * own.height));

        static int Round(float size) => (int)MathF.Round(size, MidpointRounding.ToEven);
    }
}
