using Larkfield;

namespace rk;

// The monsters and NPCs of a stage. Most of these lists query the database on each read, so read them once per redraw.
public partial class Stage
{
    static StageMonsterProvider? Spawns => MainDataProvider.getStageMonsterProvider();

    /// <summary>The monsters of the stage; null when it has none.</summary>
    public List<StageMonster>? MONSTER_LIST => Spawns?.getStageMonstersByStageIdx(STAGE_IDX);

    /// <summary>The monsters of this stage and of those that name it in BASE_STAGE_IDX. Each monster is listed once for
    /// each quest step in which it appears.</summary>
    public HashSet<StageMonster> MONSTER_LIST_NO_DUPLICATE
        => monster_list_no_duplicate ??= Spawns?.getStageMonsterNoDuplicateByStageIdx(STAGE_IDX, true) ?? [];

    public bool IS_NO_MONSTER_STAGE => MONSTER_LIST_NO_DUPLICATE.Count == 0;

    /// <summary>The monsters that the player can meet now, with field bosses first and then by level.</summary>
    public List<StageMonster> MONSTER_ORDER_LIST =>
    [
        .. (Spawns?.getStageMonsterNoDuplicateByStageIdx(STAGE_IDX, false) ?? []).Where(IsMetNow)
            .OrderBy(spawn => !spawn.IS_FIELD_BOSS).ThenBy(spawn => spawn.MONSTER!.LEVEL),
    ];

    bool IsMetNow(StageMonster spawn)
    {
        if (spawn.MONSTER is not { } monster)
        {
            Log.Error($"No Monster Info {spawn.MOB_IDX}");
            return false;
        }
        if (spawn.STAGE_IDX != STAGE_IDX || spawn.CAMP == -1)
            return false;
        if (spawn is { SPAWN_TYPE: "QUEST", QUEST_IDX: > 0 })
            return MainDataManager.getQuestDataManager()?.getUserQuestInfo(spawn.QUEST_IDX) is { QUEST_STATUS: "OPEN" } quest
                && quest.QUEST_ORDER == spawn.QUEST_ORDER;
        return STAGE_TYPE != "GUILD_RVR" || monster.MOB_TYPE != "BOSS";
    }

    public List<Npc> NPC_LIST => NPCFactory.getNowNPCList(this);
}
