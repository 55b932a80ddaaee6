namespace Larkfield;

/// <summary>Sets up sound for a scene that runs without the game's start: the shared sounds, the music player, and its
/// own.</summary>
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
