using Larkfield;

namespace vq;

/// <summary>The names of animator states and parameters. Messages refer to a name by its index in these
/// lists.</summary>
public class AnimKeyInfos : IBattleRecord
{
    public AnimStateTransitionInfo[]? States;
    public AnimKeyStringDampPair[]? Floats;
    public AnimKeyStringPair[]? Ints, Bools, Triggers;
}

/// <summary>An animator state. `Transition` is the length of the cross-fade into the state, in seconds.</summary>
public class AnimStateTransitionInfo : IBattleRecord
{
    public byte Id;
    public string? Name;
    public float Transition;
}

/// <summary>An animation parameter. Its value changes smoothly, within `DampTime` seconds.</summary>
public class AnimKeyStringDampPair : IBattleRecord
{
    public byte Id;
    public string? KeyName;
    public float DampTime;
}

public class AnimKeyStringPair : IBattleRecord
{
    public byte Id;
    public string? KeyName;
}
