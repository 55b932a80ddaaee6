using Larkfield;

namespace rk;

// The texts that describe a step on the quest screens and in the field's quest list.
public partial class Quest
{
    // The texts and the icon for one type of quest.
    sealed record Kind(string Name, string ShortName, string Sprite, string Prefix, string LongPrefix, string SlotTitle);

    const string HeroType = "2";

    static readonly Kind Unknown = new("", "", "", "", "", "{0}");

    static readonly Dictionary<string, Kind> Kinds = new()
    {
        ["1"] = new("메인퀘스트", "[메인]", "ui_lobby_icon_achievement_0", "[메인]", "[메인 퀘스트]", "[메인] {0}"),
        [HeroType] = new("영웅퀘스트", "[영웅]", "Icon_HeroQuest", "", "", "[영웅] {0}"),
        ["3"] = new("서브퀘스트", "[서브]", "Icon_SubQuest", "[서브]", "[서브 퀘스트]", "[서브] {0}"),
        ["4"] = new("지역퀘스트", "[지역]", "Icon_RepeatQuest", "[지역]", "[지역 퀘스트]", "[지역] {0}"),
        ["5"] = new("도전퀘스트", "[도전]", "Icon_StageQuest", "[모드]", "[모드 퀘스트]", "{0}"),
        ["6"] = new("분쟁퀘스트", "[일일]", "Icon_DailyQuest", "[분쟁]", "[분쟁 퀘스트]", "[분쟁] {0}"),
        ["7"] = new("던전퀘스트", "[던전]", "Icon_StageQuest", "[던전]", "[던전 퀘스트]", "[던전] {0}"),
        ["8"] = new("토벌대퀘스트", "[토벌대]", "Icon_StageQuest", "[토벌대]", "[토벌대 퀘스트]", "[토벌대] {0}"),
        ["9"] = new("랜덤퀘스트", "[랜덤]", "Icon_SubQuest", "[랜덤]", "[랜덤 퀘스트]", "[랜덤] {0}"),
    };

    Kind Type => Kinds.GetValueOrDefault(DP_TYPE ?? "", Unknown);
    Hero? QuestHero => MainDataProvider.getHeroProvider()?.getInfo(NPC_IDX);
    string HeroPrefix => QuestHero is { } hero ? $" [{hero.HERO_NAME_S}]" : "";

    public string DP_QUEST_TYPE => L.T(Type.Name)!;
    public string DP_QUEST_TYPE_NAME => L.T(Type.ShortName)!;
    public string SPRITE_QUEST_TYPE => Type.Sprite;
    public string DP_QUEST_TITLE => (DP_TYPE == HeroType ? HeroPrefix : L.T(Type.Prefix)) + QUEST_TITLE;
    public string DISPLAY_CONDITION_DP_QUEST_TITLE => (DP_TYPE == HeroType ? HeroPrefix : L.T(Type.LongPrefix)) + QUEST_TITLE;
    public string DP_QUEST_SLOT_TITLE => Texts.Fill(Type.SlotTitle, QUEST_TITLE);
    public string DP_QUEST_SLOT_TITLE_SIMPLE => QUEST_TITLE ?? "";
    public string BATTLE_QUEST_TITLE => (IS_QUEST_DONE ? "* " : "") + QUEST_TITLE;
    public string SPRITE_GRAY => "";

    /// <summary>What the player has to do next. If he has done the last step, only its reward is left.</summary>
    public string? DP_PURPOSE => QUEST_STATUS == "DONE" ? L.T("보상을 받습니다.") : PURPOSE;

    /// <summary>The story text in the quest's window: the ending if the quest is done, otherwise the introduction. Both if
    /// the player doesn't know yet what the quest was about.</summary>
    public string? DP_STORY => QUEST_STATUS is "DONE" or "REWARD_DONE" && COMPLETE_MESSAGE is { Length: > 0 } ending
        ? HasEndedUntold ? $"{DESCRIPTION}\n{ending}" : ending
        : DESCRIPTION;

    // An errand comes without a window, and its monsters count before the player has clicked on it.
    bool HasEndedUntold => QUEST_TYPE == "RANDOM" && !StoryTale.HasRead(this);

    public string QUEST_NPC_NAME => QUEST_TYPE is "SUB" or "REPEAT"
        && MainDataProvider.getNpcProvider()?.HasNpc(NPC_IDX) == true ? NPC?.NPC_NAME ?? "" : "";

    public string DP_STAGE_NAME
    {
        get
        {
            if (LOC_TARGET_IDX < 1)
                return "";
            var place = "";
            if (MainDataProvider.getStageProvider()?.getInfo(LOC_TARGET_IDX) is { } stage)
                place = MainDataProvider.getAreaProvider()?.getAreaByLocationIdx(stage.LOCATION_IDX) is { } area
                    ? $"{area.LOCATION_NAME} - {stage.STAGE_NAME}" : stage.STAGE_NAME ?? "";
            return QUEST_NPC_NAME is { Length: > 0 } npcName ? Texts.Fill("{0} ({1})", place, npcName) : place;
        }
    }

    public string DP_REQUIRE_LV => $"Lv. {REQUIRE_LV}";
    public string DP_MIN_LV => $"[Lv. {MIN_LV}]";
    public string RECOMMEND_LV_DP => Texts.Fill("권장 Lv. {0}", MIN_LV);

    /// <summary>How difficult the quest is for the main hero: "H" too hard, "M" suitable, "L" easy.</summary>
    public string DIFFICULTY
    {
        get
        {
            if (MainHero is { UNIT_SEQ: not 0 } hero)
                return hero.LEVEL < MIN_LV ? "H" : hero.LEVEL == MIN_LV ? "M" : "L";
            Log.Error("CRASHED : unit is null");
            return "L";
        }
    }

    public string DP_DIFFICULTY => L.T(DIFFICULTY switch { "H" => "어려움", "M" => "적정", _ => "쉬움" })!;
    public string DP_DIFFICULTY_AND_LV
        => L.T(DIFFICULTY switch { "H" => "(어려움)", "M" => "(적정)", _ => "(쉬움)" }) + $" 최소 Lv. {MIN_LV}";

    public string HERO_SPRITE => QuestHero?.HERO_IMG_SPRITE ?? "";
    public string HERO_NAME => QuestHero?.HERO_NAME_S ?? "";

    public string RECEIVE_TITLE => MainDataProvider.getUserResourceTypeProvider() is { } resources
        && resources.isUserResource(COST_TYPE)
        ? $"{Texts.Number(COST_VALUE)} {resources.getResourceTypeName(COST_TYPE)}" : $"{COST_VALUE}";

    public int QUEST_EXP => MainDataProvider.getRewardProvider()?.getRewardExp("QUEST", QUEST_IDX) ?? 0;
    public string EXP_RATIO => Texts.Fill("획득 가능한 경험치 : {0:#,0}", QUEST_EXP);
    public string QUEST_SEQ_STR => $"{QUEST_SEQ:0000000}";
    public string QUEST_IDX_STR => $"{QUEST_IDX:0000000}";

    // --- Rewards

    /// <summary>The rewards of this step, with their formulas evaluated. If the player also earns a title for his name,
    /// it comes first.</summary>
    public List<Reward> QUEST_CALC_REWARD_LIST
    {
        get
        {
            List<Reward> rewards = [];
            if (MainDataProvider.getTitleProvider()?.getRewardTitle(QUEST_IDX, QUEST_ORDER) is { } title)
                rewards.Add(new()
                {
                    REWARD_TYPE = "TITLE", REWARD_VALUE = 1, SYSTEM_TYPE = "QUEST", SUB_SYSTEM_TYPE = title.TITLE_NAME,
                    SYSTEM_KEY = QUEST_ORDER,
                });
            var provider = MainDataProvider.getRewardProvider();
            rewards.AddRange(provider?.getList("QUEST", $"{QUEST_IDX}", QUEST_ORDER) ?? []);
            return [.. rewards.Select(reward => provider?.GetReceivedReward(reward) ?? reward)];
        }
    }

    public List<Reward> CURRENT_QUEST_CALC_REWARD_LIST => QUEST_CALC_REWARD_LIST;

    /// <summary>The rewards of all steps, except items that are only used by the quest itself.</summary>
    public List<Reward> TOTAL_QUEST_CALC_REWARD_LIST
        => (MainDataProvider.getRewardProvider()?.getQuestRewardListByAllOrder(QUEST_IDX) ?? [])
            .FindAll(reward => reward.REWARD_TYPE != "ITEM"
                || MainDataProvider.getItemProvider()?.getInfo(reward.REWARD_VALUE) is { ITEM_IDX: not 0, INVEN_TYPE: not "QUEST" });
}
