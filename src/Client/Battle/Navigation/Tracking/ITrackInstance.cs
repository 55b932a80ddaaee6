using System.Numerics;

namespace Larkfield;

/// <summary>Leads the hero to a goal automatically: decides where he walks, while the server moves him. Methods that
/// return an `ITrackInstance` return the one to continue with, or null when the hero should stop.</summary>
public interface ITrackInstance
{
    /// <summary>The id of the walk request that the server hasn't completed yet; 0 if there is none.</summary>
    byte trackId { get; }

    ITrackInstance? BeginTrack();

    /// <summary>Called when the hero has arrived in another stage, after it has loaded. Returns the walk to continue
    /// with there, or null to stop.</summary>
    ITrackInstance? EnteredNewStage();

    /// <summary>Called once a frame with the player's hero. Returns the automatic walk to continue with, or null to
    /// stop.</summary>
    ITrackInstance? UpdateTarget2(ZUnitObject? currentTarget);

    void SetTarget(ZUnitObject? target);

    /// <summary>Returns the distance in metres to the final goal, which may be in another stage. NaN if
    /// unknown.</summary>
    float GoalDistance(Vector3 position);
    float GoalDistanceInStage(Vector3 position);

    /// <summary>Called when the server has completed the walk (true) or cancelled it (false). Returns the walk to
    /// continue with, or null to stop.</summary>
    ITrackInstance? OnDoneFromServer(bool v);

    /// <summary>Called when the client itself cancels the walk.</summary>
    void OnCancel();
}

public interface IOnTrackingChanged
{
    void OnTrackingChanged(bool tracking);
}
