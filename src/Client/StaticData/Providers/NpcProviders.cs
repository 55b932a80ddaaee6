namespace Larkfield;

/// <summary>The game's NPCs, from the table NPC.</summary>
public class NpcProvider() : DataProviderLastRow<rk.Npc>("NPC_IDX", row => row.NPC_IDX)
{
    const string OfStage = "NPC_IDX IN (SELECT NPC_IDX FROM NPC_CONDITION WHERE STAGE_IDX = ?)";

    HashSet<int> npcIdxes = [];

    public override string RESOURCE_NAME => "NPC";

    /// <summary>The NPC that the player last talked to.</summary>
    public rk.Npc? SELECTED_NPC { get; set; }

    public override void ThreadInit() => npcIdxes = [.. FastQueryInts("SELECT NPC_IDX FROM NPC")];

    public bool HasNpc(int npc_idx) => npcIdxes.Contains(npc_idx);

    public List<rk.Npc> getListByStage(int stage_idx) => GetRows(OfStage, stage_idx);
    public List<rk.Npc> getRepeatNPCListByStage(int stage_idx)
        => GetRows(OfStage + " AND NPC_IDX IN (SELECT NPC_IDX FROM QUEST WHERE NPC_IDX > 0 AND QUEST_TYPE = 'REPEAT')",
            stage_idx);
    public List<rk.Npc> getNpcListByIdx(IEnumerable<int> npc_idx_list) => this.GetRowsIn("NPC_IDX", npc_idx_list);
}

/// <summary>Provides the lines of dialogues.</summary>
public class DialogueProvider : DataProviderBase<rk.Dialogue>
{
    public override string RESOURCE_NAME => "DIALOGUE";

    public List<rk.Dialogue> getList(int dialogue_idx) => Query("SELECT * FROM DIALOGUE WHERE DIALOGUE_IDX = ?", dialogue_idx);

    /// <summary>Returns the lines of a dialogue. Here, `dialogue_idx` is the dialogue's name, not its number.</summary>
    public List<rk.Dialogue> getList(string dialogue_idx)
    {
        var number = MainDataProvider.getGuidProvider()?.getInfoByKey2(dialogue_idx) ?? 0;
        if (number != 0)
            return getList(number);
        Log.Error($"NO DIALOGUE KEY [{dialogue_idx}]");
        return [];
    }
}

/// <summary>Provides the favourite items of NPCs and what they say.</summary>
public class CommunityProvider() : DataProviderDicInt<rk.Community>(row => row.NPC_IDX)
{
    readonly Dictionary<int, Dictionary<int, rk.FAVOR_INFO>> item_favor_dic = [], item_type_favor_dic = [];
    Dictionary<string, rk.Community> community_key_dic = [];

    public override string RESOURCE_NAME => "COMMUNITY";

    public override void InitSerial()
    {
        community_key_dic = list.IndexBy(row => row.COMMUNITY_KEY);
        foreach (var row in list)
        {
            row.FAVOR_ITEM_LIST = Index(item_favor_dic, row.NPC_IDX, row.FAVOR_ITEM_LIST);
            row.FAVOR_ITEM_TYPE_LIST = Index(item_type_favor_dic, row.NPC_IDX, row.FAVOR_ITEM_TYPE_LIST);
        }
    }

    // Stores in `dic` which items or item types an NPC likes. Returns `favors` without its empty entries.
    static rk.FAVOR_INFO[] Index(Dictionary<int, Dictionary<int, rk.FAVOR_INFO>> dic, int npc_idx, rk.FAVOR_INFO[]? favors)
    {
        favors = [.. (favors ?? []).Where(favor => favor.IDX > 0)];
        var points = dic[npc_idx] = [];
        foreach (var favor in favors)
        {
            favor.NpcIdx = npc_idx;
            points[favor.IDX] = favor;
        }
        return favors;
    }

    public rk.Community? getInfoByKey(string community_key) => community_key_dic.GetValueOrDefault(community_key);
    public int getFavorItemPt(int npc_idx, int item_idx) => Points(item_favor_dic, npc_idx, item_idx);
    public int getFavorItemTypePt(int npc_idx, int item_type_idx) => Points(item_type_favor_dic, npc_idx, item_type_idx);

    /// <summary>Returns the affinity points for giving one of the item to the NPC: those of the item, and more if the
    /// NPC likes it or its type.</summary>
    internal int GetGiftPoints(int npc_idx, rk.Item item)
        => item.NPC_PT + getFavorItemPt(npc_idx, item.ITEM_IDX) + getFavorItemTypePt(npc_idx, item.ITEM_TYPE_IDX);

    static int Points(Dictionary<int, Dictionary<int, rk.FAVOR_INFO>> dic, int npc_idx, int idx)
        => VLUtil.TryGetValueDicDic(dic, npc_idx, idx, out var favor) ? favor.POINT : 0;
}

/// <summary>Provides the scenes of quests.</summary>
public class SceneProvider() : DataProviderLastRow<rk.Scene>("SCENE_IDX", row => row.SCENE_IDX)
{
    public override string RESOURCE_NAME => "SCENE";
}
