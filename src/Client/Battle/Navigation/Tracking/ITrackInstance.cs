using System.Numerics;

namespace Larkfield;

/// <summary>Leads the hero to a goal: it decides where to walk, and the server does the walking. The battle scene holds
/// at most one. Methods that return an instance return the one to hold from then on: itself, a successor, or null at
/// the end.</summary>
public interface ITrackInstance
{
    /// <summary>The id of the server walk that it waits for; 0 when none is pending.</summary>
    byte trackId { get; }

    ITrackInstance? BeginTrack();

    /// <summary>Called when a new stage has loaded and the hero has landed.</summary>
    ITrackInstance? EnteredNewStage();

    /// <summary>Called once a frame with the player's hero.</summary>
    ITrackInstance? UpdateTarget2(ZUnitObject? currentTarget);

    void SetTarget(ZUnitObject? target);

    /// <summary>Metres to the final goal over all stages, and to the goal within this stage; NaN when
    /// unknown.</summary>
    float GoalDistance(Vector3 position);
    float GoalDistanceInStage(Vector3 position);

    /// <summary>Called when the server has completed the walk (true) or cancelled it.</summary>
    ITrackInstance? OnDoneFromServer(bool v);

    /// <summary>Called when the tracking is cancelled from outside: passes false to the callback.</summary>
    void OnCancel();
}

public interface IOnTrackingChanged
{
    void OnTrackingChanged(bool tracking);
}
