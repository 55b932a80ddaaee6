using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Plays a movie: a series of pictures with camera movements and crossfades, with subtitles and
/// sound.</summary>
public sealed class FilmPlayer : Component
{
    /// <summary>Two widgets of the same size that show the movie's pictures in turn, so that each picture can fade into
    /// the next.</summary>
    public TextureWidget? front, back;
    public Label? text;
    public AudioSource? sound;

    /// <summary>The duration of the crossfade between two pictures, in seconds.</summary>
    public float fade = 0.9f;

    MovieShot[] shots = [];
    Texture[] pictures = [];
    float time;

    public bool IsPlaying { get; private set; }
    public float Length => shots.Sum(shot => shot.Seconds);

    /// <summary>Plays a movie from a file in the format of `MovieFile`.</summary>
    public void Play(string name, byte[] file)
    {
        (shots, var clip) = MovieFile.Read(name, file);
        pictures = [.. shots.Select(shot => Pictures.Read(name, shot.Picture))];
        (time, IsPlaying) = (0, shots.Length > 0);
        if (sound.Alive())
        {
            sound.clip = clip;
            sound.Play();
        }
        Show();
    }

    public void Stop()
    {
        IsPlaying = false;
        sound.OrNull()?.Stop();
    }

    protected override void OnUpdate()
    {
        if (!IsPlaying)
            return;
        time += Clock.RealDelta;
        if (time < Length)
            Show();
        else
            Stop();
    }

    protected override void OnDisabled() => Stop();

    protected override void OnDestroyed()
    {
        foreach (var picture in pictures)
            picture.Destroy();
    }

    void Show()
    {
        var (i, begin) = (0, 0f);
        while (i < shots.Length - 1 && time >= begin + shots[i].Seconds)
            begin += shots[i++].Seconds;
        var since = time - begin;
        var isLast = i == shots.Length - 1;
        var share = fade > 0 ? Math.Clamp(since / fade, 0, 1) : 1;
        Place(front, i, since, isLast ? Math.Min(share, Math.Clamp((Length - time) / fade, 0, 1)) : share);
        if (i > 0 && share < 1)
            Place(back, i - 1, since + shots[i - 1].Seconds, 1);
        else
            back.OrNull()?.alpha = 0;
        if (text.Alive())
        {
            text.text = shots[i].Text;
            text.alpha = Math.Clamp(Math.Min(since - 0.3f, shots[i].Seconds - since) / 0.5f, 0, 1);
        }
    }

    void Place(TextureWidget? widget, int shot, float since, float alpha)
    {
        if (!widget.Alive())
            return;
        var progress = Math.Clamp(since / (shots[shot].Seconds + fade), 0, 1);
        var view = Vector3.Lerp(shots[shot].From, shots[shot].To, progress * progress * (3 - 2 * progress));
        widget.mainTexture = pictures[shot];
        widget.uvRect = new(view.X - view.Z / 2, view.Y - view.Z / 2, view.Z, view.Z);
        widget.alpha = alpha;
    }
}
