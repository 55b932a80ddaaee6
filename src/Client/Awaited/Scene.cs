using System.Numerics;

namespace Larkfield;

// Stand-ins for what the battle scene calls. Whoever lands the real member deletes its stand-in.

public partial class DelayedBullet : Component { public float delay; }

