namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public static partial class NPCFactory
{
    public static NPCUnitObject? getNpcUnitObject(int npcIdx) => null;
    public static void UpdateNpc() { }
    public static void SetRebirthNpc(bool on) { }
    [ResetAt(Moment.Title)] public static void Clear() { }
}

public abstract partial class NPCUnitObject : IDisplayPosition { public System.Numerics.Vector3 displayPosition => default; }
