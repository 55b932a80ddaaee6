using static Larkfield.GraphicOptionSetter;

namespace Larkfield;

public enum GraphicsOptionVisibleType { VISIBLE, DISABLED, INVISIBLE }

/// <summary>The texts that the options screen shows for option values.</summary>
public static class OptionText
{
    public static readonly string ON = L.T("활성"), OFF = L.T("비활성"),
        HIGH = L.T("높음"), MEDIUM = L.T("보통"), LOW = L.T("낮음");
}

/// <summary>One stored graphics option.</summary>
public interface IGraphicOptionSettingItem
{
    int val { get; }

    /// <summary>Sets the option to the value, or to 0 if the device doesn't support the option. Returns the stored
    /// value.</summary>
    int setVal(int value);
    bool isSupported { get; }

    /// <summary>Whether the option is set higher than recommended for this device.</summary>
    bool isWarning { get; }
    GraphicsOptionVisibleType visibleType { get; }

    /// <summary>Applies the current value to the running game.</summary>
    void apply();
    void loadSaved();
    string toText();

    /// <summary>Handles the player's click on this option by selecting its next value. Returns whether to warn him that
    /// the value is too high for this device.</summary>
    bool clicked();

    /// <summary>Whether the quality levels set this option. If so, changing it by hand switches to the custom
    /// level.</summary>
    bool isGraphicLevelOption { get; }
}

/// <summary>Base of the options whose values run from 0 to `most`.</summary>
public abstract class GraphicOption(string prefKey, int most = 1) : IGraphicOptionSettingItem
{
    public int val { get; private set; }
    public virtual bool isSupported => true;
    public abstract bool isWarning { get; }
    public virtual bool isGraphicLevelOption => false;
    public virtual GraphicsOptionVisibleType visibleType => GraphicsOptionVisibleType.VISIBLE;

    protected virtual int DefaultValue => 0;

    public int setVal(int value) => Keep(isSupported ? value : 0);
    public void loadSaved() => setVal(StoredOption.Int(prefKey, DefaultValue, 0, most));
    public virtual void apply() { }
    public virtual string toText() => val != 0 ? OptionText.ON : OptionText.OFF;

    public virtual bool clicked()
    {
        Keep(val < most ? val + 1 : 0);
        return isWarning;
    }

    protected string HighOrLow() => val != 0 ? OptionText.HIGH : OptionText.LOW;

    int Keep(int value)
    {
        KeyValueStore.Set(prefKey, val = value);
        return val;
    }
}

/// <summary>Base of the graphics options that are on from the quality level `fromLevel` upwards. Their values run from
/// 0 to `most`.</summary>
public abstract class GraphicLevelOption(string prefKey, int fromLevel, int most = 1) : GraphicOption(prefKey, most)
{
    public override bool isSupported => IsLevelSupressed(fromLevel);
    public override bool isWarning => val != 0 && IsLevelWarning(fromLevel);
    public override bool isGraphicLevelOption => true;

    public override GraphicsOptionVisibleType visibleType
        => isSupported ? GraphicsOptionVisibleType.VISIBLE : GraphicsOptionVisibleType.DISABLED;

    protected static void TellCameras()
    {
        foreach (var camera in Camera.All)
            camera.GetComponent<VLCameraOptionControl>().OrNull()?.CheckChanged();
    }
}

/// <summary>Base of the options for how other players are shown. They are off by default on a device with little
/// memory.</summary>
public abstract class GraphicMemoryOption(string prefKey) : GraphicOption(prefKey)
{
    public override bool isWarning => val != 0 && !OptionController.IsMemoryEnough;

    protected override int DefaultValue => OptionController.IsMemoryEnough ? 1 : 0;
}

/// <summary>The graphics option for post-processing.</summary>
public sealed class GO_CameraEffects() : GraphicLevelOption(prefKey, DEFINED_NORMAL)
{
    public const string keyName = "GraphicOption_postProcessing", prefKey = "go_pp";

    public override bool isSupported => OptionController.SupportHDR && base.isSupported;

    public override void apply()
    {
        Shader.Globals.SetFloat(MotiveConst._HDRAdjust, val != 0 ? 1 : 1.25f);
        TellCameras();
    }
}

/// <summary>The graphics option for bloom, which is a part of post-processing.</summary>
public sealed class GO_HDR() : GraphicLevelOption(prefKey, DEFINED_GOOD)
{
    public const string keyName = "GraphicOption_HDR", prefKey = "go_hdr";

    public override GraphicsOptionVisibleType visibleType
        => GetOption(GO_CameraEffects.keyName).val == 0 ? GraphicsOptionVisibleType.INVISIBLE : base.visibleType;

    public override void apply() => TellCameras();
}

/// <summary>The option "texture quality". It sets the resolution at which the field is rendered, not that of the
/// models' textures.</summary>
public sealed class GO_Texture() : GraphicLevelOption(prefKey, DEFINED_NORMAL)
{
    public const string keyName = "GraphicOption_texture", prefKey = "go_fullTex";

    public override void apply() => TellCameras();
    public override string toText() => HighOrLow();
}

/// <summary>Whether the player's own effects use their distortion material. `VLHalfTexture` reads it.</summary>
public sealed class GO_Distort() : GraphicLevelOption(prefKey, DEFINED_NORMAL)
{
    public const string keyName = "GraphicOption_distort", prefKey = "go_distort";
}

public sealed class GO_Shadow() : GraphicLevelOption(prefKey, DEFINED_FAST)
{
    public const string keyName = "GraphicOption_shadow", prefKey = "go_shadow";

    // Distance from the camera, in metres, within which objects cast shadows. The zoomed-out camera is about 20 m
    // behind the hero.
    const float ShadowDistance = 26;

    public override void apply()
    {
        DirectionalLight.ShadowsAreOn = val != 0;
        DirectionalLight.ShadowDistanceOfAll = ShadowDistance;
    }
}

/// <summary>The option for the liveliness of the map. Medium turns on fog; high adds moving decoration and a longer
/// view distance.</summary>
public sealed class GO_DynamicObjects() : GraphicLevelOption(prefKey, DEFINED_NORMAL, GO_HIGH)
{
    public const string keyName = "GraphicOption_dynamicObject", prefKey = "go_dyn";

    public override bool isWarning => val == GO_HIGH ? IsLevelWarning(DEFINED_BEST) : base.isWarning;
    public override GraphicsOptionVisibleType visibleType => GraphicsOptionVisibleType.VISIBLE;

    public override string toText()
        => val switch { GO_HIGH => OptionText.HIGH, GO_MEDIUM => OptionText.MEDIUM, _ => OptionText.LOW };

    public override void apply()
    {
        if (MapSettingController.instance.OrNull() is not { } map)
            return;
        map.CameraPlanesFarLength2();
        map.DynamicInactive();
    }
}

/// <summary>How many units are shown at once, in percent of the maximum that each field defines.</summary>
public sealed class GO_RenderUnits() : GraphicOption(prefKey, 100)
{
    public const string keyName = "DefaultRenderUnitValue", prefKey = "go_renderUnit";

    public override bool isSupported => OptionController.IsMemoryEnough;
    public override bool isWarning => false;
    public override GraphicsOptionVisibleType visibleType => GraphicsOptionVisibleType.INVISIBLE;

    public override void apply() => KBattleScript.s_instance.OrNull()?.SetShowMaxUnit(val);
    public override string toText() => val.ToString();
    public override bool clicked() => false;
}

public sealed class GO_ShowOtherEquip() : GraphicMemoryOption(prefKey)
{
    public const string keyName = GameOptionController.SHOW_OTHER_EQUIP, prefKey = "go_showotherequip";
}

public sealed class GO_ShowOtherEffect() : GraphicMemoryOption(prefKey)
{
    public const string keyName = GameOptionController.SHOW_OTHER_EFFECT, prefKey = "go_showothereffect";
}

public sealed class GO_OtherUnitQuality() : GraphicMemoryOption(prefKey)
{
    public const string keyName = GameOptionController.OTHER_UNIT_QUALITY, prefKey = "go_otherUnitQuality";

    public override string toText() => HighOrLow();
}
