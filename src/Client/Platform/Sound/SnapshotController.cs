namespace Larkfield;

/// <summary>A preset of the audio mixer, and the duration of the transition to it.</summary>
[LayoutData]
public class AudioSnapshot
{
    public string snapshotKey = "";

    /// <summary>How long the mixer takes to change to this preset, in seconds.</summary>
    public float reach;
}

/// <summary>Switches the audio mixer to other presets when its object is enabled and disabled.</summary>
public class SnapshotController : Component
{
    public AudioSnapshot[] audioSnapshot = [];

    /// <summary>Whether the mixer presets are only applied while the player's hero is flying.</summary>
    public bool isPegasus;
    public bool OnEnableSnapshot, OnDisableSnapshot;
    public string OnEnableSnapshotKey = "", OnDisableSnapshotKey = "";

    [State] public AudioMixer? audioMixer;

    protected override void OnCreated()
        => audioMixer = MainDataManager.instance.Alive() ? MainDataManager.instance.m_AudioMixer : null;

    protected override void OnEnabled()
    {
        if (OnEnableSnapshot)
            SetSnapshot(OnEnableSnapshotKey, nameof(OnEnableSnapshotKey));
    }

    protected override void OnDisabled()
    {
        if (OnDisableSnapshot && audioMixer.Alive())
            SetSnapshot(OnDisableSnapshotKey, nameof(OnDisableSnapshotKey));
    }

    void SetSnapshot(string key, string field)
    {
        if (key == "")
            Log.Error($"[Tamsin] {field} Is Empty!!");
        else if (!isPegasus || KBattleScript.s_instance.Alive() && KBattleScript.s_instance.isFlying)
            SetSnapshot(key);
    }

    void SetSnapshot(string key)
    {
        if (!audioMixer.Alive())
        {
            Log.Error("[Tamsin] AudioMixer not ready!!");
            return;
        }
        if (Array.Find(audioSnapshot, s => s.snapshotKey == key) is not { } entry
            || audioMixer.FindSnapshot(key) is not { } snapshot)
        {
            Log.Error("[Tamsin] Snapshot not found!! " + key);
            return;
        }
        Log.Info("[Tamsin] SnapshotController::SetSnapshot " + key);
        snapshot.TransitionTo(entry.reach);
    }
}
