using System.Collections;

namespace Larkfield;

/// <summary>The first scene: the opening film, then the publisher's picture, whose clip leads on to the
/// title.</summary>
public class SplashScript : Component
{
    const float Sample = 0.1f, Rest = 0.5f;
    const int Stalled = 2;

    public SceneObject? googleSplashObject;
    public MoviePlayer? googleSplash;
    public SceneObject? halvernCI;
    public LocalSettingScript? localSettingScript;

    protected override void OnCreated()
    {
        GraphicOptionController.SetScreenResolution(0.5f);
        LocalSettingScript.s_settings = localSettingScript;
        LocalSettingScript.InitLocalSetting();
        StartRoutine(wait());
    }

    IEnumerator wait()
    {
        yield return null;
        showGoogleSplash();
    }

    void showGoogleSplash()
    {
        if (!googleSplashObject.Alive() || !googleSplash.Alive() || googleSplash.Duration == 0)
        {
            showHalvernCI();
            return;
        }
        googleSplashObject.SetActive(true);
        StartRoutine(checkStop());
    }

    // Waits for the end of the film. One that no longer moves counts as over.
    IEnumerator checkStop()
    {
        var (previous, stalls, isOver) = (-1, 0, false);
        while (!isOver)
        {
            yield return new WaitSeconds(Sample);
            if (stalls > Stalled)
                break;
            var now = googleSplash!.CurrentTime;
            if (now == previous)
                stalls++;
            else if (now >= googleSplash.Duration)
                (stalls, isOver) = (0, true);
            else
                previous = now;
        }
        yield return new WaitSeconds(Rest - Sample * stalls);
        googleSplashObject!.SetActive(false);
        showHalvernCI();
    }

    void showHalvernCI()
    {
        if (halvernCI.Alive())
            halvernCI.SetActive(true);
    }
}

/// <summary>Called by the animation of the publisher's logo.</summary>
public class SplashAnimation : Component
{
    const float Silence = -80;

    /// <summary>Plays when its object is shown.</summary>
    public AudioSource? splashSound;
    public Widget? splashImage;

    /// <summary>Plays the sound at the volume of the music.</summary>
    public void PlaySound()
    {
        if (!splashSound.Alive())
            return;
        splashSound.volume = Math.Clamp((KeyValueStore.GetFloat("SoundOption_BGMvol", 1) - Silence) / -Silence, 0, 1);
        splashSound.Object.SetActive(true);
    }

    public void SetNativeSize()
    {
        if (splashImage.Alive())
            splashImage.MakePixelPerfect();
    }

    public void MovePatch() => VLSceneManager.LoadPatchScene();
}

/// <summary>Marks a scene that a start begins with.</summary>
public class StartScript : Component;

/// <summary>Brings a screen that was opened by itself into the game's main scene.</summary>
public class InitController : Component
{
    protected override void OnStarted()
    {
        if (!MainDataManager.instance.Alive())
            VLSceneManager.LoadScenes("UI_Default", []);
    }
}
