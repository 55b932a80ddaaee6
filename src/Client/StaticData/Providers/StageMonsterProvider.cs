namespace Larkfield;

/// <summary>Provides the spawn points of monsters and their drops. Each row is one spawn in a stage.</summary>
public partial class StageMonsterProvider() : DataProviderDicIntPK<rk.StageMonster>("MOB_SEQ")
{
    // the MOB_SEQ values of the monster spawns in each stage
    readonly Dictionary<int, List<int>> stageMonsterListDic2 = [];
    // the MOB_SEQ values of the spawns that drop an item, by item and then by stage
    readonly Dictionary<int, OrderedDictionary<int, List<int>>> item_stage_monster_dic2 = [];

    public override string RESOURCE_NAME => "STAGE_MONSTER";

    static bool IsFoe(string? mob_type) => mob_type is not ("PLAYER" or "COLLECT" or "POLE" or "WALL");

    public override void ThreadInit()
    {
        var types = FastQueryOther<rk.Monster>("SELECT MOB_IDX, MOB_TYPE FROM MONSTER").IndexBy(row => row.MOB_IDX);
        var stages = FastQueryInts("SELECT STAGE_IDX FROM STAGE").ToHashSet();
        foreach (var spawn in FastQueryOther<rk.StageMonsterJoin>(
            "SELECT MOB_SEQ, STAGE_IDX, MOB_IDX, EXTRA_S FROM STAGE_MONSTER"))
        {
            if (!types.TryGetValue(spawn.MOB_IDX, out var monster) || !stages.Contains(spawn.STAGE_IDX))
                continue;
            if (IsFoe(monster.MOB_TYPE))
                VLUtil.AddDicList(stageMonsterListDic2, spawn.STAGE_IDX, spawn.MOB_SEQ);
            foreach (var item in spawn.DROP_ITEMS ?? [])
                AddDrop(item, spawn);
        }
    }

    void AddDrop(int item, rk.StageMonsterJoin spawn)
    {
        if (!item_stage_monster_dic2.TryGetValue(item, out var stages))
            item_stage_monster_dic2[item] = stages = [];
        if (!stages.TryGetValue(spawn.STAGE_IDX, out var spawns))
            stages[spawn.STAGE_IDX] = spawns = [];
        spawns.Add(spawn.MOB_SEQ);
    }

    public static bool IsNullOrEmpty(rk.StageMonster? row) => row is null or { MOB_IDX: 0 };

    /// <summary>Returns a spawn of the monster, if possible one in the current stage.</summary>
    public rk.StageMonster? getMobByMobIdx(int mob_idx) => mob_idx == 0 ? null
        : GetOneRow("MOB_IDX = ? ORDER BY STAGE_IDX != ?, MOB_SEQ", mob_idx, KBattleScript.CurrentStageIdx);
    public rk.StageMonster? getFieldBossInfo(int stage_idx, int mob_idx)
        => GetOneRow("STAGE_IDX = ? AND MOB_IDX = ?", stage_idx, mob_idx);

    /// <summary>Returns a spawn of an ordinary monster in the current field that isn't much stronger than the hero. If none
    /// lives there, returns one of the game's first monster.</summary>
    public rk.StageMonster? GetAnyMonster()
    {
        const int FirstMonster = 2001, MostAbove = 5;
        var field = MainDataManager.areaNpcMgr?.CURRENT_STAGE is { IS_MMO_ONLY: true } stage ? stage.STAGE_IDX : 0;
        var highest = (MainDataManager.unitMgr?.MAIN_UNIT?.LEVEL ?? 0) + MostAbove;
        return getStageMonsterNoDuplicateByStageIdx(field, withBase: false)
            .FirstOrDefault(row => row is { QUEST_IDX: 0, MONSTER: { IS_BOSS: false, IS_NAMED: false } mob }
                && mob.LEVEL <= highest)
            ?? getMobByMobIdx(FirstMonster);
    }

    /// <summary>Returns the spawns of a stage, or null if it has none.</summary>
    public List<rk.StageMonster>? getStageMonstersByStageIdx(int stage_idx)
    {
        if (SpawnsIn(stage_idx) is not { } spawns)
            return null;
        var query = $"SELECT * FROM STAGE_MONSTER WHERE MOB_SEQ IN ({spawns})";
        Log.Info(query);
        var rows = Query(query);
        Log.Info($"{rows.Count}");
        return rows;
    }

    /// <summary>Returns the BASE_MOB_IDX of each monster in a stage, without duplicates. Null if the stage has no
    /// monsters.</summary>
    public List<int>? getBaseMobIdxesByStageIdx(int stage_idx) => SpawnsIn(stage_idx) is { } spawns
        ? [.. FastQueryInts(
            $"SELECT b.BASE_MOB_IDX FROM STAGE_MONSTER a JOIN MONSTER b ON a.MOB_IDX = b.MOB_IDX WHERE a.MOB_SEQ IN ({spawns}) GROUP BY b.BASE_MOB_IDX")]
        : null;

    string? SpawnsIn(int stage_idx)
        => stageMonsterListDic2.TryGetValue(stage_idx, out var spawns) ? string.Join(",", spawns) : null;

    /// <summary>Returns the monsters that appear in a stage, each only once per quest step. With `withBase`, also
    /// returns those in the variants of the stage.</summary>
    public HashSet<rk.StageMonster> getStageMonsterNoDuplicateByStageIdx(int stage_idx, bool withBase)
    {
        var stages = withBase
            ? MainDataProvider.getStageProvider()!.getStageListByBase(stage_idx).Select(stage => stage.STAGE_IDX)
            : [stage_idx];
        var rows = Query($"""
            SELECT a.* FROM STAGE_MONSTER a JOIN MONSTER b ON a.MOB_IDX = b.MOB_IDX
            WHERE STAGE_IDX IN ({string.Join(",", stages)}) AND b.MOB_TYPE NOT IN ('PLAYER', 'COLLECT', 'POLE', 'WALL', 'EXCEPTION')
            GROUP BY a.MOB_IDX, QUEST_IDX, QUEST_ORDER
            """);
        var monsters = MainDataProvider.getMonsterProvider()!
            .getMonsterListByMobIdx(rows.Select(row => row.MOB_IDX).Distinct()).ToLookup(monster => monster.MOB_IDX);
        foreach (var row in rows)
            row.MONSTER = monsters[row.MOB_IDX].FirstOrDefault();
        return [.. rows];
    }

    /// <summary>Returns the stages where an item drops, with the monsters that drop it. Lists only one of several
    /// monsters with the same name.</summary>
    public List<rk.DropRoute> getDropRouteListByItem(int item_idx)
        => [.. from stage in item_stage_monster_dic2.GetValueOrDefault(item_idx) ?? []
               select new rk.DropRoute
               {
                   DROP_ROUTE = rk.DropRoute.RouteType.STAGE, ROUTE_KEY = stage.Key, MONSTER_LIST = ByName(stage.Value)
               }];

    List<rk.StageMonster> ByName(List<int> spawns)
    {
        var monsters = new OrderedDictionary<string, rk.StageMonster>();
        foreach (var spawn in spawns)
            if (getInfo(spawn) is { MONSTER.MOB_NAME: { } name } row)
                monsters[name] = row;
        return [.. monsters.Values];
    }

    /// <summary>Returns the total experience of all monsters that spawn in a stage.</summary>
    public int getStageMonsterExp(int stage_idx)
    {
        var spawns = getStageMonstersByStageIdx(stage_idx) ?? [];
        if (spawns.TrueForAll(spawn => spawn.MONSTER != null))
            return spawns.Sum(spawn => spawn.MONSTER!.MOB_EXP);
        Log.Error("No Monster Error");
        return 0;
    }
}
