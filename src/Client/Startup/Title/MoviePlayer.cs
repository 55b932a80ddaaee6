using System.Collections;

namespace Larkfield;

/// <summary>A film that the interface draws: clips and tweens below this object play while it is shown.</summary>
public class MoviePlayer : Component
{
    public float seconds;

    /// <summary>Which film it is, where a screen has several to choose from.</summary>
    [State] public string Path = "";

    double since;

    /// <summary>In milliseconds.</summary>
    public int Duration => (int)(seconds * 1000);
    public int CurrentTime => (int)(Math.Min(Clock.RealTime - since, seconds) * 1000);

    protected override void OnEnabled() => since = Clock.RealTime;
}

/// <summary>Shows the picture that comes first of all content, while the rest is still on its way.</summary>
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
