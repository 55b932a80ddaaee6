using System.Numerics;
using static Larkfield.GraphicOptionSetter;

namespace Larkfield;

/// <summary>The options screen's graphics and sound settings.</summary>
public partial class GraphicOptionController : Component
{
    public const string BgmKey = "SoundOption_BGMvol", EffectKey = "SoundOption_Effectvol",
        VoiceKey = "SoundOption_VoiceLvl";

    const string Caution = "옵션 설정 주의";

    /// <summary>The option rows for the graphics level, the percentage of units shown, the frame rate, and the minutes
    /// without input after which the frame rate is lowered.</summary>
    public GraphicOptionTabController? graphicTabController, unitTabController, frameTabController, tempTabController;

    /// <summary>Objects that are shown only while post-processing is on.</summary>
    public SceneObject?[] postProcessingObject = [];
    public AudioMixer? m_AudioMixer;
    public List<GraphicOptionItem?> items = [];
    public Transform?[] m_SettingTransforms = [];
    public Label?[] m_SettingUILable = [];

    int prevCustomFrameValue;

    static IGraphicOptionSettingItem ShownUnits => GetOption(GO_RenderUnits.keyName);

    protected override void OnCreated()
    {
        graphicTabController.OrNull()?.onTabChange += onOptionChange;
        unitTabController.OrNull()?.onTabChange += onUnitChange;
        frameTabController.OrNull()?.onTabChange += onFrameChange;
        tempTabController.OrNull()?.onTabChange += onTemperatureChange;
    }

    protected override void OnEnabled()
    {
        prevCustomFrameValue = OptionController.CustomFrameValue;
        GetLevel();
        ShowLevel(GetLevelString());
        updateOption();
    }

    protected override void OnUpdate()
    {
        if (prevCustomFrameValue < 1 || OptionController.CustomFrameValue != 0)
            return;
        prevCustomFrameValue = 0;
        ShowFrameRate();
    }

    public void onOptionChange(string tabKey)
    {
        var chosen = ToLevel(tabKey);

        // The quality level "CUSTOM" only keeps the current options, so every device supports it.
        var support = IsPreset(chosen) ? isSupportLevel(chosen) : LevelSupportResult.SUPPORTED;
        if (support == LevelSupportResult.UNSUPPOERTED)
            notSupportDevice();
        else
        {
            if (support == LevelSupportResult.WARNING)
                warningDevice();
            SetLevel(chosen);
            updateOption();
        }
        ShowLevel(GetLevelString());
    }

    public void onUnitChange(string tabKey)
    {
        if (!int.TryParse(tabKey, out var share))
            return;
        if (!ShownUnits.isSupported && share != 0)
            warningDevice();
        ShownUnits.setVal(share);
        ShownUnits.apply();

        // Switch to the custom level, because a preset level would replace this value at the next start.
        GraphicOptionSetter.SetCusomLevel();
        SetCusomLevel();
        updateOption();
    }

    public void onFrameChange(string tabKey)
    {
        if (!int.TryParse(tabKey, out var rate))
            return;
        if (OptionController.CustomFrameValue >= 1)
        {
            PopupManager.showAlertPopup3(L.T(Caution),
                L.T("디바이스 온도가 높아져 프레임을 낮춘 상태입니다.\n변경된 설정은 추후 적용됩니다."), $"{L.T("설정 프레임:")} {rate}");
            OptionController.CustomFrameValue = rate;
            ShowFrameRate();
            return;
        }
        OptionController.SetFrameRate(rate, setValue: true);
        if (!OptionController.isEmulator2 && OptionController.DeviceTargetFrame < rate)
            Alert(Caution, "프레임을 올리면 디바이스 온도가 높아질 수 있습니다.");
    }

    public void onTemperatureChange(string tabKey)
    {
        if (!int.TryParse(tabKey, out var minutes))
            return;
        OptionController.TempDelayValue = minutes;
        SDKManager.instance.OrNull()?.optionController.OrNull()?.SetTemperatureInputAssist();
    }

    public void updateOption()
    {
        GraphicOptionItem.UpdateAll(items, "");
        ShowFrameRate();
        tempTabController.OrNull()?.resetTab(OptionController.TempDelayValue.ToString());
        unitTabController.OrNull()?.resetTab(ShownUnits.toText());
    }

    public void activePostProcessingObject(bool val)
    {
        foreach (var part in postProcessingObject)
            part.OrNull()?.SetActive(val);
    }

    /// <summary>Marks the graphics level "Custom" as selected on the screen, without changing any options.</summary>
    public void SetCusomLevel() => ShowLevel("CUSTOM");

    public void GoHome()
    {
        PopupManager.close(isAll: true);
        MainSceneItem.UnloadAllUI(true, true);
    }

    // Sets the music's volume in decibels.
    public void SetBgmLvl(float bgmLvl) => SetVolume("BGMvol", BgmKey, bgmLvl);
    public void SetEffectLvl(float EffectLvl) => SetVolume("Effectvol", EffectKey, EffectLvl);
    public void SetVoiceLvl(float VoiceLvl) => SetVolume("Voicevol", VoiceKey, VoiceLvl);

    public static void warningDevice()
    {
        if (OptionController.IsMemoryEnough)
            Alert(Caution, "권장값을 초과하는 설정은 게임 성능과 안정성을 저하시킬 수 있습니다.");
        else
            warningItem();
    }

    public static void warningItem()
        => Alert(Caution, "메모리(RAM)가 충분하지 않은 기기이므로 권장하지 않습니다.\n메모리 부족 시 경고 없이 앱이 종료될 수 있습니다.");

    public static void notSupportDevice() => Alert("옵션 설정 불가능", "해당 설정을 지원하지 않는 기기입니다.");

    /// <summary>Marks the value of a graphics option that is recommended for this device, and shows higher ones in a
    /// warning colour, except for frame rates. The name of a tab's object tells its value, such as "25" or
    /// "Tab_Fast".</summary>
    public static void SetRecommendOption(GraphicOptionTabController.TABTYPE type, Transform tr, Vector4 warningLabelColor)
    {
        GetLevel();
        int? recommended = type switch
        {
            GraphicOptionTabController.TABTYPE.GRAPHIC when IsPreset(recommendLevel) => recommendLevel,
            GraphicOptionTabController.TABTYPE.UNIT => GetRecommendOptionTable().renderUnitValue,
            GraphicOptionTabController.TABTYPE.FPS => OptionController.DeviceTargetFrame,
            _ => null,
        };
        if (recommended == null)
            return;
        foreach (var tab in tr.Object.GetComponentsBelow<GraphicOptionTabItem>())
        {
            int? value = type == GraphicOptionTabController.TABTYPE.GRAPHIC
                ? ToLevel(tab.Name[(tab.Name.IndexOf('_') + 1)..])
                : int.TryParse(tab.Name, out var number) ? number : null;
            tab.recommendObj.OrNull()?.SetActive(value == recommended);
            if (value > recommended && type != GraphicOptionTabController.TABTYPE.FPS)
                tab.focus.OrNull()?.GetComponent<Widget>().OrNull()?.color = warningLabelColor;
        }
    }

    static void Alert(string title, string text) => PopupManager.showAlertPopup2(L.T(title), L.T(text));

    void ShowFrameRate() => frameTabController.OrNull()?.resetTab(OptionController.FrameValue.ToString());

    void ShowLevel(string tabKey)
    {
        graphicTabController.OrNull()?.resetTab(tabKey);
        activePostProcessingObject(GetOption(GO_CameraEffects.keyName).val != 0);
    }

    void SetVolume(string parameter, string key, float decibels)
    {
        (m_AudioMixer.OrNull() ?? AudioMixer.Default).OrNull()?.Set(parameter, decibels);
        KeyValueStore.Set(key, decibels);
    }
}
