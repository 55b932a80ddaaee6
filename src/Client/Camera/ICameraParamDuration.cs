namespace Larkfield;

/// Something that has the camera for a while.
public interface ICameraParamDuration
{
    /// In seconds.
    float duration { get; }
}
