namespace Larkfield;

/// <summary>On the hero screen: models below it get the light and the size that belong there.</summary>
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
