using System.Numerics;

namespace Larkfield;

// Stand-ins for what units and their handlers call. Whoever lands the real member deletes its stand-in.

// --- models
public class PortalNpcConfig : Component { public string LEVEL_NAME = "", SPOT_NAME = ""; }
public class NPCCloser : Component { public int getNPCIdx() => 0; }

// --- lead
public partial interface ITrackInstance
{
    byte trackId { get; }
    ITrackInstance? UpdateTarget2(ZUnitObject currentTarget);
    void SetTarget(ZUnitObject? target);
    ITrackInstance? OnDoneFromServer(bool v);
}
public partial class KBattleScript
{
    /// The handlers rely on the real setter to tell the listeners when tracking turns on or off.
    public ITrackInstance? currentTracking { get; set; }
    public void NotifySetTrackingOnoffChanged() { }
    public static float FindWalkLengthToObject(Vector3 o, IDisplayPosition t) => Vector3.Distance(o, t.displayPosition);
}
