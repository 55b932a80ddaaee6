namespace Larkfield;

/// <summary>The camera settings for talking to an NPC, by the hero's height class. Attached to the NPC's
/// model.</summary>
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

/// <summary>The camera settings for talking to an NPC, from a field's configuration.</summary>
[UnusedHere]
public sealed class NPCCameraOption2
{
    /// <summary>How close the hero walks up to the NPC, in millimetres.</summary>
    public int APPROACH;
    public ICameraParam? cameraOption;
}
