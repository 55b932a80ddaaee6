namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public static partial class NPCFactory
{
    public static void UpdateNpc() { }
    public static void SetRebirthNpc(bool on) { }
    [ResetAt(Moment.Title)] public static void Clear() { }
}

public partial class TraceUtil
{
    public static Func<int, HashSet<int>, bool, bool, bool, bool> BeginTraceMob =
        (stage, monsters, explicitCancel, isWithFighting, cancelQuest) => false;
}
