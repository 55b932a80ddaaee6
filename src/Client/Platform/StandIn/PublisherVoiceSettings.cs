using HalvernS;

namespace Larkfield;

/// <summary>Voice transmission settings. They are stored but have no effect.</summary>
sealed class PublisherVoiceSetting
{
    public readonly string VERSION = "1.2.0.4100";

    int mode, quality = VoiceTalk.Quality.MID, silenceBelow, speechAbove, reconnectDelay;
    bool reconnects = true;

    public void hvg_voicetalkSetting_initializeSetting()
        => (mode, quality, silenceBelow, speechAbove, reconnectDelay, reconnects) = (0, VoiceTalk.Quality.MID, 0, 0, 0, true);

    public bool hvg_voicetalkSetting_setTransmitMode(int value) => Keep(ref mode, value);
    public int hvg_voicetalkSetting_getTransmitMode() => mode;
    public bool hvg_voicetalkSetting_setInputquality(int value) => Keep(ref quality, value);
    public int hvg_voicetalkSetting_getInputQuality() => quality;
    public bool hvg_voicetalkSetting_setSilenceBelow(int value) => Keep(ref silenceBelow, value);
    public int hvg_voicetalkSetting_getSilenceBelow() => silenceBelow;
    public bool hvg_voicetalkSetting_setSpeechAbove(int value) => Keep(ref speechAbove, value);
    public int hvg_voicetalkSetting_getSpeechAbove() => speechAbove;
    public void hvg_voicetalkSetting_setAutoReconnect(bool value) => reconnects = value;
    public bool hvg_voicetalkSetting_getAutoReconnect() => reconnects;
    public bool hvg_voicetalkSetting_setAutoReconnectDelay(int value) => Keep(ref reconnectDelay, value);
    public int hvg_voicetalkSetting_getAutoReconnectDelay() => reconnectDelay;
    public void hvg_voicetalkSetting_pushToTalk(bool isTouch) { }

    static bool Keep(ref int kept, int value)
    {
        kept = value;
        return true;
    }
}

/// <summary>The SDK's speech recognition, which isn't available on a desktop. It always stays off.</summary>
sealed class PublisherSpeechSetting
{
    public readonly string VERSION = "1.2.0.4100";

    public bool hvg_googleSpeechSetting_setGoogleSpeechAuth(string auth) => false;
    public string? hvg_googleSpeechSetting_getGoogleSpeechAuth() => null;
    public void hvg_googleSpeechSetting_setSpeechToText(bool isOn) { }
    public bool hvg_googleSpeechSetting_getSpeechToText() => false;
    public bool hvg_googleSpeechSetting_setSpeechToTextTime(int sec) => false;
    public int hvg_googleSpeechSetting_getSpeechToTextTime() => 0;
}
