namespace Larkfield;

/// <summary>While a tutorial is open, asks the server to hold back messages that would interrupt it: ready matches and
/// guild news.</summary>
public class TutorialHoldController : Component
{
    protected override void OnCreated()
    {
        SetPlaying(true);
        MainDataManager.getMatchDataManager()?.SetHoldAllReadyMatch(0);
        MainDataManager.getGuildDataManager()?.SetHoldGuildMessage(0, null);
    }

    protected override void OnDestroyed()
    {
        SetPlaying(false);
        MainDataManager.getMatchDataManager()?.ReleaseHoldAllReadyMatch();
        MainDataManager.getGuildDataManager()?.ReleaseHoldGuildMessage();
        LoadingController.SetLoadingOnlyUI(false, true);
    }

    /// <summary>Runs `open` as soon as no tutorial is open, so that two never overlap. A tutorial that is asked for over the
    /// field explains its buttons. So it also waits until no screen covers them and no other field is loading.</summary>
    internal static void AfterOthers(Action open)
    {
        var needsField = MainSceneItem.IsHome();
        VLUtil.InvokeWhen(() => MainDataManager.userInfoMgr is not { IS_TUTORIAL_PLAYING: true }
            && (!needsField || MainSceneItem.IsHome() && !LoadingController.isLoadingStatus()), open);
    }

    static void SetPlaying(bool isPlaying)
    {
        if (MainDataManager.getUserInfoDataManager() is { } player)
            player.IS_TUTORIAL_PLAYING = isPlaying;
    }
}
