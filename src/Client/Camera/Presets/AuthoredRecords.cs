namespace Larkfield;

// Data that authoring tools attach to assets. The game loads these components, but doesn't use their values.

/// <summary>The sounds of a hero class, with one group for each situation, such as a raid. The game doesn't use
/// them.</summary>
[LayoutData]
[UnusedHere]
public class JobSoundModel
{
    public VLGUIDProperty? JOB_IDX_NAME;
    public SoundGroupLinker? LOCAL, REMOTE, DUAL, RAID;
    public bool PRE_LOADED;
}

[UnusedHere]
public class CJobSoundPreset : Component
{
    public JobSoundModel Model = new();
}

/// <summary>An equipment item with prefabs for three levels of detail.</summary>
[UnusedHere]
public class UnitEquipBaseConfig : Component
{
    public string? JOB_NAME, ITEM_NAME, PART_NAME;
    public SceneObject? EQUIP_PREFAB, EQUIP_PREFAB_LOD01, EQUIP_PREFAB_LOD02;
}

/// <summary>Equipment that replaces a part of the body.</summary>
[UnusedHere]
public class UnitEquipPartConfig : UnitEquipBaseConfig;

/// <summary>Held equipment, with one attachment point for the field and one for towns.</summary>
[UnusedHere]
public class UnitEquipSlotConfig : UnitEquipBaseConfig
{
    public string SHORTCUT_NAME = "", TOWN_SHORTCUT_NAME = "";
}

[UnusedHere]
public class UISoundsSt : Component
{
    public SceneObject? m_UISounds;
    public DontDestroyObject? m_DontDestroyObject;
}

[UnusedHere]
public class SkillRange : Component;
[UnusedHere]
public class Transparent_Queue : Component;
[UnusedHere]
public class SetRendererReceiveShadow : Component;
[UnusedHere]
public class SetRendererShadowOff : Component;
