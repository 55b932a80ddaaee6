using System.Collections;
using System.Numerics;

namespace Larkfield;

// Stand-ins for what visual objects call. Whoever lands the real member deletes its stand-in.

// --- camera
public interface IXShaderConfig { CShaderEffectModel model { get; } string shaderName { get; } IXShaderFactory[] factories { get; } }
public interface IXShaderFactory { int propertyId { get; } IEnumerator XDoShaderWork(bool loop, RendererCache rc, IXContext context); }
public class CShaderEffectModel { public int PRIORITY; public bool LOOP, LINK_DURATION; public string ENABLE_KEYWORD = ""; }
public class CScaleEffectModel { public bool LINK_DURATION; public float TRANSITION_DURATION, DURATION; public Vector3 SCALE; }
public class CShakeEffectModel { public bool LINK_DURATION; public float DURATION, FREQUENCY; public Vector3 DISTANCE; }
public class VLCameraOptionControl : Component { public void CheckChanged() { } }
public partial class OptionController { public static bool isEmulator => false; }
public partial class GameOptionController { public static string? GetOtherUnitQualityOption() => "ON"; }
public static partial class GraphicOptionSetter { public static (int val, int _) GetOption(string name) => (2, 0); }

// --- scene
public partial class KBattleScript { public static bool isSetIdleAnimation; }
