using System.Collections;

namespace Larkfield;

/// <summary>The player's settings for this device, and the device's capabilities. The component lowers the frame rate
/// after some minutes without input, to reduce heat.</summary>
public class OptionController : SDKComponent
{
    public const int ANDROID_DEFAULT_FRAME = 30, ANDROID_FIXED_FRAME = 32, IOS_DEFAULT_FRAME = 30;
    public const int DEFAULT_CUSTOM_FRAME_VALUE = 10;
    public const float MAX_CUSTOM_FRAME_VALUE_TEMPERATURE = 38, MIN_CUSTOM_FRAME_VALUE_TEMPERATURE = 33;

    const int IdleFrameRate = 10, HighestFrameRate = 60, LongestDelay = 60, LittleMemory = 1499;

    readonly string TEMPERATURE_ASSIST_ALERT_MESSAGE_ENABLE = L.T("발열 관리 시작 - 한 동안 입력이 없어 프레임을 낮춥니다.");
    readonly string TEMPERATURE_ASSIST_ALERT_MESSAGE_DISABLE = L.T("발열 관리 해제 - 프레임이 복구되었습니다.");

    /// <summary>Whether the frame rate is currently lowered to keep the device cool, because there has been no input
    /// for some time.</summary>
    [State] public bool temperatureInputActive;

    Routine? countdown;

    public static int defaultFrame => ANDROID_DEFAULT_FRAME;
    public static int DefaultTempDelayValue => 5;
    public static bool SupportiOSHDR => false;
    public static bool isiPhoneX => false;

    /// <summary>Frames a second that the player has chosen.</summary>
    public static int FrameValue
    {
        get => StoredOption.Int("FrameValue", DeviceTargetFrame, IdleFrameRate, HighestFrameRate);
        set => KeyValueStore.Set("FrameValue", value);
    }

    /// <summary>Frames a second that suit this device.</summary>
    public static int DeviceTargetFrame
    {
        get => StoredOption.Int("DeviceTargetFrame", defaultFrame, IdleFrameRate, HighestFrameRate);
        set => KeyValueStore.Set("DeviceTargetFrame", value);
    }

    /// <summary>The frame rate that the player has chosen, while the game uses a lower one to cool the device.
    /// Otherwise 0.</summary>
    public static int CustomFrameValue
    {
        get => StoredOption.Int("CustomFrameValue", 0, 0, HighestFrameRate);
        set => KeyValueStore.Set("CustomFrameValue", value);
    }

    /// <summary>Minutes without input after which the game lowers its frame rate. 0 means never.</summary>
    public static int TempDelayValue
    {
        get => StoredOption.Int("TempDelayValue", DefaultTempDelayValue, 0, LongestDelay);
        set => KeyValueStore.Set("TempDelayValue", value);
    }

    public static int LimitOption
    {
        get => StoredOption.Int("LimitOption", GraphicOptionSetter.maxLevel, 0, GraphicOptionSetter.maxLevel);
        set => KeyValueStore.Set("LimitOption", value);
    }

    public static int DefaultRenderUnitValue
    {
        get => StoredOption.Int("DefaultRenderUnitValue", 0, 0, 100);
        set => KeyValueStore.Set("DefaultRenderUnitValue", value);
    }

    public static int RenderUnitValue
    {
        get => StoredOption.Int("RenderUnitValue", DefaultRenderUnitValue, 0, 100);
        set => KeyValueStore.Set("RenderUnitValue", value);
    }

    public static bool MaxGraphicOption
    {
        get => IsYes("MaxGraphicOption", "N");
        set => KeyValueStore.Set("MaxGraphicOption", value ? "Y" : "N");
    }

    public static bool VoiceTalkAutoJoin
    {
        get => IsYes("VOICETALK_AUTOJOIN", "N");
        set => KeyValueStore.Set("VOICETALK_AUTOJOIN", value ? "Y" : "N");
    }

    // Features that the server can switch off.
    public static bool ChannelEnabled => IsYes("CHANNEL_YN", "Y");
    public static bool VoiceTalkEnabled => IsYes("VOICETALK_YN", "Y");
    public static bool StoreKitEnabled => IsYes("STOREKIT_YN", "Y");

    public static bool IsMemoryEnough => Platform.MemoryMegabytes > LittleMemory;
    public static bool isEmulator => Platform.Architecture is "x86" or "i686";
    public static bool isEmulator2 => isEmulator;
    public static bool SupportPostProcessing => IsBuildAtLeast(VLAOSBuildCode.LOLLIPOP);
    public static bool SupportHDR => IsBuildAtLeast(VLAOSBuildCode.MARSHMALLOW);

    static bool IsYes(string key, string fallback) => KeyValueStore.GetText(key, fallback).Contains('Y');

    static bool IsBuildAtLeast(int build)
        => SDKManager.instance.OrNull()?.vlNativeMgr.OrNull() is not { } bridge || bridge.GetAndroidBuildVersion() >= build;

    /// <summary>Sets the frame rate. `setValue` also stores it as the player's choice.</summary>
    public static void SetFrameRate(int frameValue, bool setValue)
    {
        if (setValue)
            FrameValue = frameValue;
        Clock.TargetFrameRate = frameValue == ANDROID_DEFAULT_FRAME ? ANDROID_FIXED_FRAME : frameValue;
    }

    public static void SetRenderUnitRate(int renderUnitValue)
    {
        RenderUnitValue = renderUnitValue;
        KBattleScript.s_instance.OrNull()?.SetShowMaxUnit(RenderUnitValue);
    }

    public void LimitOptionCheck(string? graphicOption)
    {
        if (!IsMemoryEnough)
        {
            LimitOption = DefaultRenderUnitValue = RenderUnitValue = 0;
            MaxGraphicOption = true;
            return;
        }
        LimitOption = graphicOption switch { "BEST" => 4, "GOOD" => 3, "FAST" => 1, "FASTEST" => 0, _ => 2 };
        DefaultRenderUnitValue = RenderUnitValue = 25;
    }

    protected override void OnUpdate()
    {
        if (Input.AnyWentDown)
            SetTemperatureInputAssist();
    }

    /// <summary>Restores the frame rate, which is lowered after some time without input.</summary>
    public void SetTemperatureInputAssist()
    {
        countdown?.Stop();
        if (temperatureInputActive)
        {
            temperatureInputActive = false;
            SetFrameRate(FrameValue, setValue: false);
            PopupManager.ToastAlert(TEMPERATURE_ASSIST_ALERT_MESSAGE_DISABLE);
        }
        if (TempDelayValue > 0)
            countdown = StartRoutine(temperatureInputAssist());
        else if (countdown != null)
        {
            Log.Info("TemperatureInputAssist Are Disabled");
            countdown = null;
        }
    }

    IEnumerator temperatureInputAssist()
    {
        yield return new WaitSeconds(TempDelayValue * 60);
        if (isPrevScene())
            yield break;
        temperatureInputActive = true;
        Clock.TargetFrameRate = IdleFrameRate;
        PopupManager.ToastAlert(TEMPERATURE_ASSIST_ALERT_MESSAGE_ENABLE);
    }

    /// <summary>Whether the title or the world selection is shown. The frame rate stays up there, because a lower one
    /// slows downloads.</summary>
    public bool isPrevScene()
        => MainDataManager.instance.OrNull()?.IsLoadedUIDefault != true
            && World.ActiveScene.Name.ToLowerInvariant() is "patch" or "server";
}
