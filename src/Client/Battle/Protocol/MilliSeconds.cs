namespace Larkfield;

/// <summary>A duration as battle messages carry it.</summary>
public struct MilliSeconds(uint value)
{
    public uint milliSeconds = value;

    /// <summary>The duration in seconds.</summary>
    public readonly float toTime => milliSeconds * 0.001f;
}
