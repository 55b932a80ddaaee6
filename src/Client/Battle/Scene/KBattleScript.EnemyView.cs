using System.Numerics;

namespace Larkfield;

// Turns the camera to an enemy whom the hero attacks but the player can't see. A hero who fights from afar doesn't turn to him by
// walking. The camera never turns against the player: it rests while he steers the hero or has just done so, and leaves a fight in
// the view that he has chosen by a drag. While the hero fights by himself, it finishes the turn that his walk has begun. Apart from
// that it turns later, slower, and only once at each place where he stands.
public partial class KBattleScript
{
    // In seconds: about half the time that a turn takes, and half the time that it takes to stop when the enemy has fallen.
    const float HalfTurnTime = 0.8f, HalfTurnTimeAlone = 1.2f, HalfStopTime = 0.2f;

    // In seconds: how long the enemy must be out of view, and how long the camera rests after a turn, a step and a drag. Most enemies
    // who can't be seen at first run up to the hero within `BeforeTurnAlone`.
    const float BeforeTurn = 0.2f, BeforeTurnAlone = 3, AfterTurn = 1.5f, AfterStep = 0.6f, AfterDrag = 4;

    // The angle between the enemy and the middle of the view after a turn, in degrees. The hero would hide a small one straight ahead.
    const float Aside = 12;

    // The enemy to whom the camera turns, or null, and the speed of the turn in degrees per second.
    IVObjectForCamera? turnsTo;
    float turnSpeed;

    // The game time before which no turn begins.
    double turnsAt;

    // The enemy whom the hero fought when the player last dragged the camera.
    IVObjectForCamera? shownByHand;

    // The game time from which the camera may turn while the hero fights by himself.
    double showsAloneAt;

    // Whether the camera turns with the hero, whom the server moves, or finishes that turn.
    bool turnsWithHero;

    void ShowAttackedEnemy(ZUnitObject hero)
    {
        var (camera, enemy) = (camCon!, hero.focusTarget);
        if (camera.inDraggingCamera || enemy != null && enemy != shownByHand)
            shownByHand = camera.inDraggingCamera ? enemy : null;
        var isAlone = IsAutoTracking() || autoMode == PlayerAutoMode.AUTO;
        var hidden = WatchFightAlone(hero, enemy);   // in each frame, for it must also notice a drag while the player strikes
        var isFree = MayTurn(camera) && (isAlone || shownByHand == null);
        var attacked = !isFree ? null : isAlone ? hidden : IsPlayerStriking || s_heldSkill != null ? enemy : null;
        if (!isFree || isAlone && hero.move)   // the walk itself turns the camera
            turnSpeed = 0;

        if (turnsTo != null && attacked != turnsTo)
            EndTurn();
        if (turnsTo == null && (attacked == null || IsInView(attacked.displayPosition)))
            turnsAt = Math.Max(turnsAt, Clock.GameTime + BeforeTurn);
        else if (Clock.GameTime >= turnsAt)
            turnsTo = attacked;
        FinishTurnWithHero(hero, isFree && isAlone && turnsTo == null ? enemy : null);
        Turn(camera, hero, isAlone ? HalfTurnTimeAlone : HalfTurnTime);
    }

    // While the server moves the hero, the camera turns with him (`ZUnitObject.StepMove`). If he stops to fight before it shows his
    // enemy, it turns on until then. Otherwise, who fights from afar would often attack what can't be seen.
    void FinishTurnWithHero(ZUnitObject hero, IVObjectForCamera? enemy)
    {
        turnsWithHero = hero.move || turnsWithHero && enemy != null && !IsInView(enemy.displayPosition);
        if (turnsWithHero && !hero.move && hero.isBattleMode)
            turnSpeed = MathF.CopySign(hero.currentCameraParam?.userDPadRotSpeedInAutoMode ?? 0, AngleTo(enemy!, camCon!, hero));
    }

    // Returns the enemy to show while the hero fights by himself, or null.
    IVObjectForCamera? WatchFightAlone(ZUnitObject hero, IVObjectForCamera? enemy)
    {
        const double betweenSteps = 0.3;
        var soonest = Clock.GameTime + BeforeTurnAlone;
        if (!hero.isBattleMode || Clock.RealTime - hero.lastMoveTime < betweenSteps)
        {
            showsAloneAt = soonest;
            return null;
        }
        if (turnsTo != null || camCon!.inDraggingCamera)
            showsAloneAt = double.PositiveInfinity;   // until he has walked
        else if (enemy != null && IsInView(enemy.displayPosition))
            showsAloneAt = Math.Max(showsAloneAt, soonest);
        // If the enemy falls during the turn, it goes on, for the next one mostly stands beside him.
        return turnsTo ?? (Clock.GameTime >= showsAloneAt ? enemy : null);
    }

    void Turn(CameraControl camera, ZUnitObject hero, float halfTurnTime)
    {
        const float nearlyThere = 3;
        if (turnsTo == null && Math.Abs(turnSpeed) < 1)
            return;
        // Without an enemy, the goal is where the turn comes to rest by itself.
        var left = turnsTo != null ? AngleTo(turnsTo, camera, hero) : turnSpeed * HalfStopTime / 2;
        camera.userRotY = Damping.Follow(camera.userRotY, ref turnSpeed, camera.userRotY + left,
            turnsTo != null ? halfTurnTime : HalfStopTime, Clock.GameDelta);
        if (turnsTo != null && Math.Abs(left) < nearlyThere)
            EndTurn();
    }

    void EndTurn() => (turnsTo, turnsAt) = (null, Clock.GameTime + AfterTurn);

    // Whether the player leaves the camera to the game, and nothing else turns it. The view from above keeps its direction.
    bool MayTurn(CameraControl camera) => CameraControl.autoCamera && CameraControl.isBackViewMode && !CameraControl.targetCamera
        && camera is { changeRotYSpeed: 0, currentNPC: null, inDraggingCamera: false } && !userCameraParam.IsPressed
        && Clock.RealTime - CameraControl.lastDraggedTime > AfterDrag && Clock.GameTime - steeredAt > AfterStep
        && !isToldScene;

    // How far the camera has to turn until it shows the enemy beside the hero, in degrees. He stays on his side of the view.
    static float AngleTo(IVObjectForCamera enemy, CameraControl camera, ZUnitObject hero)
    {
        var angle = Damping.Difference(camera.userRotY, CameraInterResult.YawBetween(hero, enemy));
        return angle - Math.Clamp(angle, -Aside, Aside);
    }

    // Whether the point is on the screen, and not below the lists and buttons at its right edge.
    bool IsInView(Vector3 point)
        => mainCamera!.WorldToViewport(point) is { X: > 0.05f and < 0.8f, Y: > 0.03f, Z: > 0 };
}
