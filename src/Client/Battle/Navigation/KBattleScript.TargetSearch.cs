using System.Numerics;

namespace Larkfield;

// Finds targets for the player's hero, and sends the server its target, lock-on and attack commands.
public partial class KBattleScript
{
    // A target may be this many times the search radius away on foot.
    const float LongestDetour = 1.33f;

    // Cycling passes over the targets of the last so many seconds while there are others.
    const float TargetMemorySeconds = 5;

    // Cycling measures to a point this many metres before each enemy.
    const float TargetApproach = 3;

    // The angle of an attack while the pad is idle.
    const short NoDirection = 10000;

    // The position of the plain blow among the hero's skills.
    const byte BasicAttack = 0;

    // Seconds until the server's target for a blow is here, and the least time between two words that all foes are far.
    const float FindsTargetWithin = 0.4f, BetweenFarWords = 3;

    double tellsFarAgainAt;

    /// <summary>The limits of the player's camera tilt and zoom, from -1 to 1.</summary>
    [State] public float maxZ = 1, minZ = -1, maxZoom = 1, minZoom = -1;

    public float currentDetectRadius => autoMode != PlayerAutoMode.MANUAL || currentTracking != null
        ? detectRadiusInAuto
        : (getCurrentUnitObject()?.jobConfigSet.DETECT_RADIUS ?? 0) / 1000f;

    public float detectRadiusInAuto => (getCurrentUnitObject()?.jobConfigSet.DETECT_RADIUS_ON_AUTO_MODE ?? 0) / 1000f;

    public static bool IsEnemy(ZUnitObject hero, ZUnitObject unit)
        => unit != hero && unit.x.CampIndex != hero.x.CampIndex && !unit.isDead && !unit.x.Untargetable
            && (hero.x.PARTY_ID == 0 || hero.x.PARTY_ID != unit.x.PARTY_ID);

    /// <summary>The enemy that is nearest on foot. With `mobIdx`, the nearest enemy or herb of those kinds.</summary>
    public ITargetableObject? FindShortestTarget(float radius, ICollection<int>? mobIdx)
    {
        if (getCurrentUnitObject() is not { } hero)
        {
            Log.Error("CRASHED : data.selectedUnitContext is null");
            return null;
        }
        return FindShortestTargetCB(hero.displayPosition, radius, candidate =>
            (candidate is not ZUnitObject unit || IsEnemy(hero, unit))
            && (mobIdx?.Contains(candidate.mobIdx) ?? candidate is not ZHerbalObject));
    }

    /// <summary>Finds the target with the shortest path among those within `radius` in a straight line.</summary>
    public ITargetableObject? FindShortestTargetCB(Vector3 origin, float radius, Func<ITargetableObject, bool>? filter)
    {
        if (data == null)
            return null;
        ITargetableObject? best = null;
        var bestLength = float.PositiveInfinity;
        foreach (var o in data.vobjects.Values)
        {
            if (o is not ITargetableObject candidate || filter?.Invoke(candidate) == false)
                continue;
            var distance = Vector3.Distance(origin, candidate.displayPosition);
            if (distance > radius || distance >= bestLength)
                continue;   // it can't win: spare the path query
            var length = FindWalkLengthToObject(origin, candidate);
            if (length < bestLength && length <= radius * LongestDetour)   // NaN, for no path, fails both
                (best, bestLength) = (candidate, length);
        }
        return best;
    }

    /// <summary>The enemies within `radius` that the hero can walk to, unsorted.</summary>
    public List<ZUnitObject> FindTargetInRadius(float radius)
    {
        List<ZUnitObject> found = [];
        if (data?.selectedUnitObject is not { } hero)
            return found;
        foreach (var o in data.vobjects.Values)
            if (o is ZUnitObject unit && IsEnemy(hero, unit) && hero.DistanceTo(unit) <= radius
                && float.IsFinite(FindWalkLengthToObject(hero.displayPosition, unit)))
                found.Add(unit);
        return found;
    }

    /// <summary>Asks the server for the next target: the nearest enemy that was no target lately, else the one that was
    /// longest ago. Nothing changes here until the server answers.</summary>
    public void FindAnotherTarget()
    {
        if (data?.selectedUnitObject is not { } hero)
            return;
        foreach (var (id, time) in history2)
            if (Clock.GameTime - time > TargetMemorySeconds)
                history2.Remove(id);

        ZUnitObject? fresh = null, oldest = null;
        var freshDistance = float.MaxValue;
        var oldestTime = double.MaxValue;
        foreach (var o in data.vobjects.Values)
        {
            if (o is not ZUnitObject unit || !IsEnemy(hero, unit) || unit == hero.target)
                continue;
            var distance = Math.Abs(hero.DistanceTo(unit) - TargetApproach);
            if (distance > detectRadiusInAuto)
                continue;
            if (history2.TryGetValue(unit.getId, out var time))
            {
                if (time < oldestTime)
                    (oldest, oldestTime) = (unit, time);
            }
            else if (distance <= freshDistance)
                (fresh, freshDistance) = (unit, distance);
        }
        if ((fresh ?? oldest) is { } chosen)
            SendSetTarget(hero.getId, chosen.getId);
    }

    public ZUnitObject? FindUserUnit(long userSeq)
        => data?.vobjects.Values.OfType<ZUnitObject>().FirstOrDefault(unit => unit.x.USER_SEQ == userSeq);

    // --- Commands

    public void SendTargetToServer(ITargetableObject? target)
    {
        camCon?.startCameraParam = null;
        SendSetTarget(0, target?.getId ?? 0);
    }

    /// <summary>Asks the server to take the target from each of the player's units.</summary>
    public void ClearTarget()
    {
        if (data == null)
            return;
        foreach (var id in data.myPlayerInfo.units.Keys)
            SendSetTarget(id, 0);
    }

    // An `objId` of 0 means the hero that the player controls.
    void SendSetTarget(uint objId, uint targetId)
    {
        var message = KBattleNetConnect.s_msgSetTarget;
        message.ObjId = objId;
        message.TargetId = targetId;
        Send(message);
    }

    public void SetLockOn(bool lockOn, bool force)
    {
        if (force || lockOn != CameraControl.targetCamera)
        {
            CameraControl.targetCamera = lockOn;
            Send(new vq.CMsgLockOnTarget { LockOn = lockOn });
        }
        UpdateCurrentTarget();
    }

    public PlayerAutoMode IsAutoAttack(ZUnitObject caster)
        => caster.playerId == playerId ? autoMode : PlayerAutoMode.MANUAL;

    public void SendAttack(ZUnitObject z, ZSkillInfo zi) => SendAttack(z, zi, true);

    public void SendAttack(ZUnitObject z, ZSkillInfo zi, bool isPressing)
    {
        if (isPressing && TakeOverToFight())
        {
            zi.ChangeRemain(0);   // it wasn't used
            return;
        }
        Send(new vq.CUnitMsgAttack
        {
            ObjId = z.getId,
            SkillId = zi.sk.SkillIdx,
            Angle = DPadController.Angle(mainCamera) is { } degrees ? (short)(degrees * 10) : NoDirection,
            Pressing = isPressing,
        });
        if (isPressing && zi.sk.SkillIdx == BasicAttack && z.target == null)
            TellWhenAllAreFar();
    }

    // Says why nothing happened when the server has found no target for a blow. The player sees foes, but they are out of
    // reach.
    void TellWhenAllAreFar()
    {
        if (Clock.GameTime < tellsFarAgainAt)
            return;
        tellsFarAgainAt = Clock.GameTime + BetweenFarWords;
        VLUtil.Invoke2(this, () =>
        {
            if (getTarget() == null && FoesInView is [_, ..] foes && !foes.Exists(IsNear))
                PopupManager.ToastAlert(L.T("가까이에 적이 없습니다."));
        }, FindsTargetWithin, "");
    }

    // --- The limits of the camera gestures

    (IUserCameraControlParam? Limits, ICameraParam? Now) HeroCamera
        => (getCurrentUnitObject()?.userCameraControlParam, getCurrentUnitObject()?.currentCameraParam);

    public void SetMinMaxRotZ()
    {
        var (limits, now) = HeroCamera;
        (minZ, maxZ) = limits is { upCameraOption: { } up, downCameraOption: { } down } && now != null
            ? NormalizeLimits(down.rotation.X - now.rotation.X, up.rotation.X - now.rotation.X)
            : (-1, -1);
    }

    public void SetMinMaxZoom()
    {
        var (limits, now) = HeroCamera;
        (minZoom, maxZoom) = limits is { zoomInCameraOption: { } near, zoomOutCameraOption: { } far } && now != null
            ? NormalizeLimits(near.distance - now.distance, far.distance - now.distance)
            : (-1, -1);
    }

    /// <summary>Widens a range to hold 0, and scales it so that its farther end is 1 or -1.</summary>
    internal static (float Min, float Max) NormalizeLimits(float min, float max)
    {
        min = Math.Min(min, 0);
        max = Math.Max(max, 0);
        var larger = Math.Max(-min, max);
        return larger == 0 ? (0, 0) : (min / larger, max / larger);
    }
}
