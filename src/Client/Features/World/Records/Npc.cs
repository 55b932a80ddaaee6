using Larkfield;

namespace rk;

public partial class Npc
{
    UserNpc? Affinity => MainDataManager.getUserInfoDataManager()?.getUserNPC(NPC_IDX);
    string? CommunityKey => MainDataProvider.getCommunityProvider()?.getInfo(NPC_IDX)?.COMMUNITY_KEY;

    /// <summary>The main hero's affinity with the NPC. A new empty record if they haven't met.</summary>
    public UserNpc USER_NPC => Affinity ?? new() { NPC_IDX = NPC_IDX };

    /// <summary>The affinity as text; null if the main hero hasn't met the NPC.</summary>
    public string? AFFINITY_DP => Affinity?.COMMUNITY_EXP_DP;

    public string? NPC_TITLE => string.IsNullOrEmpty(JOB_NAME) ? NPC_NAME : $"[F3CF81FF][{JOB_NAME}][-] {NPC_NAME}";
    public string RECIPE_SLOT_TITLE => Texts.Fill("[00C8FFFF][{0}][-] 제작 아이템 받기", NPC_NAME);

    public string QUEST_MARK => NPCFactory.getNpcStatus(NPC_IDX) switch
    {
        "main_star" or "star" => QuestDataManager.SPRITE_QUEST_DONE,
        "open" when NPC_TYPE != "QUEST_BOARD" => QuestDataManager.SPRITE_QUEST_OPEN,
        "open" when MainDataProvider.getTryCountProvider()?.HasCntByKey("REPEAT_QUEST") == true
            => QuestDataManager.SPRITE_QUEST_OPEN_BOARD,
        // `getNpcStatus` returns "" for an NPC in another stage. He is still marked if a quest leads to him.
        "" when MainDataManager.getQuestDataManager()?.getNpcDialogQuest(this) != null => QuestDataManager.SPRITE_QUEST_DONE,
        _ => QuestDataManager.SPRITE_NO_QUEST,
    };

    public string? MARKER => QUEST_MARK is { Length: > 0 } mark ? mark : MARKER_NAME;

    /// <summary>Whether the hero can walk to the NPC in the stage that the map shows.</summary>
    public bool IS_WORLDMAP_ABLE_CHASE
    {
        get
        {
            if (WorldmapStageController.GetStage() is not { } shown)
                return true;
            if (MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE is not { FIELD_TYPE: "ID" } here)
                return TraceUtil.IsWalkable(shown.STAGE_IDX);
            return shown.STAGE_IDX == here.STAGE_IDX || MainDataProvider.getStageProvider()?.IsTraceableStage(here.STAGE_TYPE) == true;
        }
    }

    // --- Dialogue lines

    public string COMMUNITY_LV_UP_COMMENT => FillIn(RankLine?.NAME);
    public string COMMUNITY_LV_UP_SPRITE => RankLine?.SPRITE_NAME ?? "";

    /// <summary>What the NPC says after receiving a gift. `SetComment` chooses it.</summary>
    public string COMMUNITY_RANDON_EXP_UP_COMMENT => comment;

    TypeInfo? RankLine => CommunityKey is { } key && Affinity is { } affinity
        ? MainDataProvider.getTypeInfoProvider()?.getInfo($"{key}_{affinity.RANK}") : null;

    /// <summary>Chooses what the NPC says: one of two everyday lines at random, or the line for receiving a
    /// gift.</summary>
    public void SetComment(bool isRewardComment)
    {
        if (CommunityKey is not { } key || Affinity == null)
            return;
        var n = isRewardComment ? 1 : Random.Shared.Next(1, 3);
        var line = MainDataProvider.getTypeInfoProvider()?.getInfo(isRewardComment ? $"{key}_PRESENT" : $"{key}_NORMAL_{n}");
        if (line == null)
            Log.Error($"{key}_NORMAL_{n}");
        comment = line != null ? FillIn(line.NAME) : $"NO COMMENT {n}";
    }

    static string FillIn(string? line) => (line ?? "")
        .Replace("<CID>", MainDataManager.getUnitDataManager()?.getMainUnit().HERO?.HERO_NAME_S)
        .Replace("<PID>", MainDataManager.getUserInfoDataManager()?.getUserInfo()?.USER_NAME);
}
