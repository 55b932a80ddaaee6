namespace Larkfield;

/// <summary>Ids and keys under which the game is known to services of others: content/sdk/Services.xml has them.</summary>
[LayoutData]
public sealed class ServiceKeys
{
    static ServiceKeys? current;

    public string tuneAdvertiserId = "", tuneConversionKey = "";
    public string kochavaAppGuidAndroid = "", kochavaAppGuidIos = "";
    public string crashAppIdAndroid = "", crashAppIdIos = "";
    public string forumId = "", forumClientId = "", forumClientSecret = "";
    public string facebookAppId = "", facebookGraphUrl = "";

    /// <summary>With which the test store signs its receipts: a private key in Base64. A server that is to take them
    /// has the public one.</summary>
    public string testStoreKey = "";

    /// <summary>Without the program's content there are none.</summary>
    public static ServiceKeys Current => current ??= Bundles.BuiltIn?.Load<ServiceKeys>("Services") ?? new();

    [ResetAt(Moment.Exit)]
    internal static void Forget() => current = null;
}
