namespace Larkfield;

/// <summary>Shows a level in the evening until the player has completed step 3 of the quest `GoodNight`, and in the
/// morning from then on. The child objects are the morning's light and sky.</summary>
public class Daybreak : Component
{
    const int GoodNight = 1017, Step = 3;

    /// <summary>Objects that are only shown in the evening.</summary>
    public SceneObject[] evening = [];

    static bool HasCome => MainDataManager.getQuestDataManager()?.getUserQuestInfo(GoodNight, Step)?.QUEST_STATUS == "REWARD_DONE";

    protected override void OnEnabled()
    {
        var isMorning = HasCome;
        foreach (var child in Object.Children)
            child.SetActive(isMorning);
        foreach (var thing in evening)
            thing.SetActive(!isMorning);
    }
}
