using Larkfield;

namespace HalvernS.Internal;

/// <summary>Finds the implementation of a kit, which is a module of the publisher's SDK. On platforms without the SDK,
/// it is an empty one that does nothing and never replies.</summary>
public static class ClassLoader
{
    public const string halvernS_NS = "HalvernS";

    const string Motive = "com.halvern.motive.";

    // The modules of the publisher's SDK. `Word` is the prefix of their method names, and `NoVersion` the version to
    // report when there is no SDK.
    static readonly (string Kit, string Class, string Word, string NoVersion)[] kits =
    [
        ("AppEvents", Motive + "HVGAppEventsMotive", "appEvents", NoVersion),
        ("Cipher", Motive + "HVGCipherMotive", "cipher", NoVersion),
        ("CommonLog", Motive + "log.HVGLogMotive", "commonLog", NoVersion),
        ("CommonWebView", Motive + "HVGCommonWebViewMotive", "commonWebView", NoVersion),
        ("Configuration", Motive + "HVGConfigurationMotive", "configuration", "0.0.0"),
        ("Coupon", Motive + "HVGCouponMotive", "coupon", "0.0.0.0000.0"),
        ("CustomerSupport", Motive + "HVGCustomerSupportMotive", "cs", NoVersion),
        ("Facebook", Motive + "facebook.FacebookImpl", "facebook", "0.0.0.0000.0"),
        ("GameGuide", Motive + "HVGGameGuideMotive", "gameGuide", NoVersion),
        ("Google", Motive + "HVGGoogleMotive", "google", NoVersion),
        ("GoogleSpeechSetting", Motive + "HVGGoogleSpeechSettingMotive", "googleSpeechSetting", NoVersion),
        ("Log", Motive + "HVGLogMotive", "log", NoVersion),
        ("Notice", Motive + "HVGNoticeMotive", "notice", NoVersion),
        ("Notification", Motive + "HVGNotificationMotive", "notification", NoVersion),
        ("Profile", Motive + "HVGProfileMotive", "profile", NoVersion),
        ("Promotion", Motive + "HVGPromotionMotive", "promotion", NoVersion),
        ("Push", Motive + "HVGPushMotive", "push", NoVersion),
        ("Review", Motive + "HVGReviewMotive", "review", NoVersion),
        ("Session", Motive + "HVGSessionMotive", "session", NoVersion),
        ("UIView", Motive + "HVGUIViewMotive", "uiview", NoVersion),
        ("Util", Motive + "HVGUtilMotive", "util", NoVersion),
        ("VoiceTalk", Motive + "HVGVoiceTalkMotive", "voicetalk", NoVersion),
        ("VoiceTalkSetting", Motive + "HVGVoiceTalkSettingMotive", "voicetalkSetting", NoVersion),
    ];

    const string NoVersion = "0.0.0.0000";

    static readonly Dictionary<string, Func<KitForm>> forms = MakeForms();

    static Dictionary<string, Func<KitForm>> MakeForms()
    {
        var made = new Dictionary<string, Func<KitForm>>();
        foreach (var (kit, className, word, noVersion) in kits)
            Add(kit, () => new(NativeClass.Find(className), word), noVersion);
        Add("Exit", () => FindOptional("Exit", "com.halvern.uiview.Exit", "1.0.0.4000"));
        Add("TermsOfService", () => FindOptional("TermsOfService", "com.halvern.uiview.TermsOfService", "1.1.0.4000"));
        // Game center isn't supported. `IsThere` is true nevertheless, because otherwise the callbacks of its methods
        // would never be called.
        Add("GameCenter", () => new(null, "", "-") { IsThere = true });
        return made;

        void Add(string kit, Func<KitForm> android, string noVersion = NoVersion)
        {
            made[$"{halvernS_NS}.{kit}Android"] = android;
            made[$"{halvernS_NS}.{kit}Platform"] = () => new(null, "", noVersion);
        }
    }

    // Finds an SDK class that isn't part of every build.
    static KitForm FindOptional(string kit, string className, string version)
    {
        if (ContainsKit(className))
            return new(NativeClass.Find(className), "", version);
        EngineLog.Warning($"[{kit}Android] Android {kit}Kit is not included");
        return new(null, "", "");
    }

    /// <summary>Creates the implementation of an SDK module, such as "Push", for the running platform. Returns null for
    /// an unknown module.</summary>
    public static KitForm? GetTargetClass(string baseName)
    {
        if (forms.TryGetValue($"{halvernS_NS}.{baseName}{Platform.Name}", out var make))
            return make();
        EngineLog.Warning("[ClassLoader] Not supported platform");
        return forms.GetValueOrDefault($"{halvernS_NS}.{baseName}Platform")?.Invoke();
    }

    /// <summary>Whether this build contains a class of the publisher's SDK that some builds lack.</summary>
    public static bool ContainsKit(string className)
        => NativeClass.Find(Motive + "HVGMotivePlayer").Call<bool>("containsKit", className);
}

/// <summary>Sends requests to one class of the publisher's SDK. If the SDK lacks the class, they have no effect and get
/// no reply.</summary>
public sealed class KitForm(NativeClass? native, string word, string? version = null)
{
    readonly Dictionary<string, int> numbers = [];
    string? version = version;

    public NativeClass? Native => native;

    /// <summary>Whether the SDK provides the native class that this object calls. If not, requests get no
    /// reply.</summary>
    public bool IsThere { get; init; } = native != null;
    public string VERSION => version ??= native?.Read<string>("VERSION") ?? "";

    public T? Ask<T>(string operation, ReadOnlySpan<object?> arguments)
        => native == null ? default : native.Call<T>($"hvg_{word}_{operation}", arguments);

    /// <summary>Calls an SDK operation that returns a number. Later calls return the number of the first one. Returns 0
    /// without the SDK.</summary>
    public int Number(string operation) => Keep(operation, () => Ask<int>(operation, []));
    public int Field(string name) => Keep(name, () => native?.Read<int>(name) ?? 0);

    int Keep(string name, Func<int> read) => numbers.TryGetValue(name, out var known) ? known : numbers[name] = read();
}
