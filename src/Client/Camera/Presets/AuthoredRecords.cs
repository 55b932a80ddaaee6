namespace Larkfield;

// Records and markers that authoring tools put on assets. The game loads them and reads nothing of them.

/// <summary>The sounds of a hero class, for each situation of play.</summary>
[LayoutData]
public class JobSoundModel
{
    public VLGUIDProperty? JOB_IDX_NAME;
    public SoundGroupLinker? LOCAL, REMOTE, DUAL, RAID;
    public bool PRE_LOADED;
}

public class CJobSoundPreset : Component
{
    public JobSoundModel Model = new();
}

/// <summary>A piece of equipment in its three levels of detail.</summary>
public class UnitEquipBaseConfig : Component
{
    public string? JOB_NAME, ITEM_NAME, PART_NAME;
    public SceneObject? EQUIP_PREFAB, EQUIP_PREFAB_LOD01, EQUIP_PREFAB_LOD02;
}

/// <summary>Equipment that replaces a part of the body.</summary>
public class UnitEquipPartConfig : UnitEquipBaseConfig;

/// <summary>Equipment that is held, at one point in the field and at another in towns.</summary>
public class UnitEquipSlotConfig : UnitEquipBaseConfig
{
    public string SHORTCUT_NAME = "", TOWN_SHORTCUT_NAME = "";
}

public class UISoundsSt : Component
{
    public SceneObject? m_UISounds;
    public DontDestroyObject? m_DontDestroyObject;
}

public class SkillRange : Component;
public class Transparent_Queue : Component;
public class SetRendererReceiveShadow : Component;
public class SetRendererShadowOff : Component;
