using System.Collections;
using System.Globalization;

namespace Larkfield;

// Settings for screens: loading images, volumes, and the player's earlier choices.
public partial class MainDataManager
{
    public const string LOADING_RESOURCE_ASSETBUNDLE_NAME = "loadingrsc";
    const string BGMKey = "SoundOption_BGMvol", EffectKey = "SoundOption_Effectvol", VoiceKey = "SoundOption_VoiceLvl";

    // The names of the loading images, grouped by their prefix up to the first "_", in capitals.
    static readonly SortedDictionary<string, List<string>> loadingResourceAssetName = new(StringComparer.Ordinal);

    static Transform? UIRoot_trans;

    /// <summary>The program's audio mixer, or a silent one if there is none.</summary>
    public AudioMixer m_AudioMixer = AudioMixer.Default.OrNull()
        ?? AudioMixer.Read("Silent",
            """<Mixer><Bus name="Music" volume="BGMvol" /><Bus name="Effects" volume="Effectvol" /><Bus name="Voices" volume="Voicevol" /></Mixer>""");

    // --- The images on loading screens

    public static IReadOnlyDictionary<string, List<string>> LOADING_RESOURCE_ASSET_NAME => loadingResourceAssetName;

    /// <summary>Reads the names of the loading images. Returns false if their bundle isn't available.</summary>
    public static bool InitLoadingResourceAssetName()
    {
        if (VLAssetBundleManager.GetAllAssetNames(LOADING_RESOURCE_ASSETBUNDLE_NAME) is not { } names)
            return false;
        if (loadingResourceAssetName.Count > 0)
            return true;
        foreach (var name in names.Order())
        {
            var group = name.Split('_')[0].ToUpperInvariant();
            if (!loadingResourceAssetName.TryGetValue(group, out var members))
                loadingResourceAssetName[group] = members = [];
            members.Add(name);
        }
        return true;
    }

    public static string? getLoadingResourceAssetNameKey(string? key)
        => !string.IsNullOrEmpty(key) && loadingResourceAssetName.ContainsKey(key.ToUpperInvariant())
            ? key.ToUpperInvariant() : null;

    static List<string>? Group(string? key)
        => getLoadingResourceAssetNameKey(key) is { } group ? loadingResourceAssetName[group] : null;

    public static string? GetLoadingResourceAssetName(string? key, int index)
        => Group(key) is { } group ? group[index % group.Count] : null;
    public static string? GetRandomLoadingResourceAssetName(string? key)
        => Group(key) is { } group ? group[Random.Shared.Next(group.Count)] : null;
    public static int GetLengthLoadingResourceAssetName(string? key) => Group(key)?.Count ?? 0;

    // --- Sound

    /// <summary>Applies the player's saved volumes. If there are none, saves the mixer's current volumes
    /// instead.</summary>
    public void SetAudioVolume()
    {
        var areSaved = KeyValueStore.Has(BGMKey);   // check for the key, because a saved volume can be 0
        foreach (var (key, parameter) in ((string, string)[])[(BGMKey, "BGMvol"), (EffectKey, "Effectvol"),
            (VoiceKey, "Voicevol")])
            if (areSaved)
                m_AudioMixer.Set(parameter, StoredOption.Volume(key));
            else
                KeyValueStore.Set(key, m_AudioMixer.Get(parameter));
    }

    /// <summary>Switches the boss music on or off.</summary>
    public static void SetBossBattleMode(bool on) => MapSettingController.instance.OrNull()?.SetBossDistance(on ? 0 : 100);

    /// <summary>Refreshes the voice chat's screens after a delay in seconds.</summary>
    public void refreshVoiceTalkProfileDelay(float delay) => StartRoutine(RefreshVoiceTalkProfile(delay));

    static IEnumerator RefreshVoiceTalkProfile(float delay)
    {
        yield return new WaitSeconds(delay);
        voiceTalkMgr?.refreshVoiceTalkProfile();
    }

    // --- The player's earlier choices

    /// <summary>The difficulty that this hero last selected for a type of stage; 0 if none.</summary>
    public int getDefaultDifficult(string? stageType) => KeyValueStore.GetInt(DifficultyKey(stageType));
    public int getDefaultDifficult(int stage_idx) => getDefaultDifficult(TypeOf(stage_idx));
    public void setDefaultDifficult(string? stageType, int val) => KeyValueStore.Set(DifficultyKey(stageType), val);
    public void setDefaultDifficult(int stage_idx, int val) => setDefaultDifficult(TypeOf(stage_idx), val);

    static string? TypeOf(int stage_idx) => MainDataProvider.getStageProvider()?.getStageType(stage_idx);

    static string DifficultyKey(string? stageType)
    {
        var hero = unitMgr!.getMainUnit();
        return string.Create(CultureInfo.InvariantCulture, $"{stageType}_{hero.HERO_IDX}_{hero.USER_SEQ}");
    }

    /// <summary>Whether the store sells passes, which give goods every day ("Y" or "N").</summary>
    public static string GetFlatrateYN() => KeyValueStore.GetText("FLATRATE_YN", "Y");

    // --- The UI root and the camera

    /// <summary>Returns the UI root that survives scene changes.</summary>
    public static Transform? getUIRootTransform()
    {
        if (!UIRoot_trans.Alive() && World.Find("UI Root (DontDestroy)") is { } root)
            UIRoot_trans = root.Transform;
        return UIRoot_trans.OrNull();
    }

    /// <summary>Turns off a camera's colour correction after half a second, so that its picture has normal colours
    /// again.</summary>
    public static void ClearCamera(Camera? camera)
    {
        if (!instance.Alive())
            return;
        VLUtil.Invoke2(instance, () =>
        {
            if (!camera.Alive() || camera.GetComponent<ColorCorrection>() is not { } colors)
                return;
            colors.saturation = 1;
            colors.Enabled = false;
        }, 0.5f, "");
    }
}
