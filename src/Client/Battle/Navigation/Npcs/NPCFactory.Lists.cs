namespace Larkfield;

// Lists the NPCs for maps and menus, sorted by their importance to the player.
public static partial class NPCFactory
{
    /// <summary>An NPC that is the target of an open quest. Sorted by `DP_TYPE`, lowest first.</summary>
    public sealed record NpcQuest(int NPC_IDX, int DP_TYPE) : IComparable
    {
        public int CompareTo(object? other) => other is NpcQuest quest ? DP_TYPE.CompareTo(quest.DP_TYPE) : 0;
    }

    // NPC types that are hidden on maps and in lists.
    static readonly string[] hideOnMiniMap = ["TEMP", "WALL"];

    /// <summary>Whether the NPC belongs to the player's camp or to none.</summary>
    internal static bool ServesPlayer(rk.Npc npc)
        => npc.CAMP_ID < 1 || npc.CAMP_ID == (KBattleScript.getSelectedUnitObject()?.x.CampIndex ?? 0);

    static bool IsListed(rk.Npc npc)
        => !hideOnMiniMap.Contains(npc.NPC_TYPE) && !string.IsNullOrEmpty(npc.NPC_NAME) && ServesPlayer(npc);

    /// <summary>Returns the NPCs that are visible in the current stage now, except those without a name and those of
    /// other camps.</summary>
    public static List<rk.Npc> getNowNPCList()
        => getNowNPCListSort(NpcsOf(Area?.CURRENT_STAGE).FindAll(npc => Shown(npc.NPC_IDX) != null && IsListed(npc)));

    /// <summary>Returns the NPCs that the player's list of NPCs shows for this stage. The hero needn't be
    /// there.</summary>
    public static List<rk.Npc> getNowNPCList(rk.Stage stage)
    {
        var conditions = MainDataProvider.getNpcConditionProvider()?.getNowNpcConditionDic(stage.STAGE_IDX, true) ?? [];
        return getNowNPCListSort(NpcsOf(stage).FindAll(npc
            => conditions.GetValueOrDefault(npc.NPC_IDX) is { DP_YN: "Y" } && IsListed(npc)
                && !NPCManager.IsUnneededHealer(npc)));
    }

    /// <summary>Returns the units of all visible NPCs in the current stage, unsorted and regardless of camp.</summary>
    public static List<NPCUnitObject> getNpcUnitObjectList()
        => [.. NpcsOf(Area?.CURRENT_STAGE).Where(npc => !hideOnMiniMap.Contains(npc.NPC_TYPE))
            .Select(npc => Shown(npc.NPC_IDX)?.unitObject).OfType<NPCUnitObject>()];

    /// <summary>Sorts the list in place: NPCs that open a screen, such as shops, then quest targets, NPCs that accept
    /// gifts, flight masters, portals, and the rest.</summary>
    public static List<rk.Npc> getNowNPCListSort(List<rk.Npc> list)
    {
        const long Last = long.MaxValue;
        var targets = QuestTargets();
        var (community, conditions) = (MainDataProvider.getCommunityProvider(), MainDataProvider.getNpcConditionProvider());
        rk.Npc[] sorted =
        [
            .. list.OrderBy(npc => (
                npc.SKILL_CLASS != "PREFAB",
                targets.GetValueOrDefault(npc.NPC_IDX)?.DP_TYPE ?? Last,
                community?.getInfo(npc.NPC_IDX)?.COMMUNITY_SEQ ?? Last,
                npc.NPC_TYPE switch { "NPC_PEGASUS" => 0, "PORTAL" => 1, _ => 9 },
                conditions?.getNowNpcCondition(npc.STAGE_IDX, npc.NPC_IDX, true)?.SEQ ?? Last,
                npc.NPC_IDX)),
        ];
        list.Clear();
        list.AddRange(sorted);
        return list;
    }

    static Dictionary<int, NpcQuest> QuestTargets()
    {
        var targets = new Dictionary<int, NpcQuest>();
        foreach (var open in MainDataManager.getQuestDataManager()?.getAllOpenQuestList() ?? [])
            if (open.QUEST is { PROCESS_TYPE: "NPC" } step)
                targets[step.PROCESS_TARGET_IDX] = new(step.PROCESS_TARGET_IDX,
                    int.TryParse(step.DP_TYPE, out var rank) ? rank : 0);
        return targets;
    }
}
