namespace Larkfield;

/// <summary>Sets up the sound of a scene that is started on its own, without the game's normal startup: shared sounds,
/// music player and the scene's own sounds.</summary>
[UnusedHere]
public sealed class SceneAudioController : Component
{
    public SceneObject? MasterAudio, PlaylistController;
    public SceneObject?[] m_CurrentSceneSounds = [];

    [State] public SceneObject? SceneSounds;

    protected override void OnCreated()
    {
        PlaylistController.OrNull()?.Instantiate();
        MasterAudio.OrNull()?.Instantiate();
        SceneSounds = new("SceneSounds");
        foreach (var template in m_CurrentSceneSounds)
            template.OrNull()?.Instantiate(SceneSounds);
    }
}
