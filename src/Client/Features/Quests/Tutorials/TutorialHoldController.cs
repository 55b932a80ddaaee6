namespace Larkfield;

/// <summary>While a tutorial is open, the server keeps back what would break into it: matches that get ready, and guild
/// news.</summary>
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

    /// <summary>Runs the action when no other tutorial is open: now, if that is so. Two would cover each other's hands.</summary>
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
