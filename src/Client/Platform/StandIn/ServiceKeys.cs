namespace Larkfield;

/// <summary>The ids and keys that identify the game to external services. They are stored in
/// content/sdk/Services.xml.</summary>
[LayoutData]
public sealed class ServiceKeys
{
    static ServiceKeys? current;

    public string tuneAdvertiserId = "", tuneConversionKey = "";
    public string kochavaAppGuidAndroid = "", kochavaAppGuidIos = "";
    public string crashAppIdAndroid = "", crashAppIdIos = "";
    public string forumId = "", forumClientId = "", forumClientSecret = "";
    public string facebookAppId = "", facebookGraphUrl = "";

    /// <summary>The private key, in Base64, with which the test store signs its receipts. A server that accepts them
    /// needs the matching public key.</summary>
    public string testStoreKey = "";

    /// <summary>The ids and keys with which the game uses external services, such as crash reports. All are empty if
    /// their file is missing.</summary>
    public static ServiceKeys Current => current ??= Bundles.BuiltIn?.Load<ServiceKeys>("Services") ?? new();

    [ResetAt(Moment.Exit)]
    internal static void Forget() => current = null;
}
