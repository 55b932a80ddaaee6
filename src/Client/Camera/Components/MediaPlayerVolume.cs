namespace Larkfield;

/// <summary>Events of the video player.</summary>
public enum MediaEvent { None, FinishedPlaying }

/// <summary>Makes the volume of a film's audio source follow the music volume.</summary>
public class MediaPlayerVolume : Component
{
    // A film's volume as a fraction of the music volume.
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

    /// <summary>Called when a headset is plugged in or, if `res` is 0, unplugged. Unplugging may have stopped the
    /// video's sound, so it is started again.</summary>
    public void audioPluggedEvent(int res)
    {
        if (res == 0 && Sound is { IsPlaying: false } sound)
            sound.Play();
    }
}
