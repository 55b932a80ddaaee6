using System.Numerics;

namespace Larkfield;

// Stand-ins for what the battle scene calls. Whoever lands the real member deletes its stand-in.

public partial class DelayedBullet : Component { public float delay; }

// --- camera
public partial class CameraOptionWithDuration;

// --- hud
public partial class XUIRoot : ContextBehaviour;
public partial class XUICurrentHero : XUIRoot;
public partial class XUISubSkillRoot : XUIRoot;
public partial class XUICurrentTarget : XUIRoot;
public partial class XUICurrentToT : XUIRoot;
public partial class XUISkills : XUIRoot;
public partial class XUIHeroList : XUIRoot;
public partial class XUIBattleSetting : XUIRoot;
public partial class XUIRevertCamera : XUIRoot;
public partial class XUICamp : XUIRoot;
public partial class XUITimer : XUIRoot;
public partial class XUIBroadcastMessage : XUIRoot;
public partial class XUIStageGoals : XUIRoot;
public partial class XUICasting : XUIRoot;
