namespace Larkfield;

// Stand-ins for what the HUD calls. Whoever lands the real member deletes its stand-in.

// --- scene
public partial class AreaNpcDataManager { public rk.FieldBossInfo? FIELD_BOSS { get; set; } }
