namespace Larkfield;

/// Ids and keys under which the game is known to services of others: content/sdk/Services.xml has them.
[LayoutData]
public sealed class ServiceKeys
{
    static ServiceKeys? current;

    public string tuneAdvertiserId = "", tuneConversionKey = "";
    public string kochavaAppGuidAndroid = "", kochavaAppGuidIos = "";
    public string crashAppIdAndroid = "", crashAppIdIos = "";
    public string forumId = "", forumClientId = "", forumClientSecret = "";
    public string facebookAppId = "", facebookGraphUrl = "";

    /// Without the program's content there are none.
    public static ServiceKeys Current => current ??= Bundles.BuiltIn?.Load<ServiceKeys>("Services") ?? new();

    [ResetAt(Moment.Exit)]
    internal static void Forget() => current = null;
}
