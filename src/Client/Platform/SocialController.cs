namespace Larkfield;

/// <summary>The social page of the options. Shows the platform's achievements and leaderboards, which require a linked
/// Google account.</summary>
public class SocialController : Component
{
    public SceneObject? aosToggleBtn;

    /// <summary>The part of the social page that `onToggle` shows or hides. It is hidden whenever the page
    /// opens.</summary>
    public SceneObject? aosRootObject;

    /// <summary>Unused on this platform.</summary>
    public SceneObject? iosGamecenterBtn;

    static Halvern? Publisher => SDKManager.instance.OrNull()?.halvernMgr.OrNull();
    static VLNativeManager? Native => SDKManager.instance.OrNull()?.vlNativeMgr.OrNull();

    protected override void OnEnabled()
    {
        activeRootObject(false);
        iosGamecenterBtn.OrNull()?.SetActive(false);
        aosToggleBtn.OrNull()?.SetActive(true);
        Publisher.OrNull()?.ChannelDisconnectEvent =
            () => Publisher.OrNull()?.DisconnectFromChannel(Halvern.CHANNEL.GOOGLEPLUS, _ => activeRootObject(false));
    }

    protected override void OnDisabled() => Publisher.OrNull()?.ChannelDisconnectEvent = null;

    public void activeRootObject(bool active) => aosRootObject.OrNull()?.SetActive(active);

    /// <summary>Expands or collapses the content of the social page. If no account is linked yet, starts the linking
    /// first.</summary>
    public void onToggle()
    {
        if (Publisher is not { } publisher)
            return;
        if (publisher.isConnectedChannel(Halvern.CHANNEL.GOOGLEPLUS))
            activeRootObject(aosRootObject.OrNull()?.ActiveInHierarchy != true);
        else
            new ChannelLinkFlow(this, ChannelLinkFlow.Variant.SocialTab, new ChannelLinkFlow.Popups())
                .Connect(Halvern.CHANNEL.GOOGLEPLUS, activeRootObject);
    }

    public void showAchievement() => Native.OrNull()?.showAchievement();
    public void showLeaderboard() => Native.OrNull()?.showLeaderboard(null);
}
