using System.Collections;
using System.Numerics;

namespace Larkfield;

// Stand-ins for what visual objects call. Whoever lands the real member deletes its stand-in.

// --- scene
public partial class KBattleScript { public static bool isSetIdleAnimation; }
