namespace Larkfield;

/// <summary>Switches to the lighting of the hero screen while enabled, and back to the field's lighting when
/// disabled.</summary>
[UnusedHere]
public class ChangeHeroConfigUI : Component
{
    protected override void OnEnabled() => SetLight(false);
    protected override void OnDisabled() => SetLight(true);

    static void SetLight(bool ofTheField)
    {
        Shader.SetGlobalKeyword("DEFAULTSH_ON", ofTheField);
        Shader.SetGlobalKeyword("DEFAULTSH_OFF", !ofTheField);
    }
}
