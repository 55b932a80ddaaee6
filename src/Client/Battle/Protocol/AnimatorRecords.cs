using Larkfield;

namespace vq;

/// The names behind the numbers that messages call animator states and parameters by. Each list counts for itself.
public partial class AnimKeyInfos : IBattleRecord
{
    public AnimStateTransitionInfo[]? States;
    public AnimKeyStringDampPair[]? Floats;
    public AnimKeyStringPair[]? Ints, Bools, Triggers;
}

/// Transition is the length of the cross-fade into the state, in the animator's normalised time.
public partial class AnimStateTransitionInfo : IBattleRecord
{
    public byte Id;
    public string? Name;
    public float Transition;
}

/// DampTime is how many seconds a new value takes to arrive.
public partial class AnimKeyStringDampPair : IBattleRecord
{
    public byte Id;
    public string? KeyName;
    public float DampTime;
}

public partial class AnimKeyStringPair : IBattleRecord
{
    public byte Id;
    public string? KeyName;
}
