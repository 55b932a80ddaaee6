namespace vq;

/// The names behind the numbers that messages call animator states and parameters by. Each list counts for itself.
public partial class AnimKeyInfos
{
    public AnimStateTransitionInfo[]? States;
    public AnimKeyStringDampPair[]? Floats;
    public AnimKeyStringPair[]? Ints, Bools, Triggers;
}

/// Transition is how long the change into the state takes.
public partial class AnimStateTransitionInfo
{
    public byte Id;
    public string? Name;
    public float Transition;
}

/// DampTime is how many seconds a new value takes to arrive.
public partial class AnimKeyStringDampPair
{
    public byte Id;
    public string? KeyName;
    public float DampTime;
}

public partial class AnimKeyStringPair
{
    public byte Id;
    public string? KeyName;
}
