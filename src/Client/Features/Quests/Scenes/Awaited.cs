namespace Larkfield;

// Stand-ins for what the scenes call already. Delete each when the real member arrives.

public partial class QuestDataManager
{
    readonly Dictionary<string, Action> moves = [];
    public void AddNpcMoveDone(string npc_key, Action done) => moves[npc_key] = done;
    public void RemoveNpcMoveDone(string npc_key) => moves.Remove(npc_key);
    public void DoQuestInCutScene() => Awaited.Tell();
    public void CheckDialogueQuestDone(rk.UserQuest quest, Action? cb) => Awaited.Tell();
}

public partial class NewQuestSceneManager
{
    public static void QuestSceneDone(rk.UserQuest uq, string cb_type) => Awaited.Tell();
    public static void UnloadQuestScene() => Awaited.Tell();
}

public partial class GuildDataManager
{
    public void SetHoldGuildMessage(int expire, Action? cb) => Awaited.Tell();
    public void ReleaseHoldGuildMessage() => Awaited.Tell();
}
