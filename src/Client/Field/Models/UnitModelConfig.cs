namespace Larkfield;

/// The settings of one unit model, as "unitcfg.db" stores them in JSON.
public class UnitModelConfig
{
    public const int UNIT_ANIMATOR_BATTLE = 1, UNIT_ANIMATOR_TOWN = 2, UNIT_ANIMATOR_CUTSCENE = 4;

    /// Shares of the screen's height at which the three levels of detail end.
    public float[]? LOD_DISTANCE = [0.5f, 0.23f, 0.07f];

    /// Metres a second at which "Vertical" is 1.
    public float ANIM_WALK_SPEED;
    public bool shadowCastingMode, receiveShadowLod0, receiveShadowLod1, receiveShadowLod2;
    public int idleIdMax = 4;

    /// Seconds without input before a hero in town plays an idle animation.
    public float idleTime = 10;
    public float[] emotionDurations = [2, 2, 2, 2, 2];

    /// The animation sets that the model has, as `UNIT_ANIMATOR_` bits.
    public int ANIMATORS;

    /// Each becomes a pivot named "Pivot_" and its key.
    public SortedDictionary<string, PivotVector>? pivots;
    public UnitModelConfigHideConfig? hideConfig;

    /// Only the battle and town sets are told by bits; a set of any other type is simply tried.
    public bool MayHaveSet(string type) => type switch
    {
        UnitAnimLoader.BATTLE => (ANIMATORS & UNIT_ANIMATOR_BATTLE) != 0,
        UnitAnimLoader.TOWN => (ANIMATORS & UNIT_ANIMATOR_TOWN) != 0,
        _ => true,
    };
}

/// Metres from the unit's feet.
public struct PivotVector
{
    public float x, y, z;
}

/// The capsule of a model that fades to `alpha` while it stands between the camera and the hero.
public class UnitModelConfigHideConfig
{
    public float x, y, z, radius, height, alpha;
}

/// What wearing an item does to one model.
public class UnitSkinConfig2
{
    /// Scales the objects that the item attaches.
    public float SIZE = 1;
    public bool HIDE_HAIR, HIDE_WEAPON;
}

/// The configurations of one item, by model. Kept for tools; the game asks for single pairs.
public class UnitSkinConfig
{
    public SortedDictionary<long, UnitSkinConfig2> JOBS = [];
}

/// How a pet follows its owner. Radii are metres, speeds are multiples of the owner's.
public class PetConfig
{
    public float SIZE, STAY_RADIUS, NEAR_RADIUS, NEAR_SPD, FAR_RADIUS, FAR_SPD, TP_RADIUS, TP_IME;
}
