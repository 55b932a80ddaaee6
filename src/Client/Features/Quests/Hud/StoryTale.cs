namespace Larkfield;

/// <summary>Shows on a strip of paper what the story tells of a step when it begins. It waits for the end of a fight, a
/// talk or a screen, and comes once in a session.</summary>
static class StoryTale
{
    const string Paper = "StoryTaleToast";

    // In seconds: the time to notice the paper and to read a letter, and the longest that anything waits for it.
    const float ToNotice = 1.5f, ToReadALetter = 0.055f, LongestWait = 15;

    static readonly HashSet<PairKey<int, int>> told = [];
    static SceneObject? paper;
    static double isWaitedForUntil;

    /// <summary>Whether the player reads it, or is about to. What begins by itself waits for the end of that.</summary>
    internal static bool IsBeingTold => paper.Alive() && Clock.GameTime < isWaitedForUntil;

    /// <summary>Begins the time anew for which anything waits for the paper: something covers it.</summary>
    internal static void WaitAnew() => isWaitedForUntil = Clock.GameTime + LongestWait;

    [ResetAt(Moment.Title)]
    static void Forget()
    {
        told.Clear();
        paper = null;
    }

    internal static void Tell(rk.UserQuest uq)
    {
        if (!IsTold(uq) || uq.QUEST is not { DESCRIPTION: { Length: > 0 } words } || !told.Add(uq.Q_KEY))
            return;
        if (paper.Alive())
            paper.Destroy();   // removes the paper of the step before
        paper = PopupManager.ToastAlert(words, Paper, ToNotice + ToReadALetter * words.Length);
        WaitAnew();
        if (!paper.Alive())
            return;
        paper.GetComponent<DataMapper>().OrNull()?.setData(uq);
        paper.GetComponent<AnnouncementTurn>().OrNull()?.isStillSo = () => IsOpen(uq);
    }

    // Whether the step's text is told. An errand's first sentences were read when it was accepted, the talk that begins a
    // quest of the story says the same with a joke that nobody should hear before, and the prologue tells everything by itself.
    static bool IsTold(rk.UserQuest uq) => uq is { QUEST_STATUS: "OPEN", IS_LV_DOABLE: true }
        && (uq.QUEST_TYPE is "HERO" or "RANDOM" || uq is { QUEST_TYPE: "MAIN" or "SUB", QUEST_ORDER: > 1 })
        && MainDataManager.getAreaNpcDataManager()?.IsTutoStage() != true;

    static bool IsOpen(rk.UserQuest uq)
        => MainDataManager.getQuestDataManager()?.getUserQuestInfo(uq.QUEST_IDX, uq.QUEST_ORDER)?.QUEST_STATUS == "OPEN";
}
