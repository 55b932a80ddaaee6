namespace Larkfield;

/// <summary>Shows a button or a hint on a screen while the hero waits for the player to close it, so that he can follow the
/// story. This is so when the story's errand there is done, and after a dungeon or match to which the story has led him,
/// because such a screen opens then.</summary>
public class StoryGoesOnController : Component
{
    public SceneObject? button;

    /// <summary>Whether the button is also shown when the story's errand is done, but ends only in the field.</summary>
    public bool whenDone;

    internal static bool IsStoryWaiting => MainDataManager.questMgr?.GetNewQuestManager().OrNull()?.IsStoryWaiting == true;

    protected override void OnUpdate()
    {
        button.OrNull()?.SetActive(IsStoryWaiting || whenDone && MainDataManager.questMgr?.IsStoryErrandDone == true);
    }

    public void GoOn() => MainSceneItem.UnloadAllUI(true, true);
}
