using System.Numerics;

namespace Larkfield;

/// Leads the hero to a goal: it decides where to walk, and the server does the walking. The battle scene holds at most
/// one. Methods that return an instance return the one to hold from then on: itself, a successor, or null at the end.
public interface ITrackInstance
{
    /// The id of the server walk that it waits for; 0 when none is pending.
    byte trackId { get; }

    ITrackInstance? BeginTrack();

    /// A new stage has loaded and the hero has landed.
    ITrackInstance? EnteredNewStage();

    /// Once a frame, with the player's hero.
    ITrackInstance? UpdateTarget2(ZUnitObject? currentTarget);

    void SetTarget(ZUnitObject? target);

    /// Metres to the final goal over all stages, and to the goal within this stage; NaN when unknown.
    float GoalDistance(Vector3 position);
    float GoalDistanceInStage(Vector3 position);

    /// The server has completed the walk (true) or cancelled it.
    ITrackInstance? OnDoneFromServer(bool v);

    /// Cancelled from outside: the callback hears false.
    void OnCancel();
}

public interface IOnTrackingChanged
{
    void OnTrackingChanged(bool tracking);
}
