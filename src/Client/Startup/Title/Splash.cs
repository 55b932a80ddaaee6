using System.Collections;

namespace Larkfield;

/// <summary>The first scene: plays the opening video, then the publisher's logo animation, which opens the title scene
/// when it ends.</summary>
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

    // Waits for the end of the video. Also continues if playback has stalled.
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

/// <summary>The functions that the animation of the publisher's logo calls.</summary>
public class SplashAnimation : Component
{
    const float Silence = -80;

    /// <summary>The sound of the logo. It starts playing when its object is activated.</summary>
    public AudioSource? splashSound;
    public Widget? splashImage;

    /// <summary>Plays the logo's sound as loudly as music, whose volume the player can set in the options.</summary>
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

/// <summary>Marks a scene that can be the first one when the game starts. No code reads this mark.</summary>
[UnusedHere]
public class StartScript : Component;

/// <summary>Loads the game's main scene if this screen was opened directly, without starting the game.</summary>
[UnusedHere]
public class InitController : Component
{
    protected override void OnStarted()
    {
        if (!MainDataManager.instance.Alive())
            VLSceneManager.LoadScenes("UI_Default", []);
    }
}
