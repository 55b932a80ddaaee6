namespace Larkfield;

/// <summary>Applies the light settings of the `MapSettingController` on the same object.</summary>
[UnusedHere]
public class VLSetLightModeSetting : Component
{
    protected override void OnStarted() => GetComponent<MapSettingController>().OrNull()?.LightModeSetting();
}

[UnusedHere]
public class VLSetShaderKeword : Component
{
    protected override void OnStarted() => Shader.SetGlobalKeyword("LIGHTMODE_MIXED", true);
}
