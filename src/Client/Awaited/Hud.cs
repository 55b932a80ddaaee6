namespace Larkfield;

// Stand-ins for what the HUD calls. Whoever lands the real member deletes its stand-in.

// --- lead
public interface IOnTrackingChanged { void OnTrackingChanged(bool tracking); }
public partial class KBattleScript
{
    public bool IsAutoTracking() => currentTracking != null;
    public float GetTrackingDistance() => float.NaN;
    public void AddSetTrackingOnOffChanged(IOnTrackingChanged c) => c.OnTrackingChanged(IsAutoTracking());
    public void RemoveSetTrackingOnOffChanged(IOnTrackingChanged c) { }
}
public partial class TraceUtil
{
    public static string s_targetName = "";
    public static void GetTargetName() { }
    public static bool CheckTrace(int objIdx) => false;
    public static void StopTrace(bool init, bool ignoreOnCancel) { }
}

// --- scene
public partial class AreaNpcDataManager { public rk.FieldBossInfo? FIELD_BOSS { get; set; } }
public partial class KBattleScript { public void OnClickUnit2(ZUnitObject unit) => SendTargetToServer(unit); }
