using System.Numerics;

namespace Larkfield;

/// <summary>Base class for everything that automatically walks the hero to a goal. The goal is in the stage
/// `stageId`.</summary>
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

    /// <summary>Whether the hero can't walk in this stage yet, because he is in another stage or flying.</summary>
    public bool isLoading(int stageId) => !KBattleScript.IsHere(stageId) || script.isFlying;

    protected void TurnAutoBattleOff() => script.Send(new vq.CMsgSetAutoMode { Auto = 0 });

    /// <summary>Shows the hero's new target immediately, without waiting for the server.</summary>
    protected void ShowTarget(ZUnitObject hero, ITargetableObject? target)
        => script.CMD_UnitTarget(new() { ObjectId = hero.getId, TargetId = target?.getId ?? 0 });

    protected ZUnitObject? NearestAttacker(ZUnitObject hero) => script.Attackers.MinBy(hero.DistanceTo);

    /// <summary>Returns the hero's path to `end`, moved away from edges. Search the path first, because this method
    /// reads it from `s_pathTemp`.</summary>
    protected static List<Vector3> WayTo(ZUnitObject hero, Vector3 end)
        => KBattleScript.AvoidEdge4(KBattleScript.s_pathTemp, KBattleScript.avoidDistance, hero.displayPosition, end);

    /// <summary>Asks the server to put the hero on his mount if the goal is far away. Returns whether it
    /// asked.</summary>
    protected bool MountIfFar(ZUnitObject hero)
    {
        var mounts = hero.x.RIDING == 0 && GoalDistanceInStage(hero.displayPosition) > Tuning.RIDE_ON_TRACK_FAR_THAN;
        if (mounts)
            script.Send(new vq.CMsgRideSet());
        return mounts;
    }

    /// <summary>Ends the hero's automatic walk and reports the result to `callback`, but only once. Returns null, which
    /// makes the hero stop.</summary>
    protected static ITrackInstance? Finish(ref Action<bool>? callback, bool isReached)
    {
        var once = callback;
        callback = null;
        once?.Invoke(isReached);
        return null;
    }
}
