namespace Larkfield;

/// <summary>Ids and keys under which the game is known to services of others: content/sdk/Services.xml has
/// them.</summary>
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
    /// has the public one.</summary>
    public string testStoreKey = "";

    /// <summary>The keys of this program; without its content they are empty.</summary>
    public static ServiceKeys Current => current ??= Bundles.BuiltIn?.Load<ServiceKeys>("Services") ?? new();

    [ResetAt(Moment.Exit)]
    internal static void Forget() => current = null;
}
