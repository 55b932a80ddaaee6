namespace Larkfield;

/// A duration as battle messages carry it.
public struct MilliSeconds(uint value)
{
    public uint milliSeconds = value;

    /// In seconds.
    public readonly float toTime => milliSeconds * 0.001f;
}
