namespace Larkfield;

/// <summary>On the hero screen: sets light and scale of the models below it.</summary>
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
