namespace Larkfield;

// Stand-ins for what the scenes call already. Delete each when the real member arrives.

public partial class NewQuestSceneManager
{
    public static void QuestSceneDone(rk.UserQuest uq, string cb_type) => Awaited.Tell();
    public static void UnloadQuestScene() => Awaited.Tell();
}
