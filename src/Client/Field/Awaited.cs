namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

/// The sounds of units in the field stand below this object.
public partial class SoundHandler
{
    static Transform? root;
    public static void SetRoot(Transform r) => root = r;
}

public static partial class BattleSoundManager
{
    public static void PreloadSound() { }
}

/// A hero's figure.
public partial class ZManagedUnitGameObject
{
    public SceneObject? gameObject;

    public static ZManagedUnitGameObject CreateUnitDisplay(string name, int jobSeq, int[] equips, Transform root, object? manager)
        => new() { gameObject = new(name, root.Object) };

    public void SetEquip(int[] equips) { }
}

public partial class UnitAnimLoader
{
    public static void InitHeroHash() { }
    public static void LoadHeroes(rk.Stage stage, bool is_same) { }
}

public partial class MapSettingController : Component
{
    public static MapSettingController? instance;
    public void SetBossDistance(float fDistanceToBoss) { }
}
