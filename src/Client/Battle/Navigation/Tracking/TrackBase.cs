using System.Numerics;

namespace Larkfield;

/// <summary>The base of all trackings. `stageId` is the stage of the final goal; with `explicitCancel` the tracking
/// survives changes of stage that it did not cause.</summary>
public abstract class TrackBase(KBattleScript script, int stageId, bool explicitCancel) : ITrackInstance
{
    public readonly KBattleScript script = script;
    public readonly int stageId = stageId;
    public readonly bool isExplicitCancel = explicitCancel;

    public byte trackId { get; protected set; }

    protected static LocalSettingScript Tuning => LocalSettingScript.s_settings ?? defaults;
    static readonly LocalSettingScript defaults = new();

    public abstract ITrackInstance? BeginTrack();
    public abstract ITrackInstance? EnteredNewStage();
    public abstract ITrackInstance? UpdateTarget2(ZUnitObject? currentTarget);
    public abstract ITrackInstance? OnDoneFromServer(bool v);
    public abstract float GoalDistanceInStage(Vector3 position);
    public virtual float GoalDistance(Vector3 position) => GoalDistanceInStage(position);
    public virtual void OnCancel() { }
    public void SetTarget(ZUnitObject? target) { }

    /// <summary>Whether the hero can't act in that stage yet: he is in another one, or flying.</summary>
    public bool isLoading(int stageId) => !KBattleScript.IsHere(stageId) || script.isFlying;

    protected void TurnAutoBattleOff() => script.Send(new vq.CMsgSetAutoMode { Auto = 0 });

    /// <summary>The way points of the walk that was measured last.</summary>
    protected static List<Vector3> WayTo(ZUnitObject hero, Vector3 end)
        => KBattleScript.AvoidEdge4(KBattleScript.s_pathTemp, KBattleScript.avoidDistance, hero.displayPosition, end);

    /// <summary>Asks the server to mount the ride if the goal is far. Returns true when it did.</summary>
    protected bool MountIfFar(ZUnitObject hero)
    {
        var mounts = hero.x.RIDING == 0 && GoalDistanceInStage(hero.displayPosition) > Tuning.RIDE_ON_TRACK_FAR_THAN;
        if (mounts)
            script.Send(new vq.CMsgRideSet());
        return mounts;
    }

    /// <summary>Calls the callback unless it has been called, and ends the tracking.</summary>
    protected static ITrackInstance? Finish(ref Action<bool>? callback, bool isReached)
    {
        var once = callback;
        callback = null;
        once?.Invoke(isReached);
        return null;
    }
}
