using System.Globalization;

namespace Larkfield;

// Quest rows of the data tables, filtered by the player's progress.
public partial class QuestDataManager
{
    public List<rk.Quest> getQuestListByType(string type)
    {
        type = type.ToUpperInvariant();
        return type == "MAIN" ? Rows?.getList(type) ?? []
            : [.. (userQuestList ?? []).Select(held => held.QUEST).OfType<rk.Quest>()
                .Where(step => step.QUEST_TYPE?.ToUpperInvariant() == type)];
    }

    public List<rk.Quest> getQuestChapterList(string type)
    {
        type = type.ToUpperInvariant();
        return Rows?.getChapterList(type == "HERO" ? $"HERO_{MainHero?.HERO_IDX}" : type) ?? [];
    }

    public List<rk.Quest> getHeroQuestChapterList(string hero_idx) => Rows?.getChapterList("HERO_" + hero_idx) ?? [];
    public List<rk.Quest> getQuestChapterListByDpType(string dp_type)
        => [.. Rows?.getQuestListByChapterDpTypeOrdered(dp_type) ?? []];

    public List<rk.Quest> getQuestListByChapter(string type, int chapIdx) => string.IsNullOrEmpty(type) || chapIdx == 0 ? []
        : [.. (Rows?.getList(type) ?? [])
            .Where(quest => quest.CHAPTER_IDX == chapIdx && (type != "HERO" || quest.NPC_IDX == MainHero?.HERO_IDX))
            .OrderBy(quest => quest.QUEST_SEQ)];

    public List<rk.Quest> getQuestListBySelectChapter(string quest_type) => SELECTED_CHAPTER == 0 ? [] : quest_type switch
    {
        "MAIN" => Rows?.getMainQuestlistByChapter(SELECTED_CHAPTER) ?? [],
        "SUB" or "REPEAT" => Rows?.getSubQuestlistByChapter(SELECTED_CHAPTER) ?? [],
        "HERO" => getHeroQuestByCurrentHero(),
        _ => [],
    };

    public List<rk.Quest> getHeroQuestByCurrentHero() => getHeroQuestListByHero(MainHero?.HERO_IDX ?? 0);
    public List<rk.Quest> getHeroQuestListByHero(int hero_idx) => Rows?.getHeroQuestlist(hero_idx) ?? [];
    public List<rk.Quest> getDoneHeroQuestList(int hero_idx)
        => getHeroQuestListByHero(hero_idx).FindAll(quest => getUserQuestInfo(quest.QUEST_IDX)?.IS_DONE == true);

    public List<rk.Quest>? getDailyQuestListByNpc(string npc_idx)
        => int.TryParse(npc_idx, out var idx) ? Rows?.GetDailyQuestListByNpc(idx) : null;

    /// <summary>Returns the quests that the player can do in a stage now, main quests last.</summary>
    public List<rk.Quest> getStageUserQuestList(int s_idx)
    {
        var steps = (Rows?.getStageQuestList(s_idx) ?? []).FindAll(step
            => getUserQuestInfo(step.QUEST_IDX) is { IS_LIST_SHOWABLE: true } held && held.QUEST_ORDER == step.QUEST_ORDER);
        foreach (var npc in MainDataProvider.getNpcProvider()?.getListByStage(s_idx) ?? [])
            if (getNpcDialogQuest(npc)?.QUEST is { } talk)
                steps.Add(talk);
        return [.. steps.OrderBy(step => step.QUEST_TYPE == "MAIN")];
    }

    public List<rk.Quest> getStageUserQuestList(string s_idx)
        => getStageUserQuestList(int.Parse(s_idx, CultureInfo.InvariantCulture));

    /// <summary>Returns the quests that an NPC currently offers.</summary>
    public List<rk.Quest> getQuestListByNpc(string npc_idx)
    {
        var steps = new Dictionary<int, int>();
        foreach (var quest in Rows?.getNpcQuestList(int.Parse(npc_idx, CultureInfo.InvariantCulture)) ?? [])
            if (getUserQuestInfo(quest.QUEST_IDX) is { } held && OfferedStep(held) is { } order)
                steps[quest.QUEST_IDX] = order;
        return steps.Count == 0 ? []
            : [.. (Rows?.getAvailQuestList(steps) ?? []).Where(step => step.IsAfterItsPreQuests).OrderBy(step => step.QUEST_SEQ)];
    }

    static int? OfferedStep(rk.UserQuest held) => (held.QUEST_TYPE, held.QUEST_STATUS) switch
    {
        ("SUB" or "REPEAT", not "REWARD_DONE") => held.QUEST_ORDER,
        ("DAILY", "REWARD_DONE") => IsNewDay(held) ? 1 : null,
        ("DAILY", "GIVEUP" or "CLOSED") => 1,
        ("DAILY", "DONE" or "OPEN") => held.QUEST_ORDER,
        _ => null,
    };

    static bool IsNewDay(rk.UserQuest held)
        => held.BEF_RS_AT < VLUtil.ToUnixTime(TimerUtil.getServerDateTime().AddDays(-1).ToUniversalTime())
            || held.S_AT < held.BEF_RS_AT;

    public int GetAvailSubQuestCount(int chapter_idx) => dicAvailSubQuestCount.TryGetValue(chapter_idx, out var known) ? known
        : dicAvailSubQuestCount[chapter_idx]
            = Rows?.getNpcSubQuestList(chapter_idx).Count(quest => quest.IS_ACCPTABLE == "Y") ?? 0;

    public bool isAvailNpc(int npc_idx, int req_lv)
        => Rows?.getNpcRepeatQuestList(npc_idx, req_lv).Exists(quest => quest.IsAfterItsPreQuests) == true;

    // --- Suggestions for the level-up guide

    public List<rk.StageMonster> getLevelupGuideMobList()
    {
        const int Next = 2, Before = 3;
        var level = MainDataManager.getUnitDataManager()?.MAIN_UNIT?.LEVEL ?? 0;
        // Even the weakest monsters are above a new hero's level. A hero who has just outgrown the fields still learns most
        // from their strongest, until the challenges open.
        return ((int[])[level, level + Next, level - Before]).Select(GetPreyNear).FirstOrDefault(prey => prey.Count > 0) ?? [];
    }

    // Leaves out bosses and the monsters that only a quest brings: the hero wouldn't find them, or couldn't beat them.
    static List<rk.StageMonster> GetPreyNear(int level)
    {
        const int Longest = 10;
        return [.. (MainDataProvider.getMonsterProvider()?.getMonsterListByNearLevel(level) ?? [])
            .Where(monster => monster is { MOB_EXP: > 0, MOB_TYPE: not "COLLECT", IS_BOSS: false })
            .OrderByDescending(monster => monster.MOB_EXP)
            .Select(monster => MainDataProvider.getStageMonsterProvider()?.getMobByMobIdx(monster.MOB_IDX))
            .OfType<rk.StageMonster>()
            .Where(place => place is { QUEST_IDX: 0, SPAWN_STAGE: { IS_MMO_ONLY: true } stage } && IsMapOpen(stage.STAGE_IDX)
                && (stage.STAGE_TYPE == "NORMAL" || TraceUtil.IsTracable(stage.STAGE_IDX, no_toast: true))).Take(Longest)];
    }

    /// <summary>Returns the repeatable quests with the most experience, at most one for each stage.</summary>
    public List<rk.Quest> getLevelupGuideRepeatQuestList()
        => [.. (Rows?.getRepeatQuestList(MainDataManager.getUnitDataManager()?.MAIN_UNIT?.LEVEL ?? 0) ?? [])
            .Where(quest => quest.QUEST_EXP > 0 && quest.PRE_QUEST1_IDX >= 1
                && getUserQuestInfo(quest.PRE_QUEST1_IDX)?.IS_DONE != false && IsMapOpen(quest.LOC_TARGET_IDX))
            .DistinctBy(quest => quest.LOC_TARGET_IDX).OrderByDescending(quest => quest.QUEST_EXP)];

    static bool IsMapOpen(int stage_idx)
        => MainDataProvider.getDisplayConditionProvider()?.getInfo("MAP", stage_idx)?.IS_OPEN != false;
}
