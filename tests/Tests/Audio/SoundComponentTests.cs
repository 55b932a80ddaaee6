namespace Larkfield.Tests.Audio;

/// <summary>Tests the components that play sounds in scenes and layouts.</summary>
public sealed class SoundComponentTests : SoundTest
{
    readonly List<string> played = [];

    public SoundComponentTests()
    {
        SoundGroups.Asked = played.Add;
        VLAssetManager.Forget();
        DontDestroyObject.objectRegistered.Clear();
        VLAssetBundleManager.AssetBundles.Clear();
    }

    public override void Dispose()
    {
        SoundGroups.Asked = null;
        DontDestroyObject.objectRegistered.Clear();
        base.Dispose();
    }

    [Fact]
    public void Objects_sound_once_the_root_of_all_sounds_is_there()
    {
        var template = new SceneObject("Template", active: false);
        new SceneObject("Door", template);
        var early = new SceneObject("Early", active: false).AddComponent<AudioController>();
        (early.audioPlay, early.audioObject, early.destroyAudioPlay, early.destroyAudioObject) = (true, template, true, template);
        early.Object.SetActive(true);
        Step();
        Assert.Equal(["[Tamsin] AudioController::PlaySound audioRoot is null!!!"], Errors);

        new SceneObject("Start").AddComponent<MasterAudioInit>();
        Step(4);
        early.Object.SetActive(false);
        Assert.Equal(["Door"], played);
        var root = World.Find("audioRoot")!;
        Assert.Contains(root.Children, c => c.Name == "Template");
        Step(1, 61);
        Assert.DoesNotContain(root.Children, c => c.Name == "Template");

        new SceneObject("Start").AddComponent<MasterAudioInit>();
        Step(4);
        Assert.Single(World.Kept.Roots, o => o.Name == "audioRoot");
    }

    [Fact]
    public void A_snapshot_lasts_while_its_object_is_shown()
    {
        AudioMixer.Default = AudioMixer.Read("Main", """
            <Mixer><Bus name="Music" volume="BGMvol" /><Bus name="Effects" volume="Effectvol" /><Bus name="Voice" volume="Voicevol" /><Snapshot name="Normal" /><Snapshot name="Flying"><Bus name="Effects" decibels="-80" /></Snapshot></Mixer>
            """);
        MainDataManager.instance = null;
        new SceneObject("Hub").AddComponent<MainDataManager>().m_AudioMixer = AudioMixer.Default;
        Group("tone", Tone("tone", 60));
        SoundGroups.Play("tone");
        var sky = new SceneObject("Sky", active: false);
        var control = sky.AddComponent<SnapshotController>();
        control.audioSnapshot =
        [
            new() { snapshotKey = "Flying" }, new() { snapshotKey = "Flying", reach = 99 }, new() { snapshotKey = "Normal" }
        ];
        (control.OnEnableSnapshot, control.OnEnableSnapshotKey, control.OnDisableSnapshot, control.OnDisableSnapshotKey) =
            (true, "Flying", true, "Normal");
        sky.SetActive(true);
        Step();
        Assert.InRange(Loudness(Hear(0.1).Left), 0, 0.001);
        sky.SetActive(false);
        Step();
        Assert.InRange(Loudness(Hear(0.1).Left), 0.49, 0.51);

        control.isPegasus = true;
        sky.SetActive(true);
        Step();
        Assert.InRange(Loudness(Hear(0.1).Left), 0.49, 0.51);
        (control.isPegasus, control.OnDisableSnapshotKey) = (false, "Absent");
        sky.SetActive(false);
        Assert.Equal(["[Tamsin] Snapshot not found!! Absent"], Errors);
        MainDataManager.instance = null;
    }

    [Fact]
    public void A_villager_speaks_with_its_own_voice()
    {
        new SceneObject("Aisha").AddComponent<VLSoundControl>().Play("Greeting");
        Assert.Equal(["Sound_NPC_Village_Aisha.Greeting"], played);
    }
}
