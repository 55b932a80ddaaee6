using System.Collections;

namespace Larkfield;

// The map's music and ambience, and the boss theme that is mixed in while a boss is near.
public sealed partial class MapSettingController
{
    /// <summary>Half the width of the band of distances in which the two themes cross-fade, in metres.</summary>
    public const float m_InterSoundValue = 5;

    // The distance at which the boss theme is silent. It stands for "no boss".
    const float NoBoss = 100;

    /// <summary>Templates whose first child is the sound group. Each is replaced by its instance once the audio root is
    /// there.</summary>
    public SceneObject? m_Map_BGM_Sound, m_Map_Ambience_Sound, m_Map_Boss_Sound;

    /// <summary>The distance to the boss at which both themes are equally loud: the middle of the cross-fade
    /// band.</summary>
    public float m_DistanceToBossValue = 15;

    bool soundsAreSetUp, m_bBossSoundOnOff;

    // The volume of the boss theme.
    float m_fDistanceToBoss;

    // The volume for the map's music, which the two themes share.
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
            return;   // the fields still hold the bundle's templates
        m_Map_BGM_Sound.Destroy();
        m_Map_Ambience_Sound.Destroy();
        m_Map_Boss_Sound.Destroy();
    }

    /// <summary>Silences the map while something that has a sound of its own covers the field.</summary>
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

    /// <summary>Mixes the boss theme in by the distance to the boss, in metres. 100 fades it out.</summary>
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
        bossFade?.Stop();   // it would go on and pause the theme that starts here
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
        SoundGroups.Play(GroupOf(m_Map_BGM_Sound));
    }
}
