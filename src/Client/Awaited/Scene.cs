using System.Numerics;

namespace Larkfield;

// Stand-ins for what the battle scene calls. Whoever lands the real member deletes its stand-in.

// --- models
public partial class DelayedBullet : Component { public float delay; }
public partial class UnitAsyncLoader { public static bool IsSyncLoading => LoadingController.isLoadingStatus(); }
public partial class MGOBaseX { public static void CreateHUDRoot(int layer) { } }
public partial class ZManagedGameObjectBase { public static SceneObject? hudRoot; }

// --- camera
public partial class CameraOptionWithDuration;
