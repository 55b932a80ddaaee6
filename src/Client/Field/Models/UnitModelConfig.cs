namespace Larkfield;

/// <summary>The settings of one unit model, as "unitcfg.db" stores them in JSON.</summary>
public class UnitModelConfig
{
    public const int UNIT_ANIMATOR_BATTLE = 1, UNIT_ANIMATOR_TOWN = 2, UNIT_ANIMATOR_CUTSCENE = 4;

    /// <summary>The model's smallest height for each of the three levels of detail, as a fraction of the screen's
    /// height.</summary>
    public float[]? LOD_DISTANCE = [0.5f, 0.23f, 0.07f];

    /// <summary>The normal walking speed in metres per second, at which the animator's parameter "Vertical" is
    /// 1.</summary>
    public float ANIM_WALK_SPEED;
    public bool shadowCastingMode, receiveShadowLod0, receiveShadowLod1, receiveShadowLod2;
    public int idleIdMax = 4;

    /// <summary>Seconds without input before a hero in town plays an idle animation.</summary>
    public float idleTime = 10;
    public float[] emotionDurations = [2, 2, 2, 2, 2];

    /// <summary>The animation sets that this model has, as a combination of the `UNIT_ANIMATOR_` flags.</summary>
    public int ANIMATORS;

    /// <summary>The model's pivots, by name without the prefix "Pivot_".</summary>
    public SortedDictionary<string, PivotVector>? pivots;
    public UnitModelConfigHideConfig? hideConfig;

    /// <summary>Whether it is worth looking for an animation set of this type. False if the model is known to have
    /// none.</summary>
    public bool MayHaveSet(string type) => type switch
    {
        UnitAnimLoader.BATTLE => (ANIMATORS & UNIT_ANIMATOR_BATTLE) != 0,
        UnitAnimLoader.TOWN => (ANIMATORS & UNIT_ANIMATOR_TOWN) != 0,
        _ => true,
    };
}

/// <summary>A point of the model, in metres from the unit's feet.</summary>
public struct PivotVector
{
    public float x, y, z;
}

/// <summary>A capsule around a model. The model becomes transparent while the capsule is between the camera and the
/// hero.</summary>
public class UnitModelConfigHideConfig
{
    public float x, y, z, radius, height, alpha;
}

/// <summary>How a worn item changes the hero's model.</summary>
public class UnitSkinConfig2
{
    /// <summary>The scale of the 3D objects that the worn item adds to the model.</summary>
    public float SIZE = 1;
    public bool HIDE_HAIR, HIDE_WEAPON;
}

/// <summary>How one worn item changes the models of the different heroes.</summary>
[UnusedHere]
public class UnitSkinConfig
{
    public SortedDictionary<long, UnitSkinConfig2> JOBS = [];
}

/// <summary>How a pet follows its owner. Radii are in metres, speeds are multiples of the owner's speed.</summary>
public class PetConfig
{
    public float SIZE, STAY_RADIUS, NEAR_RADIUS, NEAR_SPD, FAR_RADIUS, FAR_SPD, TP_RADIUS, TP_IME;
}
