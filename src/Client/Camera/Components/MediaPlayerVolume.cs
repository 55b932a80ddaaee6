namespace Larkfield;

/// <summary>Events of a film.</summary>
public enum MediaEvent { None, FinishedPlaying }

/// <summary>Makes a film's sound, which is the audio source beside it, follow the music volume.</summary>
public class MediaPlayerVolume : Component
{
    // The share of the music's volume at which a film plays.
    const float Share = 0.2f;

    public AudioMixer? m_AudioMixer;

    AudioSource? Sound => GetComponent<AudioSource>().OrNull();

    protected override void OnStarted()
    {
        var decibels = StoredOption.Volume(GraphicOptionController.BgmKey);
        if (decibels == 0 && m_AudioMixer.Alive())
            decibels = m_AudioMixer.Get("BGMvol");
        SetVolume(Math.Clamp(GraphicOptionItem.Decibel2Linear(decibels) * Share, 0, 1));
    }

    public void SetVolume(float volume) => Sound.OrNull()?.volume = volume;

    /// <summary>Called when the headset was plugged in, or pulled out (0). A film that was stopped by that goes
    /// on.</summary>
    public void audioPluggedEvent(int res)
    {
        if (res == 0 && Sound is { IsPlaying: false } sound)
            sound.Play();
    }
}
