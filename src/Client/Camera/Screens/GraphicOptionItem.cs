using System.Numerics;

namespace Larkfield;

/// <summary>One option of the options screen: a button whose label shows the value, or a volume slider.</summary>
public class GraphicOptionItem : Component
{
    const string SoundKey = "Sound";
    const float Silence = -80, UnsupportedAlpha = 0.3f;

    public static float DecibelRange = 20;

    /// <summary>The name of the option that this item displays, or "Sound" for a volume slider.</summary>
    public string key = "";

    /// <summary>The switch that displays the option's value. Null for options without a switch.</summary>
    public OptionSwitch? switchView;

    /// <summary>Redraws the controls of the option `key`, or all controls in `items` if `key` is empty.</summary>
    public static void UpdateAll(List<GraphicOptionItem?> items, string? key)
    {
        foreach (var item in items)
            if (item.Alive() && (string.IsNullOrEmpty(key) || item.key == key))
                item.updateItem();
    }

    public static float Decibel2Linear(float decibel)
        => DecibelRange + decibel >= -20 ? MathF.Pow(10, (DecibelRange + decibel) / 20) / 10 : 0;

    public static float Linear2Decibel(float linear)
        => linear < 0.01 ? Silence : 20 * MathF.Log10(linear * 10) - DecibelRange;

    protected override void OnEnabled()
    {
        // Set the slider without raising its events, because they would overwrite the stored volume with a rounded one.
        if (GetComponent<Slider>() is { } slider && Object.Parent is { } row)
            slider.Set(Decibel2Linear(StoredVolume(row.Name)), notify: false);
        updateItem();
    }

    public void updateItem()
    {
        if (GraphicOptionSetter.SafeGetOption(key) is { } option)
        {
            GetComponentAbove<Sprite>().OrNull()?.alpha = option.isSupported ? 1 : UnsupportedAlpha;
            Show(option.toText());
        }
        else if (key != SoundKey)
            Show(GameOptionController.GetOptionText(key));
        else if (GetComponent<Slider>() is { } slider)
            Show($"{slider.value * 100:0}");
    }

    public void onOptionItemClicked()
    {
        if (GraphicOptionSetter.SafeGetOption(key) is { } option)
        {
            if (option.isSupported)
                Switch(option);
            else
                GraphicOptionController.notSupportDevice();
        }
        updateItem();
    }

    public void onGameOptionItemClicked()
    {
        GetComponentAbove<GameOptionController>().OrNull()?.optionItemClicked(key, GameOptionController.GetOption(key));
        updateItem();
    }

    public void onCameraOptionItemClicked()
    {
        var value = CameraOptionController.GetOption(key);
        GetComponentAbove<CameraOptionController>().OrNull()?.optionItemClicked(key, value);
        updateItem();
    }

    public void updateBgmVol() => Controller.OrNull()?.SetBgmLvl(ReadSlider());
    public void updateEffectVol() => Controller.OrNull()?.SetEffectLvl(ReadSlider());
    public void updateVoiceVol() => Controller.OrNull()?.SetVoiceLvl(ReadSlider());

    GraphicOptionController? Controller => GetComponentAbove<GraphicOptionController>();

    static float StoredVolume(string rowName)
        => rowName.Contains("BGM") ? StoredOption.Volume(GraphicOptionController.BgmKey)
            : rowName.Contains("Effect") ? StoredOption.Volume(GraphicOptionController.EffectKey)
            : rowName.Contains("Voice") ? StoredOption.Volume(GraphicOptionController.VoiceKey) : 0;

    float ReadSlider()
    {
        updateItem();
        return Linear2Decibel(GetComponent<Slider>()!.value);
    }

    void Switch(IGraphicOptionSettingItem option)
    {
        if (option.clicked())
            GraphicOptionController.warningDevice();
        option.apply();
        if (option.isGraphicLevelOption)
        {
            Controller.OrNull()?.SetCusomLevel();
            GraphicOptionSetter.SetCusomLevel();
        }
        GraphicOptionWarningLabel.UpdateAll();
    }

    void Show(string? text)
    {
        GetComponentBelow<Label>().OrNull()?.text = text ?? "";
        switchView.OrNull()?.Show(text);
    }
}

/// <summary>Draws an option's value as a switch: the knob stands left, in the middle or right, and the track lights
/// up.</summary>
public class OptionSwitch : Component
{
    public Widget? light;
    public Transform? knob;

    /// <summary>How far the knob moves from the middle to either end, in UI units.</summary>
    public float travel = 14;

    /// <summary>Moves the switch to the position for one of the texts of `OptionText`. Unknown texts count as
    /// off.</summary>
    public void Show(string? value)
    {
        var share = value == OptionText.ON || value == OptionText.HIGH ? 1 : value == OptionText.MEDIUM ? 0.5f : 0;
        light.OrNull()?.alpha = share;
        knob.OrNull()?.LocalPosition = new(float.Lerp(-travel, travel, share), 0, 0);
    }
}

/// <summary>A label that changes its colour while a graphics option is above what is recommended.</summary>
public class GraphicOptionWarningLabel : Component
{
    static readonly HashSet<GraphicOptionWarningLabel> all = [];

    public string key = "";
    public Vector4 normalColor = Vector4.One, warningColor = new(1, 0, 0, 1);

    public static void UpdateAll()
    {
        foreach (var label in all)
            label.UpdateStatus();
    }

    public void UpdateStatus()
    {
        if (GetComponent<Widget>() is { } widget)
            widget.color = GraphicOptionSetter.SafeGetOption(key) is { isWarning: true } ? warningColor : normalColor;
    }

    protected override void OnCreated() => all.Add(this);
    protected override void OnEnabled() => UpdateStatus();
    protected override void OnDestroyed() => all.Remove(this);
}
