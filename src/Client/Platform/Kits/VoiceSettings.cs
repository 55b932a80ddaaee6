using HalvernS.Internal;

namespace HalvernS;

/// <summary>The transmission settings of voice chat. The game leaves them at their defaults.</summary>
public static class VoiceTalkSetting
{
    static readonly Kit setting = new("VoiceTalkSetting");

    public static void InitializeSetting() => setting.Call("initializeSetting");

    /// <summary>Sets when the microphone transmits. `transmitMode` is a constant from `VoiceTalk.Mode`.</summary>
    public static bool SetTransmitMode(int transmitMode) => setting.Ask<bool>("setTransmitMode", transmitMode);
    public static int GetTransmitMode() => setting.Ask<int>("getTransmitMode");

    /// <summary>Sets the recording quality to a constant from `VoiceTalk.Quality`. The native name "setInputquality"
    /// really has a lower-case q.</summary>
    public static bool SetInputQuality(int quality) => setting.Ask<bool>("setInputquality", quality);
    public static int GetInputQuality() => setting.Ask<int>("getInputQuality");

    public static bool SetSilenceBelow(int below) => setting.Ask<bool>("setSilenceBelow", below);
    public static int GetSilenceBelow() => setting.Ask<int>("getSilenceBelow");
    public static bool SetSpeechAbove(int above) => setting.Ask<bool>("setSpeechAbove", above);
    public static int GetSpeechAbove() => setting.Ask<int>("getSpeechAbove");
    public static void SetAutoReconnect(bool reconnect) => setting.Call("setAutoReconnect", reconnect);
    public static bool GetAutoReconnect() => setting.Ask<bool>("getAutoReconnect");
    public static bool SetAutoReconnectDelay(int reconnetDelay) => setting.Ask<bool>("setAutoReconnectDelay", reconnetDelay);
    public static int GetAutoReconnectDelay() => setting.Ask<int>("getAutoReconnectDelay");
    public static void PushToTalk(bool isTouch) => setting.Call("pushToTalk", isTouch);
}

/// <summary>Settings for speech recognition. The game doesn't use them.</summary>
public static class GoogleSpeechSetting
{
    static readonly Kit speech = new("GoogleSpeechSetting");

    public static bool SetGoogleSpeechAuth(string auth) => speech.Ask<bool>("setGoogleSpeechAuth", auth);
    public static string? GetGoogleSpeechAuth() => speech.Ask<string>("getGoogleSpeechAuth");
    public static void SetSpeechToText(bool isOn) => speech.Call("setSpeechToText", isOn);
    public static bool GetSpeechToText() => speech.Ask<bool>("getSpeechToText");
    public static bool SetSpeechToTextTime(int sec) => speech.Ask<bool>("setSpeechToTextTime", sec);
    public static int GetSpeechToTextTime() => speech.Ask<int>("getSpeechToTextTime");
}

/// <summary>Audio categories, which exist only on other platforms. These methods do nothing.</summary>
public static class AudioSession
{
    public static void setAudioSessionSoloAmbientCategory() { }
    public static void setAudioSessionAmbientCategory() { }
    public static void setAudioSessionPlayAndRecordCategory() { }
}
