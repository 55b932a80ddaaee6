namespace Larkfield;

// The guide slots, which suggest activities besides quests. Each slot decides whether it is visible.
public partial class NewQuestManager
{
    public string lvUpGuideSlotName = "LevelUpGuideQuestSlot", rebirthGuideSlotName = "RebirthDebuffQuestSlot",
        fieldBossSlotName = "FieldBossQuestSlot", vipGuideSlotName = "VipGuideQuestSlot", talentSlotName = "TalentQuestSlot",
        skillLvSlotName = "SkillLvQuestSlot", bestEquipSlotName = "BestEquipQuestSlot", modeQuitSlotName = "QuitQuestSlot",
        modeResultSlotName = "ModeResultQuestSlot", repeatSlotName = "RepeatGuideSlot", achieveDoneSlotName = "AchieveDoneSlot",
        collectionDoneSlotName = "CollectionDoneSlot", awStoneSlotName = "AwStoneQuestSlot",
        collectItemDoneSlotName = "CollectItemDoneSlot", guildTreeMgrName = "GuildTreeSlot",
        guildRvrEnterName = "GuildRvrQuickEnterSlot";

    // The slots in the quest list that aren't quests, such as the level-up guide, by object name. The list sorts its
    // slots by these names.
    readonly Dictionary<string, SceneObject> guides = [];

    const string Rebirth = "05_01_REBIRTH_DEBUFF_GUIDE", FieldBoss = "05_02_FIELD_BOSS", Quit = "05_10_QUIT_GUIDE",
        Repeat = "05_15_REPEAT_GUIDE";

    (string Template, string Name)[] GuideSlots =>
    [
        (lvUpGuideSlotName, "05_00_LEVEL_UP_GUIDE"), (rebirthGuideSlotName, Rebirth), (fieldBossSlotName, FieldBoss),
        (vipGuideSlotName, "05_03_VIP_GUIDE"), (talentSlotName, "05_04_TALENT_UP_GUIDE"),
        (skillLvSlotName, "05_05_SKILL_LV_GUIDE"), (bestEquipSlotName, "05_06_BEST_EQUIP_GUIDE"),
        (modeQuitSlotName, Quit), (modeResultSlotName, "05_11_QUIT_GUIDE_01"), (repeatSlotName, Repeat),
        (achieveDoneSlotName, "05_20_ACHIEVE_GUIDE"), (collectionDoneSlotName, "05_21_COLLECT_GUIDE"),
        (awStoneSlotName, "05_30_AWSTONE_GUIDE"), (collectItemDoneSlotName, "05_22_COLLECT_C_GUIDE"),
        (guildTreeMgrName, "00_01_GUILD_TREE"), (guildRvrEnterName, "00_00_GUILD_RVR_ENTER"),
    ];

    public void DrawEtcSlots()
    {
        foreach (var (template, name) in GuideSlots)
            if (!guides.GetValueOrDefault(name).Alive() && MakeEtcSlot(template, name) is { } made)
                guides[name] = made;
    }

    public SceneObject? MakeEtcSlot(string slot_name, string obj_name)
    {
        if (!VLAssetManager.HasSlot(slot_name))
        {
            Log.Info($"No guide slot {slot_name}");
            return null;
        }
        var made = PrefabMananger.SlotInstantiateToParentLocalZero(slot_name, Transform);
        if (made.Alive())
            made.Name = obj_name;
        return made.OrNull();
    }

    /// <summary>Takes the hero out of a game mode whose fight is over. Returns false if the fight is still going
    /// on.</summary>
    internal bool LeaveMode()
    {
        if (!IsModeOver)
            return false;
        Guide<ModeQuitController>(Quit)!.doQuest();
        return true;
    }

    /// <summary>Whether the dungeon or match is over, so that the list shows the way out.</summary>
    internal bool IsModeOver => Guide<ModeQuitController>(Quit) is { IsShown: true };

    T? Guide<T>(string name) where T : Component => guides.GetValueOrDefault(name).OrNull()?.GetComponent<T>();
}
