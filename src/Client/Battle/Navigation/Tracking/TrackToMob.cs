using System.Numerics;

namespace Larkfield;

/// <summary>Makes the hero hunt the monsters or gather the herbs in `mobList`, until it is cancelled. While none is in
/// sight, he walks to `nullPoint`, the place where they appear; its X is NaN if unknown.</summary>
public class TrackToMob(
    KBattleScript script, int stageId, HashSet<int>? mobList, Vector3 nullPoint, bool explicitCancel, bool withFighting)
    : TrackFight(script, stageId, explicitCancel, withFighting)
{
    // The hero gets a new path when his target has moved this far from the end of the current path, in metres.
    const float HerbMoved = 3, UnitMoved = 6;

    // The shares of his life below which the hero rests before he goes for the next monster, and with which he goes on.
    const double Tired = 0.5, Rested = 0.9;

    // The longest rest in seconds. Otherwise, he would stand for minutes where life comes back slowly.
    const double LongestRest = 15;

    // The share of his life that he must gain in such a long rest. Otherwise, he doesn't rest again during this hunt.
    const double WorthARest = 0.2;
    bool isResting, restsInVain;
    double restsUntil, lifeBeforeRest;

    // Says that the hero rests. Shared, because a kill may begin his next hunt while he rests for this one.
    static SceneObject? restToast;

    // The last known position of the monster that the hero hunts.
    Vector3 v = new(float.NaN);
    Vector3 lastTargetPosition;

    // Whether the server now moves the hero to his target. It does so only when the target is near; until then, the
    // client chooses the path.
    bool isAutoChasing;

    public bool HavePrimaryTarget(ZUnitObject current)
        => current.target is { } target && mobList?.Contains(target.mobIdx) != false;

    public override ITrackInstance? BeginTrack()
    {
        if (!script.Alive())
            return null;
        if (script.getCurrentUnitObject() is { } hero)
            ShowTarget(hero, null);
        TurnAutoBattleOff();
        trackId = 0;
        return this;
    }

    /// <summary>Forgets the current walk when the server has ended it without telling the client, as when the hero is
    /// revived.</summary>
    internal void ForgetWalk() => (trackId, isAutoChasing, lastTargetPosition) = (0, false, default);

    public override ITrackInstance? UpdateTarget2(ZUnitObject? current)
    {
        if (current == null)
            return null;
        if (isLoading(stageId))
            return this;
        if (script.IsStopped)
        {
            ShowTarget(current, null);
            script.IsStopped = false;
        }
        player = current;
        if (!IsTimeToLook() || Rests(current))
            return this;
        MountOnce(current);
        if (script.FindShortestTarget(float.PositiveInfinity, mobList) is { } target)
            Hunt(current, target);
        else
            GoToSpawn(current);
        return this;
    }

    // Lets a wounded hero stand until he has recovered, if nobody attacks him and he isn't helping others against his
    // target. Only in open fields, because elsewhere the time is limited or others need him.
    bool Rests(ZUnitObject hero)
    {
        var wasResting = isResting;
        if (hero is not { HP: { } life, HP_MAX: { } most })
            return false;
        isResting = !restsInVain && life.value < most.value * (wasResting ? Rested : Tired)
            && MainDataManager.areaNpcMgr?.CURRENT_STAGE is { IS_MMO_ONLY: true } && !script.Attackers.Any()
            && hero.target is not { isDead: false, target: not null };
        if (isResting && !wasResting)
        {
            (restsUntil, lifeBeforeRest) = (Clock.GameTime + LongestRest, life.value);
            script.Send(new vq.CMsgStopTrackTo());
            ShowTarget(hero, null);
            ForgetWalk();
            if (!restToast.Alive())
                restToast = PopupManager.ToastAlert(L.T("숨을 고르고 이어 갑니다."), 2f);
        }
        if (!isResting || Clock.GameTime < restsUntil)
            return isResting;
        restsInVain = life.value - lifeBeforeRest < most.value * WorthARest;
        return false;
    }

    void GoToSpawn(ZUnitObject hero)
    {
        isAutoChasing = false;
        if (IsFighting(hero) || float.IsNaN(nullPoint.X) || lastTargetPosition == nullPoint && trackId != 0)
            return;
        var radius = hero.jobConfigSet.TRACK_RADIUS;
        if (Vector3.Distance(hero.displayPosition, nullPoint) < radius / 1000f + 1)
            FightBack();
        else if (!float.IsNaN(KBattleScript.FindWalkLengthToPosition(hero.displayPosition, nullPoint)))
        {
            WalkTo(hero, nullPoint, radius);
            lastTargetPosition = nullPoint;
        }
    }

    void Hunt(ZUnitObject hero, ITargetableObject target)
    {
        var present = hero.target is { isDead: false } alive ? alive : null;
        if (present != null && present != target
            && KBattleScript.FindWalkLengthToObject(hero.displayPosition, present) < script.currentDetectRadius)
            target = present;
        else if (Vector3.Distance(hero.displayPosition, target.displayPosition) < script.detectRadiusInAuto
            && NearestAttacker(hero) is { } attacker
            && !float.IsNaN(KBattleScript.FindWalkLengthToObject(hero.displayPosition, attacker)))
            target = attacker;   // Whoever follows the hero would join the fight with his prey.
        var length = KBattleScript.FindWalkLengthToObjectReturnPosition(hero.displayPosition, target, out var beside);
        if (float.IsNaN(length))
            return;
        var (isInReach, isBusy) = (length < script.detectRadiusInAuto, present != null);
        if (target is ZHerbalObject herb)
            Gather(hero, herb, isInReach, isBusy);
        else if (!isInReach)
            Approach(hero, target, isBusy);
        else if (!(isAutoChasing && script.IsChasing(present)))
        {
            lastTargetPosition = beside;
            ShowTarget(hero, target);
            trackId = script.SendTrackedTargetToServer2(target, mobList ?? [target.mobIdx]);
            KBattleScript.s_IsPlayerCommand = script.needFindTarget = false;
            isAutoChasing = true;
        }
    }

    void Gather(ZUnitObject hero, ZHerbalObject herb, bool isInReach, bool isBusy)
    {
        if (IsFighting(hero))
        {
            isAutoChasing = false;
            return;
        }
        ShowTarget(hero, herb);
        var isUnderWay = isInReach ? isAutoChasing && isBusy
            : trackId != 0 && Vector3.Distance(lastTargetPosition, herb.displayPosition) < HerbMoved;
        isAutoChasing = isInReach;
        if (isUnderWay)
            return;
        if (isInReach)
            trackId = script.SendTargetToHerbal(herb);
        else
            WalkBeside(hero, herb);
        KBattleScript.s_IsPlayerCommand = false;
        lastTargetPosition = herb.displayPosition;
    }

    void Approach(ZUnitObject hero, ITargetableObject target, bool isBusy)
    {
        isAutoChasing = false;
        if (IsFighting(hero))
        {
            script.needFindTarget = false;
            return;
        }
        if (trackId != 0 && isBusy && KBattleScript.FindWalkLengthToObject(lastTargetPosition, target) < UnitMoved)
            return;
        ShowTarget(hero, target);
        script.needFindTarget = true;
        lastTargetPosition = WalkBeside(hero, target);
        KBattleScript.s_IsPlayerCommand = false;
    }

    // Makes the hero walk to a point beside the target, and returns this point.
    Vector3 WalkBeside(ZUnitObject hero, ITargetableObject target)
    {
        KBattleScript.FindWalkLengthToObjectReturnPosition(hero.displayPosition, target, out var beside);
        WalkTo(hero, beside, 0);
        return beside;
    }

    void FightBack()
    {
        script.IsStopped = false;
        // Don't repeat the request during a chase, because that would restart the time after which the server ends the
        // chase.
        if (!script.IsChasing(player?.target))
            KBattleScript.CheckRevenge(player);
    }

    public override ITrackInstance? OnDoneFromServer(bool v)
    {
        trackId = 0;
        if (!v && !KBattleScript.s_IsPlayerCommand)
            FightBack();
        return this;
    }

    public override ITrackInstance? EnteredNewStage() => isExplicitCancel ? Refresh().BeginTrack() : null;

    protected override TrackToStage Along(List<WayResult> route) => new(script, stageId, isExplicitCancel, 0, route, this, null);

    public override float GoalDistanceInStage(Vector3 position)
    {
        if (mobList == null)
            return float.NaN;
        if (script.getTarget() is not { } target)
            return Vector3.Distance(position, nullPoint);
        if (mobList.Contains(target.mobIdx))
            v = target.displayPosition;
        return Vector3.Distance(position, v);
    }
}
