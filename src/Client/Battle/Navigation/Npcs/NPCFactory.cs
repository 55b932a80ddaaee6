namespace Larkfield;

/// <summary>Manages the NPCs of the current stage. Their positions, models and quest marks are updated only by
/// `DeployNPC` and `UpdateNpc`. Main thread only.</summary>
public static partial class NPCFactory
{
    static readonly Dictionary<int, NPCManager> npc_manager_dic = [];

    // The first steps of the quests that each NPC in the stage gives, by NPC index.
    static Dictionary<int, List<rk.Quest>> npc_quest_dic = [];

    static AreaNpcDataManager? Area => MainDataManager.getAreaNpcDataManager();

    static List<rk.Npc> NpcsOf(rk.Stage? stage)
        => stage != null ? MainDataProvider.getNpcProvider()?.getListByStage(stage.STAGE_IDX) ?? [] : [];

    static void TellDeployed() => Area?.Fire("onNPCDeployed");

    public static void DeployNPC()
    {
        clear();
        var npcs = NpcsOf(Area?.CURRENT_STAGE);
        var conditions = ReadState(npcs.ConvertAll(npc => npc.NPC_IDX));
        foreach (var npc in npcs)
            Guard.Run(() => newNPCManager(npc, conditions.GetValueOrDefault(npc.NPC_IDX) ?? NpcConditionProvider.EMPTY));
        TellDeployed();
    }

    // Loads the quests of the NPCs. Returns whether and where each NPC is shown now.
    static Dictionary<int, rk.NpcCondition?> ReadState(List<int> npcs)
    {
        npc_quest_dic = MainDataProvider.getQuestProvider()?.getAllNpcQuestList(npcs) ?? [];
        return MainDataProvider.getNpcConditionProvider()?.getAllNowCondition(npcs) ?? [];
    }

    public static void newNPCManager(rk.Npc npc, rk.NpcCondition condition)
    {
        if (!npc_manager_dic.TryGetValue(npc.NPC_IDX, out var manager))
            npc_manager_dic[npc.NPC_IDX] = manager = new(npc);
        manager.MakeNpcUnit(npc, condition);
    }

    /// <summary>Shows, hides and moves the stage's NPCs to fit the player's quests and level. Does nothing while a
    /// field is loading, because loading places the NPCs afterwards.</summary>
    public static void UpdateNpc()
    {
        if (LoadingController.isLoadingStatus() || npc_manager_dic.Count == 0)
            return;
        var conditions = ReadState([.. npc_manager_dic.Keys]);
        foreach (var (index, manager) in npc_manager_dic)
            manager.MakeNpcUnit(manager.GetNpcInfo(), conditions.GetValueOrDefault(index) ?? NpcConditionProvider.EMPTY);
    }

    /// <summary>Removes all NPCs and their units. Necessary because the next stage may use the same level, which then
    /// stays loaded.</summary>
    public static void clear()
    {
        foreach (var manager in npc_manager_dic.Values)
            manager.EndUnits();
        npc_manager_dic.Clear();
    }

    [ResetAt(Moment.Title)]
    public static void Clear() => clear();

    public static NPCUnitObject? getNpcUnitObject(int npcIdx) => npc_manager_dic.GetValueOrDefault(npcIdx)?.unitObject;

    static NPCManager? Shown(int npcIdx)
        => npc_manager_dic.GetValueOrDefault(npcIdx) is { } manager && !manager.isHide() ? manager : null;

    /// <summary>Returns the quest status of an NPC, or an empty string if the NPC isn't visible.</summary>
    public static string getNpcStatus(int npcIdx) => Shown(npcIdx)?.getQuestStatus() ?? "";

    public static List<rk.Quest> getQuestListByNpc(int npcIdx)
        => npc_quest_dic.GetValueOrDefault(npcIdx)
            ?? MainDataManager.getQuestDataManager()?.getQuestListByNpc(npcIdx.ToString()) ?? [];

    public static void hideAll()
    {
        foreach (var manager in npc_manager_dic.Values)
            manager.ShowNpc(false);
    }

    /// <summary>Shows or hides the NPCs who remove the revival debuff. They are visible only while the player has the
    /// debuff.</summary>
    public static void SetRebirthNpc(bool on)
    {
        foreach (var manager in npc_manager_dic.Values.Where(m => m.GetNpcInfo()?.NPC_TYPE == "NPC_REBIRTH").ToArray())
        {
            if (on)
            {
                manager.ShowNpc(true);
                manager.SetQuestMark();
            }
            else
            {
                manager.Leave();
                TellDeployed();
            }
        }
    }

    /// <summary>Hides the NPCs who carry heroes to other fields while one of them carries the player's hero. Call this when a
    /// flight begins or ends.</summary>
    internal static void UpdateCarriers()
    {
        foreach (var manager in npc_manager_dic.Values)
            if (manager.GetNpcInfo()?.NPC_TYPE == "NPC_PEGASUS")
                manager.MakeNpcUnit(null, null);
        TellDeployed();
    }

    public static void RefreshGuildTree()
    {
        foreach (var manager in npc_manager_dic.Values)
            if (manager.GetNpcInfo()?.SKILL_CLASS == NPCManager.GuildTreeClass)
                manager.RefreshUnitPrefab();
    }
}
