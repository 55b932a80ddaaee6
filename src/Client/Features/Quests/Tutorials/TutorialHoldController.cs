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

    /// <summary>Runs `open` as soon as no tutorial is open, so that two never overlap.</summary>
    internal static void AfterOthers(Action open)
    {
        const float lookEvery = 0.25f;
        if (MainDataManager.userInfoMgr is { IS_TUTORIAL_PLAYING: true } && MainDataManager.instance.Alive())
            VLUtil.Invoke2(MainDataManager.instance, () => AfterOthers(open), lookEvery, "");
        else
            open();
    }

    static void SetPlaying(bool isPlaying)
    {
        if (MainDataManager.getUserInfoDataManager() is { } player)
            player.IS_TUTORIAL_PLAYING = isPlaying;
    }
}
