using HalvernS;

namespace Larkfield;

/// <summary>Asks the player before the game ends without having saved everything, for instance because the disk is
/// full.</summary>
public static class EndQuestion
{
    static PublisherPage? page;
    static bool isAccepted;

    /// <summary>Returns whether the game may end. If something isn't saved, asks the player first. If he closes the game again
    /// instead of answering, it ends. `isWorldSaved` tells whether his world has saved everything.</summary>
    public static bool MayEnd(bool isWorldSaved)
    {
        var areSettingsSaved = KeyValueStore.Save();
        var isAccountSaved = PublisherSdk.State.SaveRefused(now: true);
        if (isWorldSaved && areSettingsSaved && isAccountSaved || isAccepted || page.Alive())
            return true;
        page = PublisherPage.Open("UnsavedPage", $"{(isWorldSaved ? "바꾼 설정을" : "전투에서 얻은 것을")} 아직 저장하지 못했습니다.\n"
            + "지금 종료하면 사라집니다.", End, location: 0);
        return page == null;
    }

    static void End(UIViewState answer)
    {
        if (answer != UIViewState.REWARDED)
            return;
        isAccepted = true;
        GameLoop.End();
    }

    [ResetAt(Moment.Exit)]
    static void Forget() => (page, isAccepted) = (null, false);
}
