namespace Larkfield;

/// <summary>Adapts the UI's camera to very wide phone screens. Has no effect on a computer.</summary>
[UnusedHere]
public class IPhoneXCam : Component
{
    const int TallScreen = 100;

    public float ix_y = -0.05f, ix_orthoSize = 1.03f;

    static bool IsTall
    {
        get
        {
            LocalSettingScript.Load();
            return LocalSettingScript.S_IPHONEX_SCREEN_HALF_WIDTH >= TallScreen;
        }
    }

    public float GetOrhSize(float origin) => IsTall ? ix_orthoSize : origin;

    protected override void OnEnabled()
    {
        if (!IsTall || Object.GetComponent<Camera>() is not { } camera)
            return;
        camera.OrthographicSize = ix_orthoSize;
        Transform.Position = Transform.Position with { Y = ix_y };
    }
}
