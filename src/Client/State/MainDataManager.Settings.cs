using System.Collections;
using System.Globalization;

namespace Larkfield;

// Small services for screens: the loading screen's pictures, the volumes, and what the player has chosen before.
public partial class MainDataManager
{
    public const string LOADING_RESOURCE_ASSETBUNDLE_NAME = "loadingrsc";
    const string BGMKey = "SoundOption_BGMvol", EffectKey = "SoundOption_Effectvol", VoiceKey = "SoundOption_VoiceLvl";

    // The names of the pictures, by the part before their first "_" in capitals.
    static readonly SortedDictionary<string, List<string>> loadingResourceAssetName = new(StringComparer.Ordinal);

    static Transform? UIRoot_trans;

    /// <summary>The program's mixer, or a silent one.</summary>
    public AudioMixer m_AudioMixer = AudioMixer.Default.OrNull()
        ?? AudioMixer.Read("Silent",
            """<Mixer><Bus name="Music" volume="BGMvol" /><Bus name="Effects" volume="Effectvol" /><Bus name="Voices" volume="Voicevol" /></Mixer>""");

    // --- The loading screen's pictures

    public static IReadOnlyDictionary<string, List<string>> LOADING_RESOURCE_ASSET_NAME => loadingResourceAssetName;

    /// <summary>Reads the names of the loading screen's pictures. Returns false when their bundle isn't
    /// there.</summary>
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

    /// <summary>The player's volumes; before there are any, those of the mixer become them.</summary>
    public void SetAudioVolume()
    {
        var areSaved = KeyValueStore.Has(BGMKey);   // no number can mean "never": each is a volume
        foreach (var (key, parameter) in ((string, string)[])[(BGMKey, "BGMvol"), (EffectKey, "Effectvol"),
            (VoiceKey, "Voicevol")])
            if (areSaved)
                m_AudioMixer.Set(parameter, StoredOption.Volume(key));
            else
                KeyValueStore.Set(key, m_AudioMixer.Get(parameter));
    }

    /// <summary>Whether a boss is near enough to be heard.</summary>
    public static void SetBossBattleMode(bool on) => MapSettingController.instance.OrNull()?.SetBossDistance(on ? 0 : 100);

    /// <summary>Has the voice chat's screens drawn anew.</summary>
    public void refreshVoiceTalkProfileDelay(float delay) => StartRoutine(RefreshVoiceTalkProfile(delay));

    static IEnumerator RefreshVoiceTalkProfile(float delay)
    {
        yield return new WaitSeconds(delay);
        voiceTalkMgr?.refreshVoiceTalkProfile();
    }

    // --- What the player has chosen

    /// <summary>The difficulty that this hero last fought at, by kind of stage; 0 for none.</summary>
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

    /// <summary>Whether the store offers passes.</summary>
    public static string GetFlatrateYN() => KeyValueStore.GetText("FLATRATE_YN", "Y");

    // --- The screen

    /// <summary>The root of the interface that outlives scenes.</summary>
    public static Transform? getUIRootTransform()
    {
        if (!UIRoot_trans.Alive() && World.Find("UI Root (DontDestroy)") is { } root)
            UIRoot_trans = root.Transform;
        return UIRoot_trans.OrNull();
    }

    /// <summary>Gives a camera its colours back, half a second later.</summary>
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
