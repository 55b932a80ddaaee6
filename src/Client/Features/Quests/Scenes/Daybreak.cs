namespace Larkfield;

/// <summary>Switches a level from evening to morning. Its child objects are the morning's light and sky, which are
/// shown once the player has finished the story.</summary>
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
