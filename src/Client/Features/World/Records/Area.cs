using Larkfield;

namespace rk;

public partial class Area
{
    const string MainQuestIcon = "Icon_MainQuest", SubQuestIcon = "Icon_SubQuest";

    /// <summary>The stage in this row of the world map. Null if the row lists several stages.</summary>
    public Stage? STAGE => MainDataProvider.getStageProvider()?.getInfo(STAGE_IDX ?? "");

    List<Stage> StagesOfLocation => MainDataProvider.getAreaProvider()?.getStageListInLocation(LOCATION_IDX) ?? [];

    /// <summary>The quest icon for all stages of this location on the world map. Empty if none of them has a
    /// quest.</summary>
    public string SPRITE_QUEST_AREA
    {
        get
        {
            var icons = string.IsNullOrEmpty(STAGE_IDX) ? [] : StagesOfLocation.ConvertAll(QuestIconOf);
            return icons.Contains(MainQuestIcon) ? MainQuestIcon : icons.Contains(SubQuestIcon) ? SubQuestIcon : "";
        }
    }

    /// <summary>The quest icon for the first stage in this row of the world map, or "NONE".</summary>
    public string SPRITE_QUEST_LOCATION
        => QuestIconOf(MainDataProvider.getStageProvider()?.getInfo((STAGE_IDX ?? "").Split(',')[0])) ?? "NONE";

    static string? QuestIconOf(Stage? stage)
    {
        List<string?> types = [.. from open in stage?.QuestsOnMap ?? [] where open is { QUEST_STATUS: "OPEN", IS_LV_DOABLE: true }
            select open.QUEST_TYPE];
        return types.Exists(type => type is "MAIN" or "HERO") ? MainQuestIcon : types.Count > 0 ? SubQuestIcon : null;
    }

    public bool IS_SELECTED => MainDataProvider.getAreaProvider()?.SELECTED_GUARD == this;
    public bool IS_CURRENT_GUARD => STAGE?.IS_CURRENT_STAGE == true;
    public bool IS_CURRENT_WORLD_AREA => StagesOfLocation.Exists(stage => stage.IS_CURRENT_STAGE);
}
