namespace Larkfield;

/// <summary>Applies the graphics options to a field camera.</summary>
public class VLCameraOptionControl : Component
{
    // Render scale, per axis, of the field when the full-size texture option is off.
    const float ReducedScale = 0.75f;

    public static string? GetArchitecture() => Platform.Architecture;

    protected override void OnCreated() => CheckChanged();

    public void CheckChanged()
    {
        if (GetComponent<Camera>() is not { } camera)
            return;
        if (GetComponent<PostProcessing>() is { } effects)
        {
            effects.Enabled = GraphicOptionSetter.IsOn(GO_CameraEffects.keyName);
            if (effects.Enabled)
                effects.profile.OrNull()?.bloom = GraphicOptionSetter.IsOn(GO_HDR.keyName);
        }
        camera.RenderScale = GraphicOptionSetter.IsOn(GO_Texture.keyName) ? 1 : ReducedScale;
        camera.Smooths = false;
        World.Find("Label_Resolution").OrNull()?.GetComponent<Label_ScreenResolution>().OrNull()?.PrintInfo();
    }
}
