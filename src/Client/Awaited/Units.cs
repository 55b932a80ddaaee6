using System.Numerics;

namespace Larkfield;

// Stand-ins for what units and their handlers call. Whoever lands the real member deletes its stand-in.

// --- models
public class PortalNpcConfig : Component { public string LEVEL_NAME = "", SPOT_NAME = ""; }
public class NPCCloser : Component { public int getNPCIdx() => 0; }
