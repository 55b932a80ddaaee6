namespace Larkfield;

/// <summary>Shows a step's story text on a strip of paper when the step begins. It waits until fights, dialogues and
/// screens are over. Each text is shown once per session, and the last one of the story only once.</summary>
static class StoryTale
{
    const string Paper = "StoryTaleToast";

    // In seconds: the time to notice the text, the reading time for each letter, and the longest that automatic actions
    // wait for the player to read it.
    const float ToNotice = 1.5f, ToReadALetter = 0.055f, LongestWait = 15;

    // If a portal or screen cuts the text off before this part of its time, it appears again.
    const float ToHaveRead = 2 / 3f;

    // The steps whose text was announced, and those whose text the player has had time to read.
    static readonly HashSet<PairKey<int, int>> told = [], read = [];
    static SceneObject? paper;
    static double isWaitedForUntil;

    /// <summary>Whether the player needs time to read the quest's story text. Automatic actions wait while this is
    /// true.</summary>
    internal static bool IsBeingTold => paper.Alive() && Clock.GameTime < isWaitedForUntil;

    /// <summary>Gives the player more time to read the story text of a quest step, for example because a popup covers
    /// it.</summary>
    internal static void WaitAnew() => isWaitedForUntil = Clock.GameTime + LongestWait;

    /// <summary>Lets the hero go on although the player may still be reading, because the player has sent him off. That
    /// also counts behind a portal, where the text may appear again.</summary>
    internal static void StopWaiting() => isWaitedForUntil = 0;

    [ResetAt(Moment.Title)]
    static void Forget()
    {
        told.Clear();
        read.Clear();
        paper = null;
    }

    /// <summary>Whether the player has had time to read the step's story text in this session.</summary>
    internal static bool HasRead(rk.Quest step) => read.Contains(PairKey.N(step.QUEST_IDX, step.QUEST_ORDER));

    internal static void Tell(rk.UserQuest uq)
    {
        if (!IsTold(uq) || HasReadEnd(uq) || uq.QUEST is not { DESCRIPTION: { Length: > 0 } words } || !told.Add(uq.Q_KEY))
            return;
        if (paper.Alive())
            paper.Destroy();   // Remove the previous step's text.
        var time = ToNotice + ToReadALetter * words.Length;
        paper = PopupManager.ToastAlert(words, Paper, time);
        WaitAnew();
        if (!paper.Alive())
            return;
        paper.GetComponent<DataMapper>().OrNull()?.setData(uq);
        if (paper.GetComponent<AnnouncementTurn>() is not { } turn)
            return;
        turn.timeToRead = time * ToHaveRead;
        turn.isStillSo = () => IsOpen(uq);
        turn.onRead = () =>
        {
            read.Add(uq.Q_KEY);
            if (IsEnd(uq))
                KeyValueStore.Set(EndKey(uq), "Y");
        };
    }

    // Whether to show the story text of this quest step. The player has already read the text of a first step when
    // accepting the quest. In dungeons and matches, the text waits until the hero is back, because the step begins there.
    // The prologue tells its story itself.
    static bool IsTold(rk.UserQuest uq) => uq is { QUEST_STATUS: "OPEN", IS_LV_DOABLE: true }
        && (uq.QUEST_TYPE is "HERO" or "RANDOM" || uq is { QUEST_TYPE: "MAIN" or "SUB", QUEST_ORDER: > 1 })
        && MainDataManager.getQuestDataManager()?.IsInFreeStage == true;

    // Whether the player has already read the text of the story's last step. It isn't shown again, although this step
    // stays open for good.
    static bool HasReadEnd(rk.UserQuest uq) => IsEnd(uq) && KeyValueStore.Has(EndKey(uq));
    static bool IsEnd(rk.UserQuest uq) => uq.QUEST?.OPEN_CONDITION_TYPE == "END";
    static string EndKey(rk.UserQuest uq) => $"STORY_END_{uq.USER_SEQ}";

    // Whether the quest step is still to be done. If not, a delayed text about it is no longer shown.
    static bool IsOpen(rk.UserQuest uq) => uq.QUEST is not { CONDITIONS.Count: > 0, IS_QUEST_DONE: true }
        && MainDataManager.getQuestDataManager()?.GetNewQuestManager().OrNull()?.GetQuestCtrl(uq.QUEST_IDX) is not { IsEnding: true }
        && MainDataManager.getQuestDataManager()?.getUserQuestInfo(uq.QUEST_IDX, uq.QUEST_ORDER)?.QUEST_STATUS == "OPEN";
}
