using System.Numerics;

namespace Larkfield;

// Finds targets for the player's hero, and sends the server its target, lock-on and attack commands.
public partial class KBattleScript
{
    // The longest accepted walk to a target, as a multiple of the search radius.
    const float LongestDetour = 1.33f;

    // When the player cycles through targets, those of the last few seconds are skipped while there are others.
    const float TargetMemorySeconds = 5;

    // When the player cycles through targets, enemies at about this distance from the hero (in metres) come first.
    const float TargetApproach = 3;

    // Sent as the angle of an attack while the direction pad is idle.
    const short NoDirection = 10000;

    // The index of the basic attack among the hero's skills.
    const byte BasicAttack = 0;

    // In seconds: how long to wait for the server to find a target before telling the player that no enemy is near, and
    // how long until he may be told again.
    const float TargetDelay = 0.4f, BetweenMessages = 3;

    // The game time until which the message that no enemy is near isn't repeated.
    double nextMessageAt;

    // The message that no enemy is near. It disappears when the hero gets a target.
    SceneObject? farMessage;

    /// <summary>The ranges in which the player can tilt the camera (`minZ` to `maxZ`) and zoom it (`minZoom` to
    /// `maxZoom`). 0 is the camera's normal position.</summary>
    [State] public float maxZ = 1, minZ = -1, maxZoom = 1, minZoom = -1;

    public float currentDetectRadius => autoMode != PlayerAutoMode.MANUAL || currentTracking != null
        ? detectRadiusInAuto
        : (getCurrentUnitObject()?.jobConfigSet.DETECT_RADIUS ?? 0) / 1000f;

    public float detectRadiusInAuto => (getCurrentUnitObject()?.jobConfigSet.DETECT_RADIUS_ON_AUTO_MODE ?? 0) / 1000f;

    public static bool IsEnemy(ZUnitObject hero, ZUnitObject unit)
        => unit != hero && unit.x.CampIndex != hero.x.CampIndex && !unit.isDead && !unit.x.Untargetable
            && (hero.x.PARTY_ID == 0 || hero.x.PARTY_ID != unit.x.PARTY_ID);

    /// <summary>Finds the enemy that the hero can reach by the shortest path. With `mobIdx`, considers only monsters
    /// and herbs of these kinds.</summary>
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

    /// <summary>Returns the target with the shortest walking distance. Ignores targets that are farther away than
    /// `radius` in a straight line.</summary>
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
                continue;   // Even the straight line is too long, so don't calculate the longer way on foot.
            var length = FindWalkLengthToObject(origin, candidate);
            // `length` is NaN if there is no path; then both comparisons are false.
            if (length < bestLength && length <= radius * LongestDetour)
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

    /// <summary>Asks the server to select the next target: the nearest enemy that wasn't targeted recently, or else the
    /// one targeted longest ago. The local target changes only when the server answers.</summary>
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

    // --- Commands to the server

    public void SendTargetToServer(ITargetableObject? target)
    {
        camCon?.startCameraParam = null;
        SendSetTarget(0, target?.getId ?? 0);
    }

    /// <summary>Asks the server to clear the target of each of the player's units.</summary>
    public void ClearTarget()
    {
        if (data == null)
            return;
        foreach (var id in data.myPlayerInfo.units.Keys)
            SendSetTarget(id, 0);
    }

    // `objId` is the unit that gets the target. 0 stands for the player's hero.
    void SendSetTarget(uint objId, uint targetId)
    {
        noticed = 0;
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
        if (isPressing && TakeOverToFight(zi))
        {
            zi.ChangeRemain(0);   // The skill wasn't used, so clear its cooldown.
            return;
        }
        if (isPressing)
            ReviewNoticed(z);
        Send(new vq.CUnitMsgAttack
        {
            ObjId = z.getId,
            SkillId = zi.sk.SkillIdx,
            Angle = DPadController.Angle(mainCamera) is { } degrees ? (short)(degrees * 10) : NoDirection,
            Pressing = isPressing,
        });
        if (isPressing && z.target == null)
            VLUtil.Invoke2(this, () => TellIfNobodyIsNear(zi), TargetDelay, "");
    }

    // Whether there was a tutorial in the last frame that the player had to read before he could fight.
    bool wasTutorialUnread;

    // Uses the skill whose button the player still holds when he has had the time to read a tutorial, because the server has
    // forgotten that he holds it. But lets a lead go on: the player may have just asked for it by a click in the tutorial.
    void UseHeldSkill()
    {
        var isUnread = FieldCover.IsTutorialUnread;
        var hasJustRead = wasTutorialUnread && !isUnread;
        wasTutorialUnread = isUnread;
        if (hasJustRead && !IsLed && QuestList.OrNull()?.LeadsLater != true)
            s_heldSkill?.ClickEx(true);
    }

    // Shows a message if the server has found no target for a skill although enemies are in view. Without it, the
    // player would think that the skill's button doesn't work. Says nothing while the body of an enemy lies near, because
    // the last blows of a fight were meant for him.
    void TellIfNobodyIsNear(ZSkillInfo pressed)
    {
        // Whether the skill was used although there was no target. The basic attack doesn't count, because it has no
        // effect without a target.
        var isUsed = pressed.sk.SkillIdx != BasicAttack && Clock.GameTime < pressed.willBeActivatableTime;
        if (isUsed || getTarget() != null || Clock.GameTime < nextMessageAt || !FieldInput.IsOpen || cutsceneCount > 0
            || EnemiesInView is not [_, ..] enemies || enemies.Exists(IsNear) || IsAnyBodyNear)
            return;
        nextMessageAt = Clock.GameTime + BetweenMessages;
        farMessage = PopupManager.ToastAlert(L.T("가까이에 적이 없습니다."));
    }

    // Whether an enemy who has just fallen lies near the hero.
    bool IsAnyBodyNear => getCurrentUnitObject() is { } hero && data != null && data.vobjects.Values.OfType<ZUnitObject>()
        .Any(unit => unit.isDead && unit.x.CampIndex != hero.x.CampIndex && IsNear(unit));

    // --- How far the player can turn and zoom the camera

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

    /// <summary>Scales the lower and the upper limit of a camera gesture, such as zooming, to the range from -1 to
    /// 1.</summary>
    internal static (float Min, float Max) NormalizeLimits(float min, float max)
    {
        min = Math.Min(min, 0);
        max = Math.Max(max, 0);
        var larger = Math.Max(-min, max);
        return larger == 0 ? (0, 0) : (min / larger, max / larger);
    }
}
