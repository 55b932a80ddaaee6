using System.Numerics;

namespace Larkfield;

/// <summary>Leads the hero to a goal automatically. Methods that return an `ITrackInstance` return the one to continue
/// with, or null when the hero should stop.</summary>
public interface ITrackInstance
{
    /// <summary>The id of the walk request that the server hasn't completed yet; 0 if there is none.</summary>
    byte trackId { get; }

    ITrackInstance? BeginTrack();

    /// <summary>Called when a new stage has loaded and the hero has landed.</summary>
    ITrackInstance? EnteredNewStage();

    /// <summary>Called once a frame. Despite its name, `currentTarget` is the player's hero. Returns the tracking to
    /// keep.</summary>
    ITrackInstance? UpdateTarget2(ZUnitObject? currentTarget);

    void SetTarget(ZUnitObject? target);

    /// <summary>Distance to the final goal across all stages, in metres. `GoalDistanceInStage` measures within this
    /// stage only. Both are NaN when unknown.</summary>
    float GoalDistance(Vector3 position);
    float GoalDistanceInStage(Vector3 position);

    /// <summary>Called when the server has completed the walk (true) or cancelled it (false).</summary>
    ITrackInstance? OnDoneFromServer(bool v);

    /// <summary>Called when something else cancels the tracking. Passes false to the completion callback, if there is
    /// one.</summary>
    void OnCancel();
}

public interface IOnTrackingChanged
{
    void OnTrackingChanged(bool tracking);
}
