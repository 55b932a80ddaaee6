namespace Larkfield;

/// <summary>A quality level, such as low or high: a value for each graphics option.</summary>
public record struct grOptTable(int shadowOn, int postProcessingOn, int hdrOn, int fullTextureOn, int distort,
    int dynamicObjects, int renderUnitValue)
{
    /// <summary>Sets the graphics options to the values of this quality level.</summary>
    public readonly void Set()
    {
        var options = GraphicOptionSetter.options;
        options[GO_Texture.keyName].setVal(fullTextureOn);
        options[GO_Distort.keyName].setVal(distort);
        options[GO_Shadow.keyName].setVal(shadowOn);
        options[GO_DynamicObjects.keyName].setVal(dynamicObjects);
        options[GO_CameraEffects.keyName].setVal(postProcessingOn);
        options[GO_HDR.keyName].setVal(hdrOn);
        options[GO_RenderUnits.keyName].setVal(renderUnitValue);
    }
}

/// <summary>The graphics quality: ten options, five levels that set them, and the level that the server recommends for
/// this device. The stored level is loaded when it is first needed.</summary>
public static class GraphicOptionSetter
{
    public enum LevelSupportResult { SUPPORTED, WARNING, UNSUPPOERTED }

    public const int DEFINED_FASTEST = 0, DEFINED_FAST = 1, DEFINED_NORMAL = 2, DEFINED_GOOD = 3, DEFINED_BEST = 4;

    /// <summary>The custom quality level, at which every option has its own stored value.</summary>
    public const int DEFINED_USER = 100;
    public const int DEFINED_UNLOADED = 1000;
    public const int GO_LOW = 0, GO_MEDIUM = 1, GO_HIGH = 2;
    public const int maxLevel = DEFINED_BEST;

    const string LevelKey = "go_level";

    public static readonly grOptTable
        FASTEST = new(0, 0, 0, 0, 0, GO_LOW, 0),
        FAST = new(1, 0, 0, 0, 0, GO_LOW, 0),
        NORMAL = new(1, 1, 0, 1, 1, GO_MEDIUM, 25),
        GOOD = new(1, 1, 1, 1, 1, GO_MEDIUM, 25),
        BEST = new(1, 1, 1, 1, 1, GO_HIGH, 50);

    static readonly grOptTable[] presets = [FASTEST, FAST, NORMAL, GOOD, BEST];
    static readonly string[] names = ["Fastest", "Fast", "Normal", "Good", "Best"];

    /// <summary>All options, in the order in which they are applied.</summary>
    public static readonly OrderedDictionary<string, IGraphicOptionSettingItem> options = new()
    {
        [GO_CameraEffects.keyName] = new GO_CameraEffects(),
        [GO_HDR.keyName] = new GO_HDR(),
        [GO_Texture.keyName] = new GO_Texture(),
        [GO_Distort.keyName] = new GO_Distort(),
        [GO_Shadow.keyName] = new GO_Shadow(),
        [GO_DynamicObjects.keyName] = new GO_DynamicObjects(),
        [GO_RenderUnits.keyName] = new GO_RenderUnits(),
        [GO_ShowOtherEquip.keyName] = new GO_ShowOtherEquip(),
        [GO_ShowOtherEffect.keyName] = new GO_ShowOtherEffect(),
        [GO_OtherUnitQuality.keyName] = new GO_OtherUnitQuality(),
    };

    public static int level = DEFINED_UNLOADED, recommendLevel = DEFINED_BEST;

    /// <summary>Whether the player can only choose graphics levels up to the recommended one.</summary>
    public static bool suppressLevelMax;

    public static IGraphicOptionSettingItem GetOption(string name)
    {
        GetLevel();
        return options[name];
    }

    public static IGraphicOptionSettingItem? SafeGetOption(string? name)
    {
        GetLevel();
        return name == null ? null : options.GetValueOrDefault(name);
    }

    /// <summary>Whether the option is on and the device supports it.</summary>
    public static bool IsOn(string name) => GetOption(name) is { val: not 0, isSupported: true };

    public static int GetLevel()
    {
        if (level == DEFINED_UNLOADED)
        {
            SetRecommendLevel(recommendLevel, false);
            Load();
        }
        return level;
    }

    /// <summary>Loads the stored quality level, or the server's recommendation if none is stored. With `suppress`,
    /// higher levels than the recommended one aren't allowed.</summary>
    public static void InitializeLevel(string? recommend, bool suppress)
    {
        var recommended = ToLevel(recommend);
        SetRecommendLevel(IsPreset(recommended) ? recommended : DEFINED_NORMAL, suppress);
        Load();
    }

    static void Load()
    {
        level = KeyValueStore.GetInt(LevelKey, recommendLevel);
        if (!IsPreset(level) && level != DEFINED_USER || suppressLevelMax && level > recommendLevel)
            level = recommendLevel;
        if (IsPreset(level))
            presets[level].Set();
        LoadSaved(includeGraphicOption: level == DEFINED_USER);
        ApplyAll();
    }

    public static void SetLevel(int lvl)
    {
        level = lvl;
        if (IsPreset(lvl))
            presets[lvl].Set();
        ApplyAll();
    }

    public static void SetCusomLevel() => KeyValueStore.Set(LevelKey, level = DEFINED_USER);

    public static void ApplyAll()
    {
        GetLevel();
        foreach (var option in options.Values)
            option.apply();
        KeyValueStore.Set(LevelKey, level);
    }

    public static void LoadSaved(bool includeGraphicOption)
    {
        foreach (var option in options.Values)
            if (includeGraphicOption || !option.isGraphicLevelOption)
                option.loadSaved();
    }

    public static void SetRecommendLevel(int level, bool suppress)
    {
        recommendLevel = OptionController.IsMemoryEnough ? level : DEFINED_FASTEST;
        suppressLevelMax = OptionController.IsMemoryEnough && suppress;
    }

    /// <summary>Returns the graphics level with this name, or the custom level if there is none.</summary>
    public static int ToLevel(string? levelName)
    {
        var found = Array.FindIndex(names, name => levelName == name || levelName == name.ToUpperInvariant());
        return found < 0 ? DEFINED_USER : found;
    }

    public static string GetLevelString() => IsPreset(level) ? names[level].ToUpperInvariant() : "CUSTOM";

    public static LevelSupportResult isSupportLevel(int level)
        => level <= recommendLevel ? LevelSupportResult.SUPPORTED
            : suppressLevelMax ? LevelSupportResult.UNSUPPOERTED : LevelSupportResult.WARNING;

    /// <summary>Whether the player can choose this graphics quality level. The method's name says the
    /// opposite.</summary>
    public static bool IsLevelSupressed(int level) => !suppressLevelMax || level <= recommendLevel;
    public static bool IsLevelWarning(int level) => level > recommendLevel;
    public static bool IsLevelInRecommend2(int level) => level <= recommendLevel;
    public static int GetRecommendLevel() => recommendLevel;
    public static grOptTable GetRecommendOptionTable() => IsPreset(recommendLevel) ? presets[recommendLevel] : FASTEST;

    public static bool IsPreset(int level) => level is >= DEFINED_FASTEST and <= maxLevel;

    [ResetAt(Moment.Exit)]
    static void Forget()
    {
        (level, recommendLevel, suppressLevelMax) = (DEFINED_UNLOADED, DEFINED_BEST, false);
        DirectionalLight.ShadowsAreOn = true;
        DirectionalLight.ShadowDistanceOfAll = null;
        Platform.MemoryMegabytes = Platform.InstalledMegabytes;
    }
}
