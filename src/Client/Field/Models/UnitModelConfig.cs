namespace Larkfield;

/// <summary>The settings of one unit model, as "unitcfg.db" stores them in JSON.</summary>
public class UnitModelConfig
{
    public const int UNIT_ANIMATOR_BATTLE = 1, UNIT_ANIMATOR_TOWN = 2, UNIT_ANIMATOR_CUTSCENE = 4;

    /// <summary>Shares of the screen's height at which the three levels of detail end.</summary>
    public float[]? LOD_DISTANCE = [0.5f, 0.23f, 0.07f];

    /// <summary>The speed in metres a second at which the animator's "Vertical" is 1, which is a normal walk.</summary>
    public float ANIM_WALK_SPEED;
    public bool shadowCastingMode, receiveShadowLod0, receiveShadowLod1, receiveShadowLod2;
    public int idleIdMax = 4;

    /// <summary>Seconds without input before a hero in town plays an idle animation.</summary>
    public float idleTime = 10;
    public float[] emotionDurations = [2, 2, 2, 2, 2];

    /// <summary>The animation sets that the model has, as `UNIT_ANIMATOR_` bits.</summary>
    public int ANIMATORS;

    /// <summary>Points of the model. Each becomes a pivot named "Pivot_" and its key.</summary>
    public SortedDictionary<string, PivotVector>? pivots;
    public UnitModelConfigHideConfig? hideConfig;

    /// <summary>Whether the model may have an animation set of a type. Only battle and town sets are recorded; others
    /// have to be tried.</summary>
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

/// <summary>The capsule of a model that fades to `alpha` while it stands between the camera and the hero.</summary>
public class UnitModelConfigHideConfig
{
    public float x, y, z, radius, height, alpha;
}

/// <summary>The changes that wearing an item makes to one model.</summary>
public class UnitSkinConfig2
{
    /// <summary>Scales the objects that the item attaches.</summary>
    public float SIZE = 1;
    public bool HIDE_HAIR, HIDE_WEAPON;
}

/// <summary>The configurations of one item, by model. Only for tools: the game reads single pairs.</summary>
public class UnitSkinConfig
{
    public SortedDictionary<long, UnitSkinConfig2> JOBS = [];
}

/// <summary>How a pet follows its owner. Radii are metres, speeds are multiples of the owner's.</summary>
public class PetConfig
{
    public float SIZE, STAY_RADIUS, NEAR_RADIUS, NEAR_SPD, FAR_RADIUS, FAR_SPD, TP_RADIUS, TP_IME;
}
