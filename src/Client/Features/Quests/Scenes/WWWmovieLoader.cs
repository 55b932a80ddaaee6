using System.Collections;

namespace Larkfield;

/// <summary>A quest scene that is a movie: a file that came with the game's content.</summary>
public class WWWmovieLoader : Component
{
    /// <summary>The URL of the movie. If `filename` is set, that file is played instead.</summary>
    public string url = "", filename = "";

    MovieScreen? screen;

    protected override void OnEnabled() => QuestDialogueController.HoldCameraCutScene();

    protected override void OnStarted()
    {
        if (filename != "")
        {
            if (VLAssetBundleManager.ResourceStreamFileInfo.ContainsKey(filename))
                url = "file://" + Path.GetFullPath(VLAssetBundleManager.GetAssetBundleStreamingPath(filename));
            else
                Log.Error($"There is no stream file {filename}");
            Log.Info("WWWmovieLoader path : " + url);
        }
        StartRoutine(PlayMovie());
    }

    // A change of stage unloads this scene and so ends `PlayMovie`, but the popup layer with the movie remains.
    protected override void OnDisabled()
    {
        screen.OrNull()?.Object.Destroy();
        if (!VLSceneManager.IsLeaving && MainDataManager.instance.Alive())
            QuestDialogueController.ReleaseCameraCutScene();
    }

    public IEnumerator PlayMovie()
    {
        while (LoadingController.isLoadingStatus() || MainDataManager.userInfoMgr is { IsChangingStage: true })
            yield return null;   // the player is leaving the stage, which usually unloads this scene
        LoadingController.OnBG();
        var path = url.Replace("file:///", "/").Replace("file://", "");
        var exists = File.Exists(path);
        Log.Info($"PlayMovie file.Exists:{exists} file.Length:{(exists ? new FileInfo(path).Length : 0)}");
        Log.Info("PlayMovie url:" + url);
        screen = exists ? MovieScreen.Open(path) : null;
        while (screen.Alive() && screen.IsPlaying)
            yield return null;
        screen.OrNull()?.Object.Destroy();
        yield return new WaitEndOfFrame();
        Log.Info("Video playback completed.");
        NewQuestSceneManager.UnloadQuestScene();
    }
}

/// <summary>Plays a movie over the whole window.</summary>
public class MovieScreen : Component
{
    // Seconds at the start of a movie during which it can't be skipped, because the player may still be pressing keys
    // to fight.
    const float Grace = 3;

    public FilmPlayer? player;
    float seen;

    public bool IsPlaying => player is { IsPlaying: true };

    /// <summary>Opens a screen that plays a movie. If the file can't be played, logs an error and returns
    /// null.</summary>
    public static MovieScreen? Open(string path)
    {
        if (PopupManager.NoticeLayer is not { } layer || VLAssetManager.InstantiateToParentZeroPos<SceneObject>(
            VLAssetManager.POPUP, "MovieScreen", layer.Transform, true) is not { } made)
            return null;
        var screen = made.GetComponent<MovieScreen>();
        try
        {
            screen!.player!.Play(Path.GetFileNameWithoutExtension(path), File.ReadAllBytes(path));
            return screen;
        }
        catch (Exception e) when (e is IOException or BundleException or FormatException)
        {
            Log.Error($"The movie {path} can't be played: {e.Message}");
            made.Destroy();
            return null;
        }
    }

    protected override void OnEnabled() => MapSettingController.instance.OrNull()?.SetSilent(true);
    protected override void OnDisabled() => MapSettingController.instance.OrNull()?.SetSilent(false);

    /// <summary>Stops the movie when the player skips it. Has no effect in the first `Grace` seconds.</summary>
    public void Stop()
    {
        if (seen > Grace)
            player.OrNull()?.Stop();
    }

    protected override void OnUpdate()
    {
        seen += Clock.RealDelta;
        if (Input.WentDown(Key.Enter) && !PopupManager.AboveScene.Alive())
            Stop();
    }
}
