namespace Larkfield;

/// <summary>The camera for a talk with an NPC, by the height class of the hero. Stands on the NPC's model.</summary>
public sealed class NPCCameraPreset : Component
{
    public CameraKeyBasePreset? SMALL_HERO, NORMAL_HERO, BIG_HERO, BIGGER_HERO;
    public bool FACE_TO_TARGET = true;

    public CameraKeyBasePreset? For(byte heightType) => heightType switch
    {
        0 => SMALL_HERO,
        1 => NORMAL_HERO,
        2 => BIG_HERO,
        3 => BIGGER_HERO,
        _ => null,
    };
}

/// <summary>The camera that a field's configuration gives for a talk with an NPC.</summary>
public sealed class NPCCameraOption2
{
    /// <summary>The distance to which the hero approaches, in millimetres.</summary>
    public int APPROACH;
    public ICameraParam? cameraOption;
}
