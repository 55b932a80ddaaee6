using System.Collections;

namespace Larkfield;

/// <summary>A video made of UI animations: the clips and tweens below this object play while it is active.</summary>
public class MoviePlayer : Component
{
    public float seconds;

    /// <summary>The name of the video that the screen has chosen. It has no effect, because this player always plays
    /// the animations below its object.</summary>
    [State] public string Path = "";

    double since;

    /// <summary>The length of the video in milliseconds.</summary>
    public int Duration => (int)(seconds * 1000);
    public int CurrentTime => (int)(Math.Min(Clock.RealTime - since, seconds) * 1000);

    protected override void OnEnabled() => since = Clock.RealTime;
}

/// <summary>Shows the intro picture, which is downloaded first, while the other files are still being
/// downloaded.</summary>
public class IntroPicture : Component
{
    public TextureWidget? picture;

    protected override void OnEnabled()
    {
        if (picture.Alive() && VLAssetBundleManager.IntroStreamFileInfo is { name: { } name, size: > 0 })
            StartRoutine(Read(picture, name, VLAssetBundleManager.GetAssetBundleStreamingPath(name)));
    }

    static IEnumerator Read(TextureWidget picture, string name, string path)
    {
        var reading = Task.Run(() => Pictures.Read(name, File.ReadAllBytes(path)));
        while (!reading.IsCompleted)
            yield return null;
        Guard.Run(() => picture.mainTexture = reading.GetAwaiter().GetResult());
    }
}
