using HalvernS.Internal;

namespace HalvernS;

/// <summary>The transmission settings of voice rooms. The game doesn't change them.</summary>
public static class VoiceTalkSetting
{
    static readonly Kit setting = new("VoiceTalkSetting");

    public static void InitializeSetting() => setting.Call("initializeSetting");

    /// <summary>Sets how the voice is sent, by one of `VoiceTalk.Mode`.</summary>
    public static bool SetTransmitMode(int transmitMode) => setting.Ask<bool>("setTransmitMode", transmitMode);
    public static int GetTransmitMode() => setting.Ask<int>("getTransmitMode");

    /// <summary>Sets the quality of the recording, by one of `VoiceTalk.Quality`. The SDK spells this method and its
    /// getter differently.</summary>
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

/// <summary>Speech recognition. The game doesn't use it.</summary>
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

/// <summary>What the device's sound is used for. Neither a phone of this platform nor a desktop tells categories
/// apart.</summary>
public static class AudioSession
{
    public static void setAudioSessionSoloAmbientCategory() { }
    public static void setAudioSessionAmbientCategory() { }
    public static void setAudioSessionPlayAndRecordCategory() { }
}
