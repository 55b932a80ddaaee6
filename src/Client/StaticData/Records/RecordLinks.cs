using Larkfield;

namespace rk;

// Rows of other tables that records lead to, and what follows from them.

public partial class ItemType
{
    public TypeInfo? TYPE_INFO => MainDataProvider.getTypeInfoProvider()?.getTypeInfo(ITEM_TYPE);
}

public partial class Item
{
    /// The tab of the bag that shows the item.
    public string TAB_TYPE
    {
        get
        {
            if (string.IsNullOrEmpty(tabtype))
                tabtype = TabOf(ITEM_TYPE ?? "");
            return tabtype;
        }
    }

    static string TabOf(string type) => type switch
    {
        "BODY" or "LEG" or "HAND" => "ARMOR",
        _ when type.Contains("ACC_", StringComparison.Ordinal) => "ACCESSORY",
        _ when type.Contains("SKIN", StringComparison.Ordinal) => "SKIN",
        _ when type.Contains("RUNE", StringComparison.Ordinal) => "RUNE",
        _ when type.Contains("CRYSTAL", StringComparison.Ordinal) => "CRYSTAL",
        "BOX" or "POTION" or "TELEPORT" or "MEGAPHONE" or "REBIRTH" => "MATERIAL",
        _ => type,
    };
}

public partial class UserItem
{
    /// Kept when there is one.
    public Item? ITEM
    {
        get => item is { ITEM_IDX: > 0 } || ITEM_IDX <= 0 ? item : item = MainDataProvider.getItemProvider()?.getInfo(ITEM_IDX);
        set => item = value;
    }

    public string TAB_TYPE
    {
        get
        {
            if (_tab_type == "")
                _tab_type = ITEM?.TAB_TYPE ?? "";
            return _tab_type;
        }
    }
}

public partial class UniquePassiveMaterial
{
    public Item? ITEM => MainDataProvider.getItemProvider()?.getInfo(MATERIAL_IDX);
    public bool IS_MAKABLE => Owned >= MATERIAL_CNT;
    public string MATERIAL_CNT_DP => $"{Owned}/{MATERIAL_CNT}";

    int Owned => MainDataManager.getItemDataManager()?.getUserItemCountByInvenType(MATERIAL_IDX, "") ?? 0;
}

public partial class Quest
{
    public bool IS_NPC_NULL => npc == null;
    public Npc? NPC { get => npc ??= MainDataProvider.getNpcProvider()?.getInfo(NPC_IDX); set => npc = value; }
}

public partial class UserQuest
{
    /// The row of the player's step.
    public Quest? QUEST => quest != null && quest.QUEST_ORDER == QUEST_ORDER ? quest
        : quest = MainDataProvider.getQuestProvider()?.getQuestInfo(QUEST_IDX, QUEST_ORDER);

    /// A quest given up counts as not begun.
    public string? CHECK_QUEST_STATUS => QUEST_STATUS == "GIVEUP" ? "CLOSED" : QUEST_STATUS;
}

public partial class StageMonster
{
    public Monster? MONSTER { get => mon ??= MainDataProvider.getMonsterProvider()?.getInfo(MOB_IDX); set => mon = value; }
}

public partial class Stage
{
    public Dungeon? DUNGEON_INFO => MainDataProvider.getDungeonProvider()?.getStageDungeonInfo(ModeKey);
    public Raid? RAID_INFO => MainDataProvider.getRaidProvider()?.getStageRaidInfo(ModeKey);

    /// Modes belong to the base of a variant.
    int ModeKey => BASE_STAGE_IDX >= 1 ? BASE_STAGE_IDX : STAGE_IDX;
}

public partial class Challenge
{
    Stage? stage;
    public Stage? STAGE => stage ??= MainDataProvider.getStageProvider()?.getInfo(STAGE_IDX);
}

public partial class UnitInfo
{
    public Hero? HERO => hero ??= MainDataProvider.getHeroProvider()?.getInfo(HERO_IDX);
}

public partial class RankInfo
{
    Rank? Rank => MainDataProvider.getRankProvider()?.getInfo(RANK_IDX);
    public string? RANK_ICON => Rank?.RANK_ICON ?? MainDataProvider.getTypeInfoProvider()?.getTypeInfo("NO_RANK")?.SPRITE_NAME;
    public string RANK_LABEL => Rank?.RANK_NAME ?? "";
}

public partial class Dungeon
{
    public string MODE_TYPE => "DUNGEON";
}

public partial class Raid
{
    public string MODE_TYPE => "RAID";
}

public partial class UserAchievement
{
    Achievement? achievement;

    public Achievement? ACHIEVEMENT => achievement ??= MainDataProvider.getAchievementProvider()?.getAchievementInfo(ACHIEVEMENT_IDX, ACHIEVE_ORDER);
    public int ORDER_BY_SORT_IDX => ACHIEVEMENT?.SORT_IDX ?? 0;
}

public partial class Collection
{
    List<int>? item_idx_list;
    List<Item>? collect_item_list;

    public List<int> ITEM_IDX_LIST => item_idx_list ??= [.. COL_ITEM_IDX_LIST ?? []];
    public List<Item>? COLLECT_ITEM_LIST
    {
        get => collect_item_list ??= MainDataProvider.getItemProvider()?.getItemListByIdx(ITEM_IDX_LIST);
        set => collect_item_list = value;
    }

    public Item? SORT_ITEM { get => field ??= COLLECT_ITEM_LIST?.FirstOrDefault(); set; }

    /// The kind of the first item, then its grade.
    public int SORT_IDX => SORT_ITEM is not { } first ? 0 : first.GRADE + first.ITEM_TYPE switch
    {
        "PET" => 200,
        "RIDE" => 300,
        { } type when type.StartsWith("SKIN_", StringComparison.Ordinal) => 100,
        _ => 0,
    };
}
