namespace Larkfield;

/// <summary>Shows a button on a screen while the hero waits for the player to close it, so that he can follow the story.
/// This is so after a dungeon or match to which the story has led him, because such a screen opens then.</summary>
public class StoryGoesOnController : Component
{
    const float LookEvery = 0.25f;

    public SceneObject? button;

    internal static bool IsStoryWaiting => MainDataManager.questMgr?.GetNewQuestManager().OrNull()?.IsStoryWaiting == true
        // The screen may be the one that the story is about to open.
        && !StoryHand.IsWorkInFront;

    /// <summary>Whether the player has nothing more to do for the story on the open screen.</summary>
    internal static bool IsStoryElsewhere => !NextLead.StaysInside
        && (IsStoryWaiting || NextLead.IsStoryOutside || MainDataManager.questMgr?.IsStoryErrandDone == true);

    protected override void OnEnabled() => CallRepeatedly(nameof(Look), 0, LookEvery);
    protected override void OnDisabled() => CancelCalls(nameof(Look));

    public void Look() => button.OrNull()?.SetActive(IsStoryWaiting);

    public void GoOn() => MainSceneItem.UnloadAllUI(true, true);
}
