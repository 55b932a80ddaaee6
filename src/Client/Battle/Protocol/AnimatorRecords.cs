using Larkfield;

namespace vq;

/// <summary>The names of animator states and parameters. Messages name them by number, which is the position in one of
/// these lists.</summary>
public partial class AnimKeyInfos : IBattleRecord
{
    public AnimStateTransitionInfo[]? States;
    public AnimKeyStringDampPair[]? Floats;
    public AnimKeyStringPair[]? Ints, Bools, Triggers;
}

/// <summary>Transition is the length of the cross-fade into the state, in the animator's normalised time.</summary>
public partial class AnimStateTransitionInfo : IBattleRecord
{
    public byte Id;
    public string? Name;
    public float Transition;
}

/// <summary>DampTime is how many seconds a new value takes to arrive.</summary>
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
