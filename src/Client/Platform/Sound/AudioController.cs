using System.Collections;

namespace Larkfield;

/// <summary>Plays one sound when its object is first enabled and another when it is disabled. The name of a sound is
/// that of the first child of `audioObject` or `destroyAudioObject`.</summary>
[UnusedHere]
public class AudioController : Component
{
    const float Lifetime = 60;

    public bool audioPlay, destroyAudioPlay;
    public SceneObject? audioObject, destroyAudioObject;

    SceneObject? audioRoot;

    protected override void OnCreated() => StartRoutine(SearchAudioRoot());

    // Waits for the object "audioRoot", which is created during startup.
    IEnumerator SearchAudioRoot()
    {
        while (!(audioRoot = World.Find("audioRoot")).Alive())
            yield return null;
    }

    protected override void OnStarted()
    {
        if (audioPlay)
            PlaySound(audioObject);
    }

    protected override void OnDisabled()
    {
        if (destroyAudioPlay)
            PlaySound(destroyAudioObject);
    }

    void PlaySound(SceneObject? template)
    {
        if (!audioRoot.Alive())
        {
            Log.Error("[Tamsin] AudioController::PlaySound audioRoot is null!!!");
            return;
        }
        if (!template.Alive() || template.Children.Count == 0)
            return;
        var sounds = template.Instantiate(audioRoot);
        SoundGroups.Play(sounds.Children[0].Name);
        sounds.DestroyAfter(Lifetime);
    }
}

/// <summary>Plays sounds whose names begin with `PREFIX`, such as those of one NPC, at the position of this component's
/// object.</summary>
public class VLSoundControl : Component
{
    public bool force2d;
    public string PREFIX = "Sound_NPC_Village_Aisha";

    public void Play(string key)
    {
        var group = $"{PREFIX}.{key}";
        if (force2d)
            SoundGroups.Play(group, 1, 1);
        else
            SoundGroups.PlayAt(Transform, group);
    }
}
