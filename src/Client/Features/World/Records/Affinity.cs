using Larkfield;

namespace rk;

public partial class UserNpc
{
    /// <summary>The LVEXP_KEY of the affinity ranks in the table LEVEL_EXP.</summary>
    internal const string Track = "NPC";

    static LevelExp? RowOf(int rank) => MainDataProvider.getLevelExpProvider()?.getInfoByKeyLv(Track, rank);

    public Npc? NPC => MainDataProvider.getNpcProvider()?.getInfo(NPC_IDX);
    public Community? COMMUNITY => MainDataProvider.getCommunityProvider()?.getInfo(NPC_IDX);
    public string HAS_COMMUNITY => COMMUNITY != null ? "Y" : "N";
    public bool PORTRAIT_EXIST => NPC?.PORTRAIT_NAME?.Length > 1;
    public List<Quest> NPC_QUEST_LIST => MainDataManager.getQuestDataManager()?.getQuestListByNpc($"{NPC_IDX}") ?? [];

    /// <summary>Whether the NPC offers a quest that the player can accept now: "Y" or "N".</summary>
    public string HAS_NEW_QUEST
        => NPC_QUEST_LIST.Exists(quest => quest is { IS_POSSIBLE: true, QUEST_STATUS2: "CLOSED" or "GIVEUP" }) ? "Y" : "N";

    public int MAX_NPC_RANK => MainDataProvider.getLevelExpProvider()?.getMaxLevel(Track) ?? 0;
    public bool IS_MAX_NPC => RANK == MAX_NPC_RANK;

    /// <summary>The value of the bar for the NPC's affinity: the progress within the current rank from 0 to 1, plus 1
    /// for each gained rank that the bar has yet to animate.</summary>
    public float SLIDER_EXP
        => COMMUNITY == null ? 0 : SLIDER_LEVEL + (RowOf(RANK) is { EXP: > 0 } row ? (float)EXP / row.EXP : 0);

    public string EXP_DISPLAY
        => COMMUNITY == null ? "" : RowOf(RANK) is { } row ? Texts.Fill("{0:#,0}/{1:#,0}", EXP, row.EXP) : "MAX";
    public string RANK_DP => L.T("_RANK_단계")!.Replace("_RANK_", $"{RANK}");
    public string COMMUNITY_EXP_DP => COMMUNITY == null ? "" : Texts.Fill("친밀도 [{0}] ({1})", RANK_DP, EXP_DISPLAY);

    /// <summary>Returns a copy for previews, so that they don't change the stored record.</summary>
    public UserNpc copyUserNpc() => new() { USER_SEQ = USER_SEQ, NPC_IDX = NPC_IDX, HERO_IDX = HERO_IDX, RANK = RANK, EXP = EXP };

    /// <summary>Adds experience to this record, which must be a copy for previews. `SliderLevel` receives how many
    /// ranks the player would gain.</summary>
    public void AddExp(int exp, out int SliderLevel)
    {
        SliderLevel = 0;
        if (RowOf(RANK) is not { } row)
            return;
        for (EXP += exp; row != null && EXP >= row.EXP; row = RowOf(RANK))
        {
            RANK++;
            EXP -= row.EXP;
            if (MainDataManager.getUserInfoDataManager()?.GetSelectedUserNpc() is { } stored)
                SliderLevel = RANK - stored.RANK;
        }
        if (row == null)
            EXP = 0;
    }

    /// <summary>Returns the experience still needed for the highest rank.</summary>
    public int LeftExp()
    {
        var needed = 0;
        for (var rank = RANK; RowOf(rank) is { EXP: >= 1 } row; rank++)
            needed += row.EXP;
        return needed - EXP;
    }
}

public partial class FAVOR_INFO
{
    /// <summary>The NPC who likes this.</summary>
    internal int NpcIdx { get; set; }

    /// <summary>The item that the NPC likes. If the NPC likes a whole item type, an empty item of that type.</summary>
    public Item? ITEM => TYPE switch
    {
        "ITEM" => MainDataProvider.getItemProvider()?.getInfo(IDX),
        "ITEM_TYPE" => new() { ITEM_TYPE_IDX = IDX },
        _ => null,
    };

    /// <summary>The affinity points that the NPC gives for one such item in all. `POINT` is only the part for liking
    /// it.</summary>
    public int GIFT_POINT => ITEM is { } item ? MainDataProvider.getCommunityProvider()?.GetGiftPoints(NpcIdx, item) ?? 0 : 0;

    /// <summary>The item that is shown as the NPC's taste: the item that the NPC likes, or the first one of the liked
    /// type.</summary>
    public Item? SAMPLE_ITEM => TYPE == "ITEM" ? ITEM : MainDataProvider.getItemProvider()?.GetOneRow("ITEM_TYPE_IDX = ?", IDX);
}

public partial class Community
{
    /// <summary>The stat bonuses for each affinity rank with this NPC. `SELECTED` marks the player's current
    /// rank.</summary>
    public List<LevelStatGroup> STAT_GROUP_LIST
    {
        get
        {
            var groups = MainDataProvider.getLevelStatProvider()?.getLevelStatGroupList(UserNpc.Track, COMMUNITY_KEY) ?? [];
            var rank = MainDataManager.getUserInfoDataManager()?.getUserNPC(NPC_IDX)?.RANK;
            foreach (var group in groups)
                group.SELECTED = group.LEVEL == rank;
            return groups;
        }
    }
}
