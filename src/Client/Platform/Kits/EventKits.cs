using HalvernS.Internal;

namespace HalvernS;

/// <summary>The common fields that are added to every log sent to the publisher.</summary>
public static class CommonLog
{
    public delegate void UpdateEventDelegate();
    public delegate void ElementsDelegate(string? elements);

    static readonly Kit commonLog = new("CommonLog", "1.0.0.4000");

    /// <summary>Sets a callback that runs when the fields that are added to every log have changed.</summary>
    public static void SetCommonLogUpdateEventDelegate(UpdateEventDelegate? callback)
        => commonLog.Debug("SetCommonLogUpdateEventDelegate")
            .Call("setCommonLogUpdateEventDelegate", commonLog.Reply("CommonLogUpdateEventCallback : ", callback, (c, m) => c()));

    public static void GetElements(ElementsDelegate? callback)
        => commonLog.Debug("GetElements").Call("getElements",
            commonLog.Reply("ElementsCallback : ", callback, (c, m) => c(m.GetString("elements"))));
}

/// <summary>Sets the callbacks that the publisher's SDK runs when a link opens the game, and when it has a reward for
/// the player.</summary>
public static class AppEvents
{
    public delegate void DeepLinkDelegate(Uri? uri);
    public delegate void RewardDelegate();

    static readonly Kit appEvents = new("AppEvents");

    public static void SetDeepLinkDelegate(DeepLinkDelegate? callback)
        => appEvents.Debug("SetDeepLinkDelegate").Call("setDeepLinkDelegate", appEvents.Reply("DeepLinkCallback: ", callback,
            (c, m) => c(m.GetString("uri") is { Length: > 0 } uri ? new(uri) : null)));

    public static void SetRewardDelegate(RewardDelegate? callback)
        => appEvents.Debug("SetRewardDelegate").Call("setRewardDelegate",
            appEvents.Reply("RewardCallback: ", callback, (c, m) => c()));
}
