using System.Collections;

namespace Larkfield;

// The map's music and ambient sound, and the boss theme, which gets louder as the hero approaches a boss.
public sealed partial class MapSettingController
{
    /// <summary>The map music and the boss theme cross-fade over a range of distances to the boss. This is half of that
    /// range, in metres.</summary>
    public const float m_InterSoundValue = 5;

    // Passed as the distance to the boss when there is none, which silences the boss theme.
    const float NoBoss = 100;

    /// <summary>The objects that play the map's music, its ambient sound and the boss theme.</summary>
    public SceneObject? m_Map_BGM_Sound, m_Map_Ambience_Sound, m_Map_Boss_Sound;

    /// <summary>The distance to the boss, in metres, at which the map music and the boss theme are equally
    /// loud.</summary>
    public float m_DistanceToBossValue = 15;

    bool soundsAreSetUp, m_bBossSoundOnOff;

    // The current volume of the boss theme, not a distance.
    float m_fDistanceToBoss;

    // The volume of the map's music and the boss theme together.
    float masterBGMVolume;
    Routine? bossFade;

    static string GroupOf(SceneObject? sound) => sound.Alive() && sound.Children.Count > 0 ? sound.Children[0].Name : "";

    IEnumerator SearchAudioRoot()
    {
        SceneObject? root;
        while (!(root = World.Find("audioRoot")).Alive())
            yield return null;
        m_Map_BGM_Sound = m_Map_BGM_Sound.OrNull()?.Instantiate(root);
        m_Map_Ambience_Sound = m_Map_Ambience_Sound.OrNull()?.Instantiate(root);
        m_Map_Boss_Sound = m_Map_Boss_Sound.OrNull()?.Instantiate(root);
        soundsAreSetUp = true;
        foreach (var sound in (SceneObject?[])[m_Map_BGM_Sound, m_Map_Ambience_Sound])
            if (sound.Alive())
                SoundGroups.Play(GroupOf(sound));
        masterBGMVolume = SoundGroups.GetVolume(GroupOf(m_Map_BGM_Sound));
    }

    void DestroySounds()
    {
        if (!soundsAreSetUp)
            // Until the sounds are set up, these fields contain shared templates, which must not be destroyed.
            return;
        m_Map_BGM_Sound.Destroy();
        m_Map_Ambience_Sound.Destroy();
        m_Map_Boss_Sound.Destroy();
    }

    /// <summary>Pauses the map's sounds while a screen with its own sound covers the field.</summary>
    public void SetSilent(bool isSilent)
    {
        if (!soundsAreSetUp)
            return;
        foreach (var sound in (SceneObject?[])[m_Map_BGM_Sound, m_Map_Ambience_Sound, m_Map_Boss_Sound])
            if (isSilent)
                SoundGroups.Pause(GroupOf(sound));
            else if (sound != m_Map_Boss_Sound || m_bBossSoundOnOff)
                SoundGroups.Play(GroupOf(sound));
    }

    /// <summary>Sets how far away the boss is, in metres; the nearer it is, the louder its theme. Pass 100 if there is
    /// no boss.</summary>
    public void SetBossDistance(float fDistanceToBoss)
    {
        if (!soundsAreSetUp || !m_Map_Boss_Sound.Alive())
            return;
        if (fDistanceToBoss == NoBoss || float.IsInfinity(fDistanceToBoss))
        {
            if (m_fDistanceToBoss != 0 && m_bBossSoundOnOff)
                bossFade = StartRoutine(BossDieFadeSound());
            return;
        }
        bossFade?.Stop();   // Otherwise, the fade-out after the last boss would silence the boss theme again.
        if (!m_bBossSoundOnOff)
            SoundGroups.Play(GroupOf(m_Map_Boss_Sound));
        m_bBossSoundOnOff = true;
        var nearness = (m_DistanceToBossValue + m_InterSoundValue - fDistanceToBoss) / (2 * m_InterSoundValue);
        MixThemes(Math.Clamp(nearness, 0, 1) * masterBGMVolume);
    }

    void MixThemes(float bossVolume)
    {
        m_fDistanceToBoss = bossVolume;
        SoundGroups.SetVolume(GroupOf(m_Map_BGM_Sound), masterBGMVolume - bossVolume);
        SoundGroups.SetVolume(GroupOf(m_Map_Boss_Sound), bossVolume);
    }

    IEnumerator BossDieFadeSound()
    {
        m_bBossSoundOnOff = false;
        while (true)
        {
            MixThemes(Math.Max(0, m_fDistanceToBoss - Clock.GameDelta));
            if (m_fDistanceToBoss == 0)
                break;
            yield return null;
        }
        SoundGroups.Pause(GroupOf(m_Map_Boss_Sound));
    }
}
