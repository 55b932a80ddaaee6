namespace Larkfield;

/// <summary>Stands in a level, with the light and sky of the morning as its children. They take the place of the
/// evening's as soon as the player has told the owl good night; for others it is evening still.</summary>
public class Daybreak : Component
{
    const int GoodNight = 1017, Step = 3;

    /// <summary>What only the evening shows.</summary>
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
