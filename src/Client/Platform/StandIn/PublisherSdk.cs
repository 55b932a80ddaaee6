using System.Runtime.CompilerServices;
using System.Text.Json.Nodes;

namespace Larkfield;

/// <summary>Simulates the publisher's SDK with C# objects that are registered under the names of its classes. Each
/// request gets a reply in a later frame: the one scripted in `Answers`, or else success. The player's account is
/// stored in a file.</summary>
public static class PublisherSdk
{
    const string Motive = "com.halvern.motive.";

    static MainThreadQueue later = new();
    static string receiver = "";

    static PublisherSdk() => Frame.Every(FramePhase.Messages, () =>
    {
        later.Drain();
        State.SaveRefused();
    });

    internal static PublisherState State { get; private set; } = new();

    /// <summary>Makes the game use the simulated SDK. Call this before the first scene loads. The player's account is
    /// stored in `folder`, or only in memory if that is null.</summary>
    public static void Install(string? folder)
    {
        State = PublisherState.Read(folder);
        var session = new PublisherSession();
        var voice = new PublisherVoice();
        MainDataManager.OtherPush = voice.Hear;
        foreach (var (name, standIn) in new (string, object)[]
        {
            (Motive + "HVGMotivePlayer", new PublisherKits()),
            (Motive + "HVGConfigurationMotive", new PublisherConfiguration()),
            (Motive + "HVGSessionMotive", session),
            (Motive + "HVGLogMotive", new PublisherLogs()),
            (Motive + "log.HVGLogMotive", new PublisherCommonLog(session)),
            (Motive + "HVGAppEventsMotive", new PublisherAppEvents()),
            (Motive + "HVGPushMotive", new PublisherPush()),
            (Motive + "HVGProfileMotive", new PublisherProfile()),
            (Motive + "HVGUtilMotive", new PublisherUtil()),
            (Motive + "HVGCipherMotive", new PublisherCipher()),
            (Motive + "HVGGoogleMotive", new PublisherGoogle()),
            (Motive + "facebook.FacebookImpl", new PublisherFacebook()),
            (Motive + "HVGNotificationMotive", new PublisherNotification()),
            (Motive + "HVGVoiceTalkMotive", voice),
            (Motive + "HVGVoiceTalkSettingMotive", new PublisherVoiceSetting()),
            (Motive + "HVGGoogleSpeechSettingMotive", new PublisherSpeechSetting()),
            ("com.halvern.ardentVL.VLMainActivity", new MainActivity()),
            (HalvernS.IAP.AndroidPellam.NativeProxy, new TestStore()),
            ("net.halvern.crash.impl.CrashReportMotivePlugin", new CrashReporter()),
            ("net.halvern.crash.impl.ThrowableMotive", new CrashReporter()),
        })
            NativeClass.Register(name, standIn);
        PublisherPages.Register();
        HalvernS.Internal.Kit.ForgetForms();
    }

    /// <summary>Removes the simulated SDK, so that the game runs as on a device without one.</summary>
    [ResetAt(Moment.Exit)]
    internal static void Remove()
    {
        NativeClass.ForgetAll();
        MainDataManager.OtherPush = null;
        HalvernS.Internal.Kit.ForgetForms();
        HalvernS.Session.Forget();
        HalvernS.UIViewRotation.Forget();
        SocialNetwork.Forget();
        HVCrashAndroid.Forget();
        State = new();
        later = new();
        receiver = "";
    }

    internal static void Listen(string objectName) => receiver = objectName;

    /// <summary>Runs an action in a later frame.</summary>
    internal static void Later(Action action) => later.Post(action);

    /// <summary>Sends the SDK's reply to the game's callback with the number `handler`. `usual` creates the reply,
    /// unless a test has scripted one in `Answers`.</summary>
    internal static void Answer(int handler, Func<Reply> usual, [CallerMemberName] string call = "")
    {
        var scripted = Answers.Take(call);
        var code = (int?)scripted?["code"] ?? 0;
        var reply = code != 0 ? new Reply(code, "Scripted") : usual();
        if ((string?)scripted?["message"] is { } message)
            reply = reply with { Message = message };
        Send(handler, reply, scripted);
    }

    internal static void Send(int handler, Reply reply, JsonObject? also = null)
    {
        if (handler == 0)
            return;
        var text = new JsonObject
        {
            ["handlerNum"] = handler,
            ["result"] = new JsonObject
            {
                ["domain"] = HalvernS.Result.HALVERNS_DOMAIN, ["code"] = reply.Code, ["detailCode"] = reply.DetailCode,
                ["message"] = reply.Message
            },
        };
        foreach (var (name, value) in reply.Members ?? [])
            text[name] = value?.DeepClone();
        foreach (var (name, value) in also ?? [])
            if (name is not ("code" or "message"))
                text[name] = value?.DeepClone();
        Messages.Post(receiver, nameof(HVGameObject.Callback), HalvernS.Internal.Utils.ToJson(text));
    }
}

/// <summary>The result code of a request, with its message and data.</summary>
sealed record Reply(int Code = 0, string Message = "Success", JsonObject? Members = null)
{
    public static readonly Reply Done = new();

    public int DetailCode => Code switch
    {
        0 => 0,
        HalvernS.Result.CONNECT_CHANNEL_OPTION_USED_CHANNELID => HalvernS.Result.DETAIL_USED_CHANNELID,
        HalvernS.Result.CONNECT_CHANNEL_OPTION_NEW_CHANNELID => HalvernS.Result.DETAIL_NEW_CHANNELID,
        _ => -1,
    };

    public static Reply With(params ReadOnlySpan<(string Name, JsonNode? Value)> members)
    {
        var all = new JsonObject();
        foreach (var (name, value) in members)
            all[name] = value;
        return new(Members: all);
    }
}
